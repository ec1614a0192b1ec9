/*
 * Starts reading a scene in the background and derives a progress figure from how far the shared
 * load counters have moved since then.
 */
#include "engine/objects/SceneLoad.hpp"

#include <algorithm>

#include "engine/objects/Templates.hpp"

namespace engine {

SceneLoad::SceneLoad(std::string scenePath, Resources& resources)
    : path(std::move(scenePath)),
      resources_(resources),
      countsBefore_(resources.LoadCounts()),
      loading_(resources.LoadAsync<Template>(path)) {}

bool SceneLoad::IsReading() const {
  return loading_.valid() && loading_.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

float SceneLoad::Progress() const {
  if (state_ == State::Done) return 1;
  constexpr float kFilesRead = 0.9f;  // the rest stands for activation
  if (!IsReading()) return kFilesRead;
  const auto [started, finished] = resources_.LoadCounts();
  const auto total = static_cast<float>(std::max(1, started - countsBefore_.first));
  // With 4 loads started and 1 finished since the beginning this gives 0.225. If 4 more are then
  // discovered it drops to 0.1125, and the clamp keeps returning 0.225.
  const float progress = kFilesRead * static_cast<float>(finished - countsBefore_.second) / total;
  lastProgress_ = std::clamp(progress, lastProgress_, kFilesRead);
  return lastProgress_;
}

}  // namespace engine
