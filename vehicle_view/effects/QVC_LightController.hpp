#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/Light.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/effects/LensFlare.hpp"

namespace vehicle_view {

/// One lamp of a car, shining along its object's forward axis. It fades its light type in and out, and drives the
/// optional spot light and lens flare on the same object.
class QVC_LightController : public engine::Component, public vehicle_sim::VehicleLightSpot {
 public:
  FIELDS(QVC_LightController)
  FIELD(vehicle_sim::Light_Types, light_Type, vehicle_sim::lowBeam);

  void Wake() override;  ///< registers with the car's lights
  void InitLight(int light) override;
  void SetLensFlareStatus(bool on) override;
  void SetLightSpotStatus(bool on) override;
  void Frame() override;

 private:
  void UpdateLight();
  float FlareBrightness(float brightness) const;

  vehicle_sim::QVC_VehicleLight* light_ = nullptr;  ///< owned by the car
  engine::Light* lightSpot_ = nullptr;
  LensFlare* lensFlare_ = nullptr;
};

}  // namespace vehicle_view
