/*
 * Turns speed and steering into a damped target lean and returns the roll torque towards it;
 * applying that torque is left to the caller. The lean is kept between calls and each call
 * advances its damping, so call it once per physics step for each vehicle.
 */
#include "vehicle_sim/controller/QTTWC_Core.hpp"

#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

float QTTWC_Core::TwoWheelForces(const Body& body, const SuspensionSettings& settings, float steeringAngle,
                                 bool hasDriver, float fixed_time_dt) {
  const Vec3 right = body.GetObject().Right();
  const float speed = Dot(body.velocity, body.GetObject().Forward());
  constexpr float kLeanGain = 0.015f;  // per m/s and degree of steering
  const float maxLean = settings.twoWheelsTorqueMaximumPitch;
  const float targetLean =
      std::clamp(speed * steeringAngle * kLeanGain * settings.twoWheelsTorqueAngularMultiplier, -maxLean, maxLean);
  const bool isIncreasing = std::abs(targetLean) > std::abs(lean);
  Damp(lean, targetLean,
       isIncreasing ? settings.twoWheelsAngularVelParamIncreaseDamper : settings.twoWheelsAngularVelParamDecreaseDamper,
       fixed_time_dt);
  torqueTargetDirection = Vec3::kUp + right * lean;

  const float kph = speed * QVS_Utility::ms_to_kph;
  constexpr float kRiderlessSpeed = 10;  // km/h
  const float gain = Lerp(
      settings.twoWheelInertiaTensorMinGain, settings.twoWheelInertiaTensorMaxGain,
      InverseLerp(0, settings.twoWheelInertiaTensorMaxGainAtSpeed, hasDriver ? kph : std::max(kph, kRiderlessSpeed)));
  constexpr float kUprightingGain = -100;
  // This is right.y + lean: 0.3 for an upright body with a lean of 0.3, and 0 once right.y reaches
  // -0.3.
  const float leanError = Dot(right, torqueTargetDirection);
  return gain * leanError * std::abs(leanError) * body.Inertia().z * kUprightingGain * body.mass;
}

Object& QTTWC_Core::AddWheelGhost(const Object& steeringWheel) {
  // The ghost is a sibling, so it doesn't turn with the handlebar. The handlebar must have a
  // parent.
  Object& ghost = steeringWheel.Parent()->AddChild(steeringWheel.name + "_ghost");
  ghost.SetLocalPosition(steeringWheel.LocalPosition());
  ghost.SetLocalRotation(steeringWheel.LocalRotation());
  return ghost;
}

}  // namespace vehicle_sim
