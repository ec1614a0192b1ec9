#include "vehicle_view/cameras/MirrorCamera.hpp"

#include "engine/render/Camera.hpp"
#include "engine/render/SceneSprite.hpp"

namespace vehicle_view {

void MirrorCamera::Start() {
  auto* camera = GetObject().Get<engine::Camera>();
  auto* sprite = glass ? glass->Get<engine::SceneSprite>() : nullptr;
  if (!camera || !sprite) return;
  camera->picture = std::make_shared<engine::Picture>(width, height);
  camera->SetEnabled(true);  // without a picture it would have drawn to the screen
  sprite->picture = camera->picture;
}

void MirrorCamera::SetCullingMask(uint32_t layers) {
  if (auto* camera = GetObject().Get<engine::Camera>()) camera->layers = layers;
}

}  // namespace vehicle_view
