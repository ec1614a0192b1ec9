#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/Light.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/effects/LensFlare.hpp"

namespace vehicle_view {

/// One lamp of a car, on an object that looks where the lamp shines. It fades with its kind of light, and shows it by
/// the spot light and the lens flare beside it; either may be missing.
class QVC_LightController : public engine::Component, public vehicle_sim::VehicleLightSpot {
 public:
  FIELDS(QVC_LightController)
  FIELD(vehicle_sim::Light_Types, light_Type, vehicle_sim::lowBeam);

  void Wake() override;  ///< joins the lamps of its kind
  void InitLight(int light) override;
  void SetLensFlareStatus(bool on) override;
  void SetLightSpotStatus(bool on) override;
  void Frame() override;

 private:
  void UpdateLight();
  float FlareBrightness(float brightness) const;

  vehicle_sim::QVC_VehicleLight* record_ = nullptr;  ///< the car's, which lives as long as this
  engine::Light* lightSpot_ = nullptr;
  LensFlare* lensFlare_ = nullptr;
};

}  // namespace vehicle_view
