#include "vehicle_view/effects/GroundPose.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

GroundPose::GroundPose(const Object& car, const vehicle_sim::QVC_Main* controller)
    : middle(car.Position() + car.Up() * kLift), forward(car.Forward()), right(car.Right()) {
  if (!controller || controller->qvc_wheels.size() != kWheels) return;
  for (size_t i = 0; i < kWheels; ++i) {
    const vehicle_sim::QVC_Wheel* wheel = controller->qvc_wheels[i].Get();
    if (!wheel || !wheel->wheelModel) return;
    const float toCentre = (wheel->isRight ? -0.5f : 0.5f) * wheel->width;  // a model's origin is its outer face
    patches[i] = wheel->wheelModel->Position() + car.Right() * toCentre + car.Up() * (kLift - wheel->radius);
  }
  const auto& [frontLeft, frontRight, rearLeft, rearRight] = patches;
  middle = (frontLeft + frontRight + rearLeft + rearRight) / kWheels;
  forward = (frontLeft + frontRight - rearLeft - rearRight).Normalized();
  right = (frontRight + rearRight - frontLeft - rearLeft).Normalized();
  hasPatches = true;
}

}  // namespace vehicle_view
