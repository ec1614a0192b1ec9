#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// Units, bounds and helpers that cars, trailers and races share.
struct QVS_Utility {
  static constexpr float ms_to_mph = 2.237f;
  static constexpr float ms_to_kph = 3.6f;
  static constexpr float mph_to_kph = 1.60934f;
  static constexpr float kph_to_mph = 0.621371f;
  static constexpr float kph_to_ms = 0.27777f;
  static constexpr float mph_to_ms = 0.44702f;

  /// Sets the velocity of all of a car's rigid bodies and zeroes their angular velocity.
  static void ResetVehicleSpeed(Object& root, const Vec3& velocity);
  /// Position of an object in an ancestor's space. Uses local transforms only, so rounding doesn't depend on where in
  /// the world the car is.
  static Vec3 RelativePosition(const Object& frame, const Object& object);
  /// Half extents of the local bounding box of a car's non-trigger colliders.
  static Vec3 MaxBoundsExtent(Object& root);

  /// Steering assist: adds yaw towards the steered direction and rotates the velocity along with the heading. Large
  /// corrections are faded out; inactive below 5 m/s.
  static void ApplySteeringHelper(Body& body, float angularHelper, float linearHelper, float& angularCorrection,
                                  float& linearCorrection, float steeringAngle, Vec3& previousForward);
  static float CalculateAngularSteeringCorrection(const Body& body, float steeringAngle);

  // The game doesn't use this yet.

  /// Asymmetric smoothing: one damper when moving away from centre, another when returning.
  static void DamperSteeringAsim(float dt, float& value, float newValue, bool isActive, float increaseDamper,
                                 float decreaseDamper, float threshold);
};

/// Conversions between decibels and linear gain.
float db_linear(float decibels);

// The game doesn't use these yet.

/// Linear interpolation with a dead zone around 0.
float LerpWithThreshold(float from, float to, float weight, float threshold);
float linear_to_dB(float linear);

}  // namespace vehicle_sim
