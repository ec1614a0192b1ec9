#pragma once
#include "engine/input/Input.hpp"
#include "vehicle_view/cameras/CameraMounts.hpp"

/// The views of the race camera other than the chase view. Fields of view are in degrees, clipping planes in m.
namespace gameplay {

using vehicle_view::QVS_ExternalFixedCamera;
using vehicle_view::QVS_FirstPersonCamera;

/// The orbit camera.
struct QVS_ExternalFloatingCamera {
  FIELDS(QVS_ExternalFloatingCamera)
  FIELD(bool, active, true);
  FIELD(float, rotationSpeed, 4.5f);  ///< degrees per second
  FIELD(float, angle, 0);             ///< degrees about the world's up axis
  FIELD(float, pitchAngle, 45);       ///< degrees of elevation
  FIELD(float, distance, 25);         ///< m
  FIELD(float, targetDistance, 25);   ///< m, where the zoom goes
  FIELD(float, distanceIncrement, 10);
  FIELD(float, distanceSmooth, 10);  ///< 1/s
  FIELD(float, minimumFOV, 50);
  FIELD(float, maximumFOV, 70);
  FIELD(float, cameraClippingPlanesNear, 0.1f);
  FIELD(float, cameraClippingPlanesFar, 10000);
  FIELD(engine::Vec3, offsetLockAtPosition);  ///< of the orbit's centre, in car space
  FIELD(bool, checkObstacles, true);

  engine::Vec3 obstacleTranslation;  ///< world space
};

/// This frame's blend factor for a damper, which is the fraction that remains after 1/50 s.
inline float DampValue(const engine::World& world, float damper) {
  return (1 - damper) * vehicle_sim::StepFactor(world.Delta());
}

/// Zooms by the mouse wheel, in proportion to the value.
inline float InputMouseWheel2(const engine::World& world, float value, float gain) {
  constexpr float kZoomRate = -10;
  return value + world.Delta() * value * gain * kZoomRate * world.Get<engine::Input>().Axis("Mouse ScrollWheel");
}

}  // namespace gameplay
