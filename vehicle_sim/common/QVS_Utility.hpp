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

  /// All bodies of a car go on with this velocity, and stop turning.
  static void ResetVehicleSpeed(Object& root, const Vec3& velocity);
  /// Where an object lies in the frame of one above it. From local places only, so that it is the same wherever the
  /// car is.
  static Vec3 PlaceIn(const Object& frame, const Object& object);
  /// Half the size of the box around a car's solid colliders.
  static Vec3 MaxBoundsExtent(Object& root);

  /// Turns the car towards the steered direction, and its motion along with its nose. Faded out where it would do too
  /// much, and below 5 m/s.
  static void ApplySteeringHelper(Body& body, float angularHelper, float linearHelper, float& angularCorrection,
                                  float& linearCorrection, float steeringAngle, Vec3& previousForward);
  static float CalculateAngularSteeringCorrection(const Body& body, float steeringAngle);
  /// Follows by one damper away from the middle, and by another back to it.
  static void DamperSteeringAsim(float dt, float& value, float newValue, bool isActive, float increaseDamper,
                                 float decreaseDamper, float threshold);
};

/// A blend that is 0 as long as it is smaller than the threshold.
float LerpWithThreshold(float from, float to, float weight, float threshold);

/// Volumes in decibels and back.
float db_linear(float decibels);
float linear_to_dB(float linear);

}  // namespace vehicle_sim
