#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace gameplay {

/// Integrates a race car's forward distance and average speed, from the start to that car's own finish.
class VehicleOdometerPart : public engine::Component {
 public:
  FIELDS(VehicleOdometerPart)
  float OdometerKM = 0;        ///< reversing lowers it
  float AverageSpeedKPH = 0;   ///< 0 before the start
  engine::Vec3 LocalVelocity;  ///< m/s, in the car's axes

  void Wake() override;
  void Physics() override;

  // The game doesn't use this yet.
  float AverageSpeedMPH() const;

 private:
  engine::Ref<engine::Body> body_;
  engine::Ref<vehicle_sim::QVAI_Main> driver_;
  double metres_ = 0;
  double seconds_ = 0;
};

}  // namespace gameplay
