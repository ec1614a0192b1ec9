// Copies the vehicle settings to the wheel colliders.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// The hulls come last, after UpdateQVSSettings has written the rim and top collider switches and
// the size factors to the wheels. The friction curves get their array sizes only for the
// suspension type that uses QVS friction.
void QVC_Main::SetQVSColliderParameters() {
  UpdateQVSSettings();
  if (qvcVS.suspensionType == SuspensionType::QVSFrictionsQVSSuspensions) SetArraySize();
  UpdateWheelHulls();
}

void QVC_Main::SetArraySize() {
  // The minimum is written back to the settings, so a size of 0 reads as 2 from then on. Both
  // curves of each wheel get the same size.
  qvcVS.arraySize = std::max(qvcVS.arraySize, 2);
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings&) {
    Q3DW_WheelCollider& collider = *wheel.wheelCollider.qvsWheelCollider;
    for (QVS_WheelFrictionCurve* curve : {&collider.forwardFriction, &collider.sidewaysFriction}) {
      curve->SetArraySize(qvcVS.arraySize);
      curve->SetPrecalculated(qvcVS.precalculateSlipValues, qvcVS.precalculatedSlipArraySize, qvcVS.maxSlipVal);
    }
  });
}

void QVC_Main::LimitRayCounts() {
  // An odd number of rays, so that one points straight down; more when the tyre touches on other sides, too.
  const bool hasOtherSectors =
      qvcVS.topActiveCollisionAnterior || qvcVS.frontActiveCollisionAnterior || qvcVS.rearActiveCollisionAnterior;
  // An even count loses one ray, then the minimum applies: 12 becomes 11, while 8 becomes 7 and is
  // raised to 11 if other sectors are active. A count of 0 becomes -1 and ends as 1.
  const int odd = qvcVS.m_longitudinalResolution - (qvcVS.m_longitudinalResolution % 2 == 0);
  qvcVS.m_longitudinalResolution = std::max(odd, hasOtherSectors ? 11 : 1);
  // Zero and negative counts also end as a single lateral ray.
  if (qvcVS.m_lateralResolution < 2) qvcVS.m_lateralResolution = 1;
}

/// Copies the settings that a car and its wheels have by the same name.
void QVC_Main::CopySharedSettings(Q3DW_GenericWheelCollider& collider) const {
  using S = QVC_VehicleSettings;
  using W = WheelTuning;
  // Each pair names the source in the settings and the target in the wheel tuning. A new setting
  // that is the same for front and rear wheels needs only a line here, or in kNumbers if it is a
  // float.
  static constexpr std::pair<bool S::*, bool W::*> kSwitches[] = {
      {&S::applyWheelForces, &W::applyWheelForces},
      {&S::extendVerticalAngleWhenHorizontalOff, &W::extendVerticalAngleWhenHorizontalOff},
      {&S::reduceHorizontalAngle, &W::reduceHorizontalAngle},
      {&S::translateRayFomWheelCenter, &W::translateRayFomWheelCenter},
      {&S::applyForceToOther, &W::applyForceToOther},
      {&S::applyShiftFromSlip, &W::applyShiftFromSlip},
      {&S::qvsFrictionDepFromCompressionActive, &W::qvsFrictionDepFromCompressionActive},
      {&S::limitDamper, &W::limitDamper},
      {&S::applyWheelWeightForce, &W::applyWheelWeightForce},
      {&S::calculateEndOfStrokeForward, &W::calculateEndOfStrokeForward},
      {&S::calculateEndOfStrokeVertical, &W::calculateEndOfStrokeVertical},
      {&S::useRimCollider, &W::useRimCollider},
  };
  static constexpr std::pair<float S::*, float W::*> kNumbers[] = {
      {&S::centerRadiusMult, &W::centerRadiusMult},
      {&S::shiftFromSlipAmount, &W::shiftFromSlipAmount},
      {&S::shiftFromSlipDamper, &W::shiftFromSlipDamper},
      {&S::slipForceDamp, &W::slipForceDamp},
      {&S::qvsFrictionDepFromCompressionFraction, &W::qvsFrictionDepFromCompressionFraction},
      {&S::qvsFrictionDepFromCompressionDamper, &W::qvsFrictionDepFromCompressionDamper},
      {&S::endOfStrokeForwardSpring, &W::endOfStrokeForwardSpring},
      {&S::endOfStrokeForwardDamper, &W::endOfStrokeForwardDamper},
      {&S::endOfStrokeVerticalSpring, &W::endOfStrokeVerticalSpring},
      {&S::endOfStrokeVerticalDamper, &W::endOfStrokeVerticalDamper},
      {&S::endOfStrokeDistance, &W::endOfStrokeDistance},
      {&S::colliderRadiusFactor, &W::colliderRadiusFactor},
      {&S::colliderWidthFactor, &W::colliderWidthFactor},
  };
  // Values go through Set, like the others in UpdateQVSSettings, and overwrite whatever the wheel
  // held before.
  for (const auto& [from, to] : kSwitches) collider.Set(to, qvcVS.*from);
  for (const auto& [from, to] : kNumbers) collider.Set(to, qvcVS.*from);
}

// Pushes the settings to each wheel, choosing the anterior or posterior variant by isFront where
// the two axles differ. Tuning changed directly on a collider is lost here if it is among the
// values copied.
void QVC_Main::UpdateQVSSettings() {
  using W = WheelTuning;
  constexpr float kBuiltinStiffness = 1.16f;
  constexpr float kQvsStiffness = 1.5f;
  // This corrects the ray counts in qvcVS itself, so it has to run before the loop copies them to
  // the wheels.
  LimitRayCounts();
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings&) {
    Q3DW_GenericWheelCollider& collider = wheel.wheelCollider;
    const bool front = wheel.isFront;
    CopySharedSettings(collider);
    // The order within the braces is bottom, top, front, rear, here and in the two calls below.
    // All entries are bool, so the compiler would not notice a swap.
    collider.Set(&W::activeCollision,
                 front ? PerKind<bool>{qvcVS.bottomActiveCollisionAnterior, qvcVS.topActiveCollisionAnterior,
                                       qvcVS.frontActiveCollisionAnterior, qvcVS.rearActiveCollisionAnterior}
                       : PerKind<bool>{qvcVS.bottomActiveCollisionPosterior, qvcVS.topActiveCollisionPosterior,
                                       qvcVS.frontActiveCollisionPosterior, qvcVS.rearActiveCollisionPosterior});
    // Unlike the active sectors, the slip and friction switches are shared by both axles.
    collider.Set(&W::slipForceActive, PerKind<bool>{qvcVS.bottomSlipForceActive, qvcVS.topSlipForceActive,
                                                    qvcVS.frontSlipForceActive, qvcVS.rearSlipForceActive});
    collider.Set(&W::frictionForceActive, PerKind<bool>{qvcVS.bottomFrictionForceActive, qvcVS.topFrictionForceActive,
                                                        qvcVS.frontFrictionForceActive, qvcVS.rearFrictionForceActive});
    collider.Set(&W::longitudinalResolution, qvcVS.m_longitudinalResolution);
    collider.Set(&W::LateralResolution, qvcVS.m_lateralResolution);
    collider.Set(&W::qvsStiffness_Param, kQvsStiffness);
    collider.Set(&W::builtinStiffness_Param, kBuiltinStiffness);
    collider.Set(&W::vMaxNegativeShift, qvcVS.vMaxNegativeShift);
    collider.Set(&W::vMaxPositiveShift, qvcVS.vMaxPositiveShift);
    // Both axis angles are scaled by kDegrees on the way, so the colliders hold different numbers
    // from the settings.
    collider.Set(&W::angleOffset, wheel.Axle().xAxisAngle * kDegrees);
    collider.Set(&W::topColliderAngleOffset,
                 (front ? qvcVS.anteriorTopColliderAxisAngle : qvcVS.posteriorTopColliderAxisAngle) * kDegrees);
    collider.Set(&W::useTopWheelCollider,
                 front ? qvcVS.useAnteriorTopWheelCollider : qvcVS.usePosteriorTopWheelCollider);
    collider.Set(&W::layerVehicle, kit->layers->layerVehicle);
    // Rays hit every layer but the trigger layer: for layer 8 the mask is 0xFFFFFEFF. The layer
    // number must be from 0 to 31, or the shift is undefined.
    collider.Set(&W::layerMask, ~(1u << kit->layers->layerTrigger));
  });
}

void QVC_Main::UpdateWheelHulls() {
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) {
    wheel.wheelCollider.qvsWheelCollider->UpdateRimCollider();
    wheel.wheelCollider.qvsWheelCollider->UpdateTopTireCollider();
  });
}

// SetQVSColliderParameters does not include these steps, so changed suspension settings need this
// call as well. Each wheel goes through all three before the next one starts.
void QVC_Main::UpdateSuspensionSettings() {
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) {
    wheel.SetLRFR();
    wheel.UpdateWheelDistance();
    wheel.UpdateSuspensionSettings();
  });
}

void QVC_Main::UpdateSpringAndDistance() {
  CheckSprungMass();
}

}  // namespace vehicle_sim
