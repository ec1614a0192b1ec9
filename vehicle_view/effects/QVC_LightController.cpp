#include "vehicle_view/effects/QVC_LightController.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: this part stands right on the engine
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
  record_ = &car->lights.vehicleLights.at(static_cast<size_t>(light));
  lightSpot_ = GetObject().Get<Light>();
  lensFlare_ = GetObject().Get<LensFlare>();
  record_->smoothedMainIntensity = 0;  // lamps always begin dark
  SetLightSpotStatus(false);
  SetLensFlareStatus(false);
  UpdateLight();
}

void QVC_LightController::SetLensFlareStatus(bool on) {
  if (lensFlare_ && record_) lensFlare_->SetEnabled(on && record_->lensFlaresOn);
}

void QVC_LightController::SetLightSpotStatus(bool on) {
  if (lightSpot_ && record_) lightSpot_->SetEnabled(on && record_->lightSpotOn);
}

void QVC_LightController::Frame() {
  if (!record_) return;
  const float target = record_->mainLightOn ? record_->mainIntensity * record_->currentMainIntensity : 0;
  vehicle_sim::Ease(record_->smoothedMainIntensity, target, GetWorld().Delta() * record_->switchSmooth);
  if (record_->smoothedMainIntensity > 0.001f) UpdateLight();
}

void QVC_LightController::UpdateLight() {
  if (lightSpot_) {
    lightSpot_->intensity = record_->lightSpotIntensity * record_->smoothedMainIntensity;
    lightSpot_->color = record_->mainLightColor;
    lightSpot_->range = record_->lightSpotRange;
    lightSpot_->angle = record_->lightSpotAngle;
    lightSpot_->layers = record_->lightSpotCullingMask;
  }
  if (lensFlare_) {
    lensFlare_->brightness = FlareBrightness(record_->lensFlareBrightness * record_->smoothedMainIntensity);
    lensFlare_->color = record_->mainLightColor;
    lensFlare_->fadeSpeed = record_->lensFlareFadeSpeed;
  }
}

/// It glares at those whom it shines at, the more the nearer they are.
float QVC_LightController::FlareBrightness(float brightness) const {
  const Object* eye = LensFlare::Eye(GetWorld());
  if (!eye) return lensFlare_->brightness;
  const Vec3 to = eye->Position() - GetObject().Position();
  if (to.SquaredLength() < 1e-10f) return 0.1f;
  return std::max((90 - LensFlare::Angle(to, GetObject().Forward())) * brightness / ((to.Length() + 1) * 10), 0.0f);
}

}  // namespace vehicle_view
