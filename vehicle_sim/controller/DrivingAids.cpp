// Steering and driving aids: speed-sensitive lock, counter-steering, yaw assist, traction control and ABS.
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// ---- steering ----

void QVC_Main::SteeringBooster() {
  constexpr float kForceGain = 10000;  // for a steerBoosterAmount of 1, 2800 N per degree at the top speed
  // The sum over all boosted wheels is rebuilt on each call. A wheel that is skipped below adds
  // nothing but keeps its own steerBoostIntensity for its next contact.
  qvcVS.steerBoosterCorrection = 0;
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    const Q3DW_GenericWheelCollider& collider = wheel.wheelCollider;
    // The contact point is known one step after a landing; until then it is the world's origin.
    if (!settings.isSteer || !collider.isGrounded() || !wheel.wheelHit.collider) return;
    // The lower bound of 1 km/h avoids dividing by a top speed of 0.
    const float fraction =
        Clamp01(std::abs(collider.rpm()) * wheel.sizeFactor / std::max(qvcVS.maximumSpeed_kph, 1.0f));
    const float target = fraction * qvcVS.steerBoosterAmount * collider.steerAngle() * kForceGain;
    if (wheel.steerBoostIntensity < target)
      Damp(wheel.steerBoostIntensity, target, qvcVS.steerBoosterSmooth, fixed_time_dt);
    else
      wheel.steerBoostIntensity = target;
    // Pushing sideways at the contact point, not at the centre of mass, also makes the body yaw
    // into the turn.
    vehicleRigidbody->AddForceAt(wheel.GetObject().Right() * wheel.steerBoostIntensity, wheel.wheelHit.point);
    qvcVS.steerBoosterCorrection += wheel.steerBoostIntensity;
  });
}

void QVC_Main::Steering() {
  if (qvcVS.isTrailer || numWheelSteer == 0) return;
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    // All steered wheels get the same angle; inverted ones turn the opposite way, as for
    // rear-wheel steering.
    if (settings.isSteer) wheel.wheelCollider.SetSteerAngle(settings.steerInverted ? -steeringAngle : steeringAngle);
  });
}

void QVC_Main::MaximumSteeringAngle() {
  if (!qvcVS.steerAngleReductionWithSpeedActive) {
    currentMaximumSteeringAngle = qvcVS.maximumSteerAngle;
    return;
  }
  // The limits are passed in reverse, so the fraction falls from 1 at low speed to 0 at high
  // speed. With the defaults, 102.5 km/h gives 0.5, and 0.5 to the power 4.5 is about 0.044, so
  // the lock is 5 + 45 x 0.044, or about 7 degrees.
  const float fraction = InverseLerp(qvcVS.minimumSteerAngleAtSpeed, qvcVS.maximumSteerAngleAtSpeed, rigidSpeed_kph);
  currentMaximumSteeringAngle =
      Lerp(qvcVS.minimumSteerAngle, qvcVS.maximumSteerAngle, std::pow(fraction, qvcVS.steeringAngleDepExp));
}

void QVC_Main::SteeringAngle() {
  const float lock = currentMaximumSteeringAngle;
  // Counter-steering shares the lock with the player: with a lock of 20, full input and a
  // correction of 5, the result stays at 20. The lock and the correction must therefore be brought
  // up to date first.
  steeringAngle = std::clamp(lock * steerInput + currentCounterSteeringAngleCorrection, -lock, lock);
}

float QVC_Main::GetSteerAngle() const {
  // Reports the first steered wheel that exists, with its sign already flipped if that wheel is
  // inverted. Both lists are bounded because their lengths may differ.
  for (size_t i = 0; i < qvc_wheels.size() && i < qvcVS.qvcWheelSettings.size(); ++i)
    if (qvcVS.qvcWheelSettings[i].isSteer && qvc_wheels[i]) return qvc_wheels[i]->wheelCollider.steerAngle();
  return 0;
}

void QVC_Main::CounterSteering() {
  if (!qvcVS.useCounterSteering) {
    currentCounterSteeringAngleCorrection = 0;
    return;
  }
  constexpr float kMinSpeed = 2.5f;     // m/s
  constexpr float kLockPerSlip = 0.1f;  // degrees of steering per degree of drift and m/s of slip
  counterVelocityAngleSlip = frowardVelocityAngle = 0;
  // The target stays 0 in reverse, at low speed or without rear wheels, so an earlier correction
  // fades out through Damp instead of jumping.
  float target = 0;
  float slip = 0;
  float rearWheels = 0;
  ForEachWheel([&](const QVC_Wheel& wheel, const QVC_WheelSettings&) {
    if (wheel.isFront) return;
    slip += wheel.wheelHit.sidewaysSlip;
    ++rearWheels;
  });
  if (currentGear >= 0 && rigidSpeed_ms > kMinSpeed && rearWheels > 0) {
    frowardVelocityAngle = Angle(GetObject().Forward(), vehicleRigidbody->velocity);
    counterVelocityAngleSlip = slip / rearWheels * frowardVelocityAngle;
    float& gain = counterMaxSteeringAngleCorrectionMultiplier;
    gain = qvcVS.angularSteeringHelper;
    if (qvcVS.counterSteeringSpeedDep) {
      const float fraction =
          InverseLerp(qvcVS.minimumCounterSteeringAtSpeed, qvcVS.maximumCounterSteeringAtSpeed, rigidSpeed_kph);
      // Squaring holds the gain back at first: halfway through the speed range, multipliers of 0.2
      // and 0.6 give 0.3 rather than 0.4.
      gain = Lerp(qvcVS.counterMinSteeringAngleCorrectionMultiplier, qvcVS.counterMaxSteeringAngleCorrectionMultiplier,
                  fraction * fraction);
    }
    // For example, a mean slip of 0.5 m/s at a drift of 20 degrees gives 10, and a gain of 0.5
    // makes that 0.5 degrees of steering.
    target = counterVelocityAngleSlip * gain * kLockPerSlip;
  }
  Damp(currentCounterSteeringAngleCorrection, target, qvcVS.counterSteeringDamper, fixed_time_dt);
}

void QVC_Main::SteeringHelper() {
  const int wheels = qvcVS.minNumWheels;
  // Two-wheelers need one wheel on the ground, vehicles with three or four need all of them. Other
  // counts are not held back here.
  if (wheels == 2 && numWheelGrounded == 0) return;
  if ((wheels == 3 || wheels == 4) && numWheelGrounded < wheels) return;
  linearSteeringHelper = qvcVS.linearSteeringHelper;
  angularSteeringHelper = qvcVS.angularSteeringHelper;
  if (qvcVS.angularSteeringHelperSpeedDep) {
    const float fraction =
        Square(InverseLerp(qvcVS.minimumSteerHelperAtSpeed, qvcVS.maximumSteerHelperAtSpeed, rigidSpeed_kph));
    linearSteeringHelper = Lerp(qvcVS.minLinearSteeringHelper, linearSteeringHelper, fraction);
    angularSteeringHelper = Lerp(qvcVS.minAngularSteeringHelper, angularSteeringHelper, fraction);
  }
  // The drift angle comes from CounterSteering, which must run first and leaves it untouched while
  // useCounterSteering is off. With the defaults, a drift of 50 degrees is halfway from 40 to 60
  // and halves the fraction from 1.18 to 0.59.
  const float faded = InverseLerp(qvcVS.startCounterAngle, qvcVS.endCounterAngle, std::abs(frowardVelocityAngle));
  counterSteeringAngleCorrectionFraction = qvcVS.counterSteeringAngleCorrectionFraction * (1 - faded);
  // steeringAngle already contains the counter-steering, so it is taken out again to aim the yaw
  // assist where the player steers. At 20 degrees with a correction of 4 and a fraction of 1.18
  // the target is 15.28.
  const float target = steeringAngle - currentCounterSteeringAngleCorrection * counterSteeringAngleCorrectionFraction;
  QVS_Utility::ApplySteeringHelper(*vehicleRigidbody, angularSteeringHelper, linearSteeringHelper,
                                   angularSteeringCorrection, linearSteeringCorrection, target, prevForward);
}

// ---- traction control and ABS ----

void QVC_Main::AdjustMotorTorque(float forwardSlip, float& reductor, float tcsDamper, float tcsAmount) const {
  // Reverse, no slip or no throttle lifts the reduction at once, without damping.
  if (absCurrentGear < 0 || forwardSlip == 0 || throttleInput <= 0) {
    reductor = 1;
    return;
  }
  Damp(reductor, 1 - Clamp01(forwardSlip * forwardSlip * throttleInput), tcsDamper, fixed_time_dt);
  // Limits the cut to tcsAmount: with 0.5, a damped value of 0.75 becomes 0.875, and even 0
  // becomes 0.5. The scaled value is stored, so the next step's damping starts from it.
  reductor = 1 + Clamp01(tcsAmount) * (reductor - 1);
}

void QVC_Main::AdjustBrakeTorque(float forwardSlip, float& reductor) const {
  // Slip is squared, so its sign does not matter. Unlike traction control there is no early exit:
  // with the brake released the target is 1 and the reduction fades out.
  Damp(reductor, 1 - Clamp01(forwardSlip * forwardSlip * std::max(brakeInput, 0.0f)), qvcVS.absDamper, fixed_time_dt);
  reductor = 1 + Clamp01(qvcVS.absAmount) * (reductor - 1);
}

// A reductor multiplies torque, so 1 means no reduction.
void QVC_Main::ResetDSPReductor() {
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) { wheel.motorTorqueTCSReductor = 1; });
  motorTorqueTCSReductor = 1;
}

void QVC_Main::ResetABSReductor() {
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) { wheel.brakeTorqueABSReductor = 1; });
  brakeTorqueABSReductor = 1;
}

void QVC_Main::TractionControl() {
  if (!qvcVS.tcsSwitch) return ResetDSPReductor();
  motorTorqueTCSReductor = 1;
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    if (!settings.isMotorTorque) return;
    wheel.wheelCollider.GetGroundHit(wheel.wheelCollider.wheelhit);
    // The slip must be fetched just before, as the wheel's stored ground hit is what is read here.
    AdjustMotorTorque(wheel.wheelCollider.wheelhit.forwardSlip, wheel.motorTorqueTCSReductor, qvcVS.tcsDamper,
                      qvcVS.tcsAmount);
    // The vehicle's value is the product over the driven wheels: two wheels at 0.9 give 0.81. That
    // is why it restarts from 1 on each call.
    motorTorqueTCSReductor *= wheel.motorTorqueTCSReductor;
  });
}

void QVC_Main::ABS() {
  // Trailers leave before the reset as well, so their reductors are not touched here.
  if (qvcVS.isTrailer) return;
  if (!qvcVS.absSwitch) return ResetABSReductor();
  brakeTorqueABSReductor = 1;
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    if (!settings.isBrakeTorque) return;
    wheel.wheelCollider.GetGroundHit(wheel.wheelCollider.wheelhit);
    AdjustBrakeTorque(wheel.wheelCollider.wheelhit.forwardSlip, wheel.brakeTorqueABSReductor);
    brakeTorqueABSReductor *= wheel.brakeTorqueABSReductor;
  });
}

}  // namespace vehicle_sim
