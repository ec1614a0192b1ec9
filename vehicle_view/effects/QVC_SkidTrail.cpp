#include "vehicle_view/effects/QVC_SkidTrail.hpp"

#include "engine/objects/World.hpp"

namespace vehicle_view {

void QVC_SkidTrail::SetAlpha(float value) {
  alpha_ = value;
  if (auto* trail = GetObject().Get<engine::Trail>())
    for (engine::AlphaKey& key : trail->gradient.alphaKeys) key.alpha = value;
}

void QVC_SkidTrail::Dissolve(float trailDestroySpeed) {
  destroySpeed_ = trailDestroySpeed;
}

void QVC_SkidTrail::Frame() {
  if (destroySpeed_ <= 0) return;
  SetAlpha(alpha_ * (1 - engine::Clamp01(GetWorld().Delta() * destroySpeed_)));
  if (alpha_ <= 0.005f) GetWorld().Destroy(GetObject());
}

}  // namespace vehicle_view
