/*
 * Fades one lamp of a car and copies the settings of its light type to the spot light and lens
 * flare on its object. Wake() registers the lamp and runs InitLight(), which must set `light_`
 * before the other methods have any effect. The fade level lives in the car's light entry, so
 * lamps of one type share it.
 */
#include "vehicle_view/effects/QVC_LightController.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout
using vehicle_sim::QVC_Main;

void QVC_LightController::Wake() {
  auto* car = GetObject().Find<QVC_Main>(Search::Parents, true);
  if (!car) return;
  car->lights.vehicleLights.at(static_cast<size_t>(light_Type)).lightSpotAndLensFlares.emplace_back(GetObject());
  InitLight(light_Type);
}

void QVC_LightController::InitLight(int light) {
  auto* car = GetObject().Find<QVC_Main>(Search::Parents, true);
  if (!car) return;
  light_Type = static_cast<vehicle_sim::Light_Types>(light);
  // This points into the car's own list, so the entry must stay in place as long as the lamp uses
  // it.
  light_ = &car->lights.vehicleLights.at(static_cast<size_t>(light));
  lightSpot_ = GetObject().Get<Light>();
  lensFlare_ = GetObject().Get<LensFlare>();
  light_->smoothedMainIntensity = 0;  // lamps always begin dark
  SetLightSpotStatus(false);
  SetLensFlareStatus(false);
  UpdateLight();
}

void QVC_LightController::SetLensFlareStatus(bool on) {
  if (lensFlare_ && light_) lensFlare_->SetEnabled(on && light_->lensFlaresOn);
}

void QVC_LightController::SetLightSpotStatus(bool on) {
  if (lightSpot_ && light_) lightSpot_->SetEnabled(on && light_->lightSpotOn);
}

void QVC_LightController::Frame() {
  if (!light_) return;
  const float target = light_->mainLightOn ? light_->mainIntensity * light_->currentMainIntensity : 0;
  vehicle_sim::Ease(light_->smoothedMainIntensity, target, GetWorld().Delta() * light_->switchSmooth);
  // A dark lamp isn't updated, so a changed colour or range reaches it when it next lights up.
  if (light_->smoothedMainIntensity > 0.001f) UpdateLight();
}

void QVC_LightController::UpdateLight() {
  if (lightSpot_) {
    lightSpot_->intensity = light_->lightSpotIntensity * light_->smoothedMainIntensity;
    lightSpot_->color = light_->mainLightColor;
    lightSpot_->range = light_->lightSpotRange;
    lightSpot_->angle = light_->lightSpotAngle;
    lightSpot_->layers = light_->lightSpotCullingMask;
  }
  if (lensFlare_) {
    lensFlare_->brightness = FlareBrightness(light_->lensFlareBrightness * light_->smoothedMainIntensity);
    lensFlare_->color = light_->mainLightColor;
    lensFlare_->fadeSpeed = light_->lensFlareFadeSpeed;
  }
}

/// The flare is strongest on the lamp's axis and falls off with distance.
float QVC_LightController::FlareBrightness(float brightness) const {
  const Object* eye = LensFlare::Eye(GetWorld());
  if (!eye) return lensFlare_->brightness;
  const Vec3 to = eye->Position() - GetObject().Position();
  if (to.SquaredLength() < 1e-10f) return 0.1f;
  // With brightness 1, 30 degrees off the axis and 5 m away, this gives 60 / 60 = 1. The added
  // metre keeps it finite close up, and from 90 degrees on it is 0.
  return std::max((90 - LensFlare::Angle(to, GetObject().Forward())) * brightness / ((to.Length() + 1) * 10), 0.0f);
}

}  // namespace vehicle_view
