/*
 * Eases a trail's strength towards the requested alpha until Dissolve() gives a positive speed,
 * then fades the whole strip and destroys its object.
 */
#include "vehicle_view/effects/QVC_SkidTrail.hpp"

#include "engine/objects/World.hpp"

namespace vehicle_view {

void QVC_SkidTrail::Wake() {
  if (auto* trail = GetObject().Get<engine::Trail>()) trail->strength = 0;
}

void QVC_SkidTrail::SetAlpha(float value) {
  alpha_ = value;
}

void QVC_SkidTrail::Dissolve(float trailDestroySpeed) {
  destroySpeed_ = trailDestroySpeed;
  alpha_ = 0;
  if (auto* trail = GetObject().Get<engine::Trail>()) trail->strength = 0;
}

void QVC_SkidTrail::Frame() {
  auto* trail = GetObject().Get<engine::Trail>();
  if (!trail) return;
  if (destroySpeed_ <= 0) {
    constexpr float kFadeRate = 7;  // 1/s; smooths the flicker of a bouncing tyre
    trail->strength = engine::Lerp(trail->strength, engine::Clamp01(alpha_), GetWorld().Delta() * kFadeRate);
    return;
  }
  // The clamp stops a long frame from overshooting below zero. At speed 2 and 0.02 s, each frame
  // keeps 96% of the opacity.
  opacity_ *= 1 - engine::Clamp01(GetWorld().Delta() * destroySpeed_);
  for (engine::AlphaKey& key : trail->gradient.alphaKeys) key.alpha = opacity_;
  if (opacity_ <= 0.01f) GetWorld().Destroy(GetObject());
}

}  // namespace vehicle_view
