#pragma once
#include "vehicle_sim/wheel/WheelContacts.hpp"

namespace vehicle_sim {

/// Tuning of a raycast wheel. Write it through Q3DW_GenericWheelCollider::Set, which enforces the limits.
struct WheelTuning {
  bool applyWheelForces = false;  ///< false disables suspension and tyre forces
  PerKind<bool> activeCollision{};
  PerKind<bool> slipForceActive{true, true, true, true};      ///< tyre forces push the car
  PerKind<bool> frictionForceActive{true, true, true, true};  ///< ... and slow the wheel
  bool extendVerticalAngleWhenHorizontalOff = false;
  bool reduceHorizontalAngle = false;
  bool translateRayFomWheelCenter = false;
  float centerRadiusMult = 1;
  int longitudinalResolution = 20;
  int LateralResolution = 2;
  bool applyForceToOther = false;
  bool applyShiftFromSlip = false;
  float shiftFromSlipAmount = 0.5f;
  float shiftFromSlipDamper = 0.5f;
  float slipForceDamp = 0.5f;
  bool qvsFrictionDepFromCompressionActive = false;
  float qvsFrictionDepFromCompressionFraction = 0;
  float qvsFrictionDepFromCompressionDamper = 0;
  bool limitDamper = false;
  bool applyWheelWeightForce = false;
  float qvsStiffness_Param = 0;      ///< scales the forces that the multi-ray suspension reports
  float builtinStiffness_Param = 0;  ///< scales those of the built-in wheel

  bool calculateEndOfStrokeVertical = true;
  bool calculateEndOfStrokeForward = true;
  float endOfStrokeVerticalSpring = 0;
  float endOfStrokeVerticalDamper = 0;
  float endOfStrokeForwardSpring = 0;
  float endOfStrokeForwardDamper = 0;
  float endOfStrokeDistance = 0;

  bool visualPositionLimiter = true;
  Vec3 vMaxNegativeShift{10, 0.1f, 10};  ///< m
  Vec3 vMaxPositiveShift{10, 0.1f, 10};  ///< m

  bool useTopWheelCollider = false;
  bool useRimCollider = false;
  float colliderRadiusFactor = 0.9f;
  float colliderWidthFactor = 0.9f;
  float angleOffset = 0;             ///< radians
  float topColliderAngleOffset = 0;  ///< radians
  int layerVehicle = 0;
  uint32_t layerMask = 0;
};

}  // namespace vehicle_sim
