#pragma once
#include "vehicle_sim/wheel/WheelContacts.hpp"

namespace vehicle_sim {

/// The switches and numbers of a wheel on rays that settings push to it and tuning screens show. Written through
/// Q3DW_GenericWheelCollider::Set, which keeps the limits.
struct WheelTuning {
  bool applyWheelForces = false;  ///< without it the wheel neither carries nor grips
  PerKind<bool> activeCollision{};
  PerKind<bool> slipForceActive{true, true, true, true};      ///< tyre forces push the car
  PerKind<bool> frictionForceActive{true, true, true, true};  ///< ... and slow the wheel
  bool extendVerticalAngleWhenHorizontalOff = false, reduceHorizontalAngle = false;
  bool translateRayFomWheelCenter = false;
  float centerRadiusMult = 1;
  int longitudinalResolution = 20, LateralResolution = 2;
  bool applyForceToOther = false;
  bool applyShiftFromSlip = false;
  float shiftFromSlipAmount = 0.5f, shiftFromSlipDamper = 0.5f, slipForceDamp = 0.5f;
  bool qvsFrictionDepFromCompressionActive = false;
  float qvsFrictionDepFromCompressionFraction = 0, qvsFrictionDepFromCompressionDamper = 0;
  bool limitDamper = false;
  bool applyWheelWeightForce = false;
  float qvsStiffness_Param = 0, builtinStiffness_Param = 0;  ///< scale the forces that the wheel reports

  bool calculateEndOfStrokeVertical = true, calculateEndOfStrokeForward = true;
  float endOfStrokeVerticalSpring = 0, endOfStrokeVerticalDamper = 0;
  float endOfStrokeForwardSpring = 0, endOfStrokeForwardDamper = 0;
  float endOfStrokeDistance = 0;

  bool visualPositionLimiter = true;
  Vec3 vMaxNegativeShift{10, 0.1f, 10}, vMaxPositiveShift{10, 0.1f, 10};  ///< m

  bool useTopWheelCollider = false, useRimCollider = false;
  float colliderRadiusFactor = 0.9f, colliderWidthFactor = 0.9f;
  float angleOffset = 0, topColliderAngleOffset = 0;  ///< radians
  int layerVehicle = 0;
  uint32_t layerMask = 0;
};

}  // namespace vehicle_sim
