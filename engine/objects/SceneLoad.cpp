#include "engine/objects/SceneLoad.hpp"

#include <algorithm>

#include "engine/objects/Templates.hpp"

namespace engine {

SceneLoad::SceneLoad(std::string scenePath, Resources& resources)
    : path(std::move(scenePath)),
      resources_(resources),
      countsBefore_(resources.LoadCounts()),
      loading_(std::async(std::launch::async, [this] { return resources_.Load<Template>(path); })) {}

bool SceneLoad::IsReading() const {
  return loading_.valid() && loading_.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

float SceneLoad::Progress() const {
  if (state_ == State::Done) return 1;
  if (!IsReading()) return 0.9f;
  const auto [begun, ended] = resources_.LoadCounts();
  const auto ours = static_cast<float>(std::max(1, begun - countsBefore_.first));
  return told_ = std::clamp(0.9f * static_cast<float>(ended - countsBefore_.second) / ours, told_, 0.9f);
}

}  // namespace engine
