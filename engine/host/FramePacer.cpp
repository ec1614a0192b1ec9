#include "engine/host/FramePacer.hpp"

#include "engine/render/Renderer.hpp"
#include "engine/ui/Ui.hpp"

namespace engine {

namespace {

// All in seconds.
constexpr float kIdleInterval = 1 / 20.0f;
constexpr float kBackgroundInterval = 1 / 10.0f;
constexpr double kTimeUntilIdle = 0.25;
/// For motion blur and cached shadows, and so that slow motion stays smooth.
constexpr double kSceneSettlingTime = 0.2;
constexpr double kBackgroundDrawInterval = 1;
constexpr double kRefreshInterval = 5;  ///< catches what the hash can't see, such as new pixels in an old texture

size_t HashOf(const UiPainter& painter) {
  size_t hash = 0;
  const auto add = [&hash](const auto* items, size_t count) {
    constexpr size_t kMultiplier = 1000003;
    const std::string_view bytes(reinterpret_cast<const char*>(items), count * sizeof(*items));
    hash = hash * kMultiplier + std::hash<std::string_view>()(bytes);
  };
  static_assert(sizeof(PaintVertex) == 48, "hashed as bytes, so it must have no padding");
  add(painter.Vertices().data(), painter.Vertices().size());
  for (const UiPainter::Command& command : painter.Commands()) {
    const auto picture = reinterpret_cast<uintptr_t>(command.picture.get());
    add(&picture, 1);
    add(&command.end, 1);
    add(&command.area, 1);
    add(&command.amount, 1);
    add(&command.grey, 1);
    add(&command.color, 1);
  }
  return hash;
}

}  // namespace

void FramePacer::Invalidate() {
  forcedFrames_ = 2;  // the display learns of a new size when it presents the first
}

void FramePacer::SetFocused(bool focused) {
  isFocused_ = focused;
  Invalidate();
}

std::chrono::duration<float> FramePacer::RestingInterval() const {
  if (!isFocused_) return std::chrono::duration<float>(kBackgroundInterval);
  const bool isIdle = hasSkipped_ && world_.RealTime() - changeTime_ > kTimeUntilIdle;
  return std::chrono::duration<float>(isIdle ? kIdleInterval : 0);
}

void FramePacer::PrepareDraw() {
  hasSkipped_ = false;
  if (!std::exchange(maySkip_, false)) return Invalidate();
  hasSkipped_ = !NeedsDrawing();
  display_.drawingEnabled = !hasSkipped_;
  if (!hasSkipped_) drawnTime_ = world_.RealTime();
}

bool FramePacer::NeedsDrawing() {
  const double sinceDrawn = world_.RealTime() - drawnTime_;
  const bool isForced = forcedFrames_ > 0;
  if (isForced) --forcedFrames_;
  Renderer& renderer = world_.Get<Renderer>();
  const bool showsScene = !renderer.IsSceneEmpty();
  if (!isFocused_ && !isForced && (showsScene || sinceDrawn < kBackgroundDrawInterval)) return false;

  const bool hasSceneChanged = showsScene && scene_.HasChanged(renderer);
  if (hasSceneChanged) {  // a lone change, as of something that creeps, needs only one frame
    const bool isMotion = world_.RealTime() - sceneChangeTime_ < kSceneSettlingTime;
    sceneChangeTime_ = world_.RealTime();
    if (isMotion) sceneMotionTime_ = sceneChangeTime_;
  }
  const bool isSceneMoving = world_.RealTime() - sceneMotionTime_ < kSceneSettlingTime;
  const size_t hash = isSceneMoving ? 0 : HashOf(world_.Get<Ui>().Paint()) + showsScene;
  if (std::exchange(drawnUiHash_, hash) != hash || isSceneMoving || isForced) {
    changeTime_ = world_.RealTime();
    return true;
  }
  return hasSceneChanged || (isFocused_ && sinceDrawn > kRefreshInterval);
}

}  // namespace engine
