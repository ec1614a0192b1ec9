#include "vehicle_view/cameras/MirrorCamera.hpp"

#include <cmath>

#include "engine/render/Camera.hpp"
#include "engine/render/SceneSprite.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/cameras/CameraMounts.hpp"

namespace vehicle_view {

void MirrorCamera::Start() {
  auto* camera = GetObject().Get<engine::Camera>();
  auto* sprite = glass ? glass->Get<engine::SceneSprite>() : nullptr;
  if (!camera || !sprite) return;
  camera->picture = std::make_shared<engine::Picture>(width, height);
  camera->SetEnabled(true);  // without a picture it would have drawn to the screen
  sprite->picture = camera->picture;
  if (const engine::Object* frame = glass->Find("Frame")) {
    constexpr int kBorder = 10;  // pixels, on both sides together
    frame->Get<engine::SceneSprite>()->picture =
        std::make_shared<engine::Picture>(width + kBorder, height + kBorder, engine::Pixel{255, 255, 255, 255});
  }
  place_ = glass->LocalPosition();
}

void MirrorCamera::Frame() {
  const engine::Vec2 screen = engine::Screen::Of(GetWorld()).size;
  const float aspect = screen.x / screen.y;
  if (glass && std::exchange(aspect_, aspect) != aspect) FitIntoView(aspect);
}

void MirrorCamera::FitIntoView(float aspect) {
  constexpr float kFreeWidth = 0.97f;  // of half the picture
  constexpr float kFreeHeight = 0.7f;  // the same; the HUD's buttons lie above
  constexpr float kNearness = 0.93f;   // a glass that has moved hangs in front of its housing
  constexpr float kMetresPerPixel = 0.001f;
  const auto* car = GetObject().Find<vehicle_sim::QVC_Main>(engine::Search::Parents, true);
  const auto* seat = car ? car->GetObject().Find<QVS_FirstPersonCamera>(engine::Search::Children, true) : nullptr;
  if (!seat) return;
  glass->SetLocalPosition(place_);
  const engine::Vec3 seen = seat->GetObject().ToLocal(glass->Position());
  const float halfHeight = seen.z * std::tan(seat->fov / 2 * engine::kDegrees);
  const float right = kFreeWidth * aspect * halfHeight - static_cast<float>(width) * kMetresPerPixel / 2;
  const float top = kFreeHeight * halfHeight - static_cast<float>(height) * kMetresPerPixel / 2;
  const bool isInView = seen.x <= right && seen.y <= top;
  const engine::Vec3 moved{std::min(seen.x, right), std::min(seen.y, top), seen.z};
  if (!isInView) glass->SetPosition(seat->GetObject().ToWorld(moved * kNearness));
}

void MirrorCamera::SetCullingMask(uint32_t layers) {
  if (auto* camera = GetObject().Get<engine::Camera>()) camera->layers = layers;
}

}  // namespace vehicle_view
