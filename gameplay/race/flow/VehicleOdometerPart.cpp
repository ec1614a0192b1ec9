/*
 * Adds up a car's distance and time in each physics step, from its release at the start until its
 * race has ended.
 */
#include "gameplay/race/flow/VehicleOdometerPart.hpp"

#include "gameplay/race/hud/HUDSpeedometerModel.hpp"

namespace gameplay {

void VehicleOdometerPart::Wake() {
  body_ = GetObject().Get<engine::Body>();
  driver_ = GetObject().Get<vehicle_sim::QVAI_Main>();
}

void VehicleOdometerPart::Physics() {
  constexpr double kMetresPerKilometre = 1000;
  constexpr double kKphPerMps = 3.6;
  if (!body_) return;
  // Undoing the car's rotation makes z its forward speed, negative in reverse. This stays current
  // even while the counting below is off.
  LocalVelocity = GetObject().Rotation().Inverse() * body_->velocity;
  if (driver_ && (driver_->IsHeldAtStart() || driver_->qvaiCore.raceEnded)) return;
  metres_ += LocalVelocity.z * GetWorld().Delta();
  seconds_ += GetWorld().Delta();
  OdometerKM = static_cast<float>(metres_ / kMetresPerKilometre);
  // 500 m in 20 s is 25 m/s, or 90 km/h.
  AverageSpeedKPH = static_cast<float>(metres_ / seconds_ * kKphPerMps);
}

float VehicleOdometerPart::AverageSpeedMPH() const {
  return AverageSpeedKPH * HUDSpeedometerModel::kph2mphFactor;
}

}  // namespace gameplay
