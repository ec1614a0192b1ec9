// The physics step of the powertrain: from the pedals through engine and gearbox to the wheel torques.
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

constexpr float kMinAeroSpeed = 5;  // m/s; drag and downforce are ignored below it
constexpr float kEngineDrag = 250;  // strength of engine braking and idle creep

static int SignWithDeadZone(float value, float deadZone) {
  if (value > deadZone) return 1;
  return value < -deadZone ? -1 : 0;
}

// Without an AI driver the step always runs here; with one, the driver is asked again in each
// step, so control can change hands while driving.
void QVC_Main::Physics() {
  enableDefaultController = !qvaiMain || qvaiMain->EnableDefaultController();
  if (enableDefaultController) Engine();  // else the AI driver's controller interface runs it
}

// The stages hand values on through members, so their order matters. Revs() must precede
// MotorTorque(), which uses the torque evaluated at the new rpm. EngineFrictionTorque() comes
// after MotorTorque() and BrakeTorque(), so both apply the friction of the step before. The two
// direction methods likewise test speeds stored one step earlier.
void QVC_Main::Engine() {
  fixed_time_dt = StepFactor(GetWorld().physicsStep);
  AdvanceTimers();
  DirectionFromRigid();
  RigidSpeed();
  DirectionFromWheels();
  VehicleSpeed();
  Revs();
  if (qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::Off) ChassisGravitySimulation();
  MotorTorque();
  BrakeTorque();
  GearBox();
  if (qvcVS.useVehicleFrictionForce && vehicleRigidbody->velocity.SquaredLength() > Square(kMinAeroSpeed))
    VehicleFrictionForce();
  if (qvcVS.useEngineFrictionTorque) EngineFrictionTorque();
  if (qvcVS.useAerodynamicForces) AerodynamicForces();

  if (qvcVS.steerBooster) SteeringBooster();
  if (!SkipsEngine()) TractionControl();
  ABS();
  Steering();
  MaximumSteeringAngle();
  SteeringAngle();
  CounterSteering();
  if (qvcVS.manualSteeringHelp) SteeringHelper();
  if (qvcVS.tireSystem) Tires();
}

void QVC_Main::DirectionFromRigid() {
  const float forwardSpeed = Dot(vehicleRigidbody->velocity, GetObject().Forward());
  // Below 1 m/s the direction is 0, so a car that is almost at rest doesn't flicker between
  // forwards and backwards.
  rigidDirection = rigidSpeed_ms < 1 ? 0 : SignWithDeadZone(forwardSpeed, 0);
}

void QVC_Main::RigidSpeed() {
  rigidSpeed_ms = vehicleRigidbody->velocity.Length();
  rigidSpeed_kph = rigidSpeed_ms * QVS_Utility::ms_to_kph;
  rigidSpeed_mph = rigidSpeed_ms * QVS_Utility::ms_to_mph;
  normalizedSpeed = qvcVS.maximumSpeed_kph > 0 ? rigidSpeed_kph / qvcVS.maximumSpeed_kph : 0;
}

void QVC_Main::DirectionFromWheels() {
  constexpr float kDeadZone = 0.2f;  // m/s
  wheelDirection = SignWithDeadZone(wheelSpeed_ms, kDeadZone);
}

void QVC_Main::VehicleSpeed() {
  const bool usesBodySpeed = qvcVS.vehicleSpeedType == VehicleSpeedType::rigidBody;
  const int count = static_cast<int>(qvc_wheels.size());
  float rpm = 0;
  float surfaceSpeed = 0;
  float slip = 0;
  numWheelGrounded = 0;
  ForEachWheel([&](const QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    numWheelGrounded += wheel.wheelCollider.isGrounded();
    rpm += wheel.wheelCollider.rpm();
    // The comparison picks driven wheels for driving_wheels and undriven ones for the other types.
    // With rigidBody the sum is built too but not used.
    const bool counts = qvcVS.vehicleSpeedType == VehicleSpeedType::wheels_all ||
                        settings.isMotorTorque == (qvcVS.vehicleSpeedType == VehicleSpeedType::driving_wheels);
    if (counts) surfaceSpeed += wheel.sizeFactor * wheel.wheelCollider.rpm();
    if (settings.isMotorTorque) slip += wheel.wheelHit.forwardSlip;
  });
  averageWheelRPM = rpm / static_cast<float>(std::max(count, 1));
  const bool isGrounded = numWheelGrounded > 0;
  genericDirection = qvcVS.useWheelDirection && !usesBodySpeed ? wheelDirection : rigidDirection;

  float wheelWeight = 0;
  if (!usesBodySpeed) {
    // The divisor must match the wheels summed above: with four wheels, two of them driven, both
    // partial types divide by 2. The max() guards against division by zero.
    int counted = count;
    if (qvcVS.vehicleSpeedType == VehicleSpeedType::driving_wheels) counted = numWheelMotorTorque;
    if (qvcVS.vehicleSpeedType == VehicleSpeedType::non_driving_wheels) counted = count - numWheelMotorTorque;
    wheelSpeed_ms = surfaceSpeed / static_cast<float>(std::max(counted, 1));
    Damp(totalForwardSlip, slip / static_cast<float>(std::max(numWheelMotorTorque, 1)), qvcVS.forwardSlipDamper,
         fixed_time_dt);
    const float speed = std::abs(wheelSpeed_ms);
    // Smoothing works on the magnitude, with separate dampers for rising and falling speed. The
    // smoothed speeds thus carry no sign, while wheelSpeed_ms keeps it for DirectionFromWheels().
    Damp(wheelSpeedSmoothed_ms, speed,
         wheelSpeedSmoothed_ms < speed ? qvcVS.wheelSpeedSmoothUp : qvcVS.wheelSpeedSmoothDn, fixed_time_dt);
    wheelSpeedSmoothed_ms = std::abs(wheelSpeedSmoothed_ms);
    wheelSpeed_kph = wheelSpeed_ms * QVS_Utility::ms_to_kph;
    wheelSpeed_mph = wheelSpeed_ms * QVS_Utility::ms_to_mph;
    wheelSpeedSmoothed_kph = wheelSpeedSmoothed_ms * QVS_Utility::ms_to_kph;
    wheelSpeedSmoothed_mph = wheelSpeedSmoothed_ms * QVS_Utility::ms_to_mph;
    wheelWeight = qvcVS.wheelSpeedParam;
  }
  // In the air the speed follows the wheels, or fades.
  constexpr float kAirborneRate = 0.1f;  // per step
  // On the ground the weight blends body and wheel speed: with 0.25, a body at 20 and wheels at 24
  // give 21. In rigidBody mode the weight stays 0, which leaves the pure body speed.
  const auto follow = [&](float& generic, float rigid, float wheelSpeed) {
    if (isGrounded)
      generic = Lerp(rigid, wheelSpeed, wheelWeight);
    else
      Ease(generic, wheelWeight != 0 ? wheelSpeed : 0, kAirborneRate * fixed_time_dt);
  };
  follow(genericSpeed_ms, rigidSpeed_ms, wheelSpeedSmoothed_ms);
  follow(genericSpeed_kph, rigidSpeed_kph, wheelSpeedSmoothed_kph);
  follow(genericSpeed_mph, rigidSpeed_mph, wheelSpeedSmoothed_mph);
}

void QVC_Main::Revs() {
  if (SkipsEngine()) return;
  finalMinimumRPM = qvcVS.minimumRPM;
  const bool inGear = currentGear != 0;
  // The engine still counts as running while it spins down, so the later stages go on working.
  // Below 5 rpm it is set to 0 and the flags are cleared, after which SkipsEngine() ends this
  // method at once.
  if (engineShuttingDown) {
    constexpr float kStallRate = 1.8f;  // 1/s
    constexpr float kStopRate = 4;
    constexpr float kStandstill = 5;  // rpm
    engineInertiaMotorTorque = 0;
    Ease(engineRPM, 0.0f, GetWorld().physicsStep * (engineLowRevs ? kStallRate : kStopRate));
    if (engineRPM < kStandstill) {
      engineRPM = 0;
      engineRunning = engineShuttingDown = engineLowRevs = false;
    }
  } else {
    ClutchRelease();
    GearFactor();
    // A clutchLiftsStatus of 0 means fully engaged and 1 fully lifted. A fully lifted clutch is
    // handled like neutral.
    if (inGear && clutchLiftsStatus != 1) {
      Damp(engineRPM, engineRPMTarget, qvcVS.engineRevsSmooth, fixed_time_dt);
      if (clutchLiftsStatus > 0) {
        RevsAtNeutral(throttleInput);
        // The square lets the free-revving engine dominate early: at half clutch the geared rpm
        // counts for only 0.25, so 4000 rpm in neutral and 2000 in gear give 3500.
        engineRPM = Lerp(engineRPMNeutral, engineRPM, Square(1 - clutchLiftsStatus));
      }
      OverRevs();
      EngineInertiaTorque();
      CheckMinimumRPM();
    } else {
      engineInertiaMotorTorque = engineFrictionTorque = 0;
      RevsAtNeutral(throttleInput);
      engineRPM = engineRPMNeutral;
      AddRPMOscillationAtLimits();
      engineLowRevs = false;
      lowRMPTime = 0;
    }
  }
  constexpr float kFollowRate = 0.1f;  // per step
  // While the gear drives, the neutral rpm trails the real one, so the blend above starts from a
  // nearby value when the clutch lifts.
  if (inGear && clutchLiftsStatus != 1) Ease(engineRPMNeutral, engineRPM, kFollowRate * fixed_time_dt);
  engineRPMNormalized = qvcVS.maximumRPM > 0 ? engineRPM / qvcVS.maximumRPM : 0;
  evaluatedRevsMotorTorque = qvcVS.motorTorqueFunction.Evaluate(engineRPM);
}

void QVC_Main::ChassisGravitySimulation() {
  if (!trChassis) return;
  if (!qvcVS.useSuspensionGravitySimulation) {
    trChassis->SetLocalPosition(chassisOriginalPos);
    trChassis->SetLocalRotation(chassisOriginalRot);
    return;
  }
  const Quat& car = GetObject().Rotation();
  const float amplification = 1 + qvcVS.suspensionInclinationAmplification;
  // Scaling only x and z exaggerates pitch and roll but leaves the heading part alone. An
  // amplification of 0.5 turns a small tilt of 2 degrees into about 3; 0 leaves it as it is.
  trChassis->SetRotation(chassisOriginalRot * Quat{amplification * car.x, car.y, amplification * car.z, car.w});
}

void QVC_Main::MotorTorque() {
  finalMotorTorque = 0;
  if (SkipsEngine()) return SetZeroMotorTorque();
  totalReduction = throttleInput * (qvcVS.useFuelConsumption ? motorTorqueLowFuelReductor : 1);
  if (qvcVS.useEngineHeat) {
    constexpr float kHotFalloff = 50;   // °C over which the torque falls to 0
    constexpr float kColdFalloff = 60;  // °C
    constexpr float kSeizeMargin = 30;  // °C above the maximum
    const float heat = qvcVS.engineTemperature;
    // Both factors are 1 inside the normal range and fall linearly outside it. At 25 °C above the
    // warning temperature the hot factor is 0.5; at 30 °C below the minimum the cold one is 0.5 as
    // well.
    highTempReductionTorque = Clamp01(1 - (heat - qvcVS.warningEngineTemperature) / kHotFalloff);
    lowTempReductionTorque = Clamp01(1 - (qvcVS.minimumEngineTemperature - heat) / kColdFalloff);
    totalReduction *= highTempReductionTorque * lowTempReductionTorque;
    // Overheating only sets the flags; Revs() lets the engine run down from the next step on, at
    // the slower stall rate.
    if (heat > qvcVS.maximumEngineTemperature + kSeizeMargin) engineShuttingDown = engineLowRevs = true;
  }
  Turbo();
  NOS();
  evaluatedTorque = evaluatedRevsMotorTorque + turboMotorTorque + nosMotorTorque;
  if (absCurrentGear >= 0 && currentGear != 0 && numWheelMotorTorque > 0) {
    const float ratio = qvcVS.gearLimits[static_cast<size_t>(absCurrentGear)].ratio * qvcVS.finalRatio;
    // Only positive friction, the idle creep, pushes the car here. The negative part is engine
    // braking and goes to BrakeTorque().
    const float push = std::max(engineFrictionTorque, 0.0f) + ratio * evaluatedTorque * totalReduction;
    // Reverse flips the push, but the inertia torque is added with the sign it already has.
    const float drive = engineInertiaMotorTorque + (currentGear < 0 ? -push : push);
    // The clutch passes torque by the square of its engagement, so half engaged means a quarter.
    // The result is split evenly among the driven wheels.
    finalMotorTorque = Clamp01(Square(1 - clutchLiftsStatus)) * drive / static_cast<float>(numWheelMotorTorque);
  }
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    const bool isDriven = settings.isMotorTorque && currentGear != 0;
    wheel.wheelCollider.SetMotorTorque(isDriven ? wheel.motorTorqueTCSReductor * finalMotorTorque : 0);
  });
}

// Engine() skips TractionControl() while the engine is off, so the reductors return to 1, meaning
// no cut, here.
void QVC_Main::SetZeroMotorTorque() {
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    wheel.wheelCollider.SetMotorTorque(0);
    if (settings.isMotorTorque) wheel.motorTorqueTCSReductor = 1;
  });
  motorTorqueTCSReductor = 1;
}

void QVC_Main::BrakeTorque() {
  if (qvcVS.isTrailer) return;
  // Unlike the drive torque, engine braking fades linearly with the clutch: half lifted leaves
  // half of it.
  const float engagement = 1 - clutchLiftsStatus;
  const float friction = std::max(-engineFrictionTorque, 0.0f);
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    float torque = settings.isBrakeTorque ? wheel.brakeTorqueABSReductor * brakeInput * qvcVS.brakeTorque : 0;
    if (settings.isMotorTorque && currentGear != 0) {
      // Cap the limiter's braking at what slows the wheel to the rev limit: more would lock it and block upshifts.
      torque += engagement * (friction + std::min(engineOverRevsTorque, wheel.wheelCollider.TorqueToSlow(overRevs)));
    }
    if (settings.isHandbrakeTorque) torque += std::max(handbrakeInput, 0.0f) * qvcVS.handbrakeTorque;
    wheel.wheelCollider.SetBrakeTorque(torque);
  });
}

void QVC_Main::VehicleFrictionForce() {
  const Vec3& velocity = vehicleRigidbody->velocity;
  // Drag grows with the square of the speed and points against the motion: with an amount of 0.5,
  // 20 m/s gives 200 N and 40 m/s gives 800 N.
  vehicleFrictionForce = velocity * (-velocity.Length() * qvcVS.vehicleFrictionForceAmount);
  vehicleRigidbody->AddForceAt(vehicleFrictionForce, trVehicleCOM ? trVehicleCOM->Position() : GetObject().Position());
}

/// Engine braking above the gear's speed, and idle creep below idle rpm. Both are uneven, hence the random factors.
void QVC_Main::EngineFrictionTorque() {
  engineFrictionTorque = 0;
  if (currentGear == 0 || qvcVS.maximumSpeed_kph <= 0) return;
  // First gear and reverse share entry 0. Neutral has returned above, so the index can't wrap
  // below zero.
  const QVC_Gear& gear = qvcVS.gearLimits[static_cast<size_t>(std::abs(currentGear) - 1)];
  const float overspeed = (genericSpeed_kph - gear.targetSpeed) / qvcVS.maximumSpeed_kph;
  if (overspeed > 0) {
    const float half = qvcVS.maxEngineTorqueAtRPM / 2;
    // Engine braking starts at half of maxEngineTorqueAtRPM and grows from there: with 6000, revs
    // is 0 at 3000 rpm and 0.5 at 4500.
    const float revs = (engineRPM - half) / half;
    if (revs <= 0) return;
    // Doubling the throttle input removes the braking completely from half throttle on.
    const float pull = GetWorld().raceRandom.Range(0.25f, 2.5f) * (1 - Clamp01(2 * throttleInput)) * revs * overspeed /
                       std::sqrt(gear.ratio) * kEngineDrag;
    // Squaring loses the sign, so the minus restores it; MotorTorque() and BrakeTorque() tell
    // braking from creep by that sign.
    engineFrictionTorque = -pull * pull * qvcVS.engineFrictionTorqueAmount;
  } else {
    const float deficit = (qvcVS.minimumRPM - engineRPM) / qvcVS.minimumRPM;
    // The negated test also returns for NaN, which 0 / 0 gives when both minimumRPM and engineRPM
    // are 0.
    if (!(deficit > 0)) return;
    constexpr float kWithoutGas = 0.4f;  // fractions of the push
    constexpr float kByGas = 0.6f;
    // The overspeed is 0 or negative here, so the creep fades out towards the gear's target speed.
    // Because the push is squared below, driving without gas leaves 0.16 of the full-throttle
    // torque, not 0.4.
    const float push = GetWorld().raceRandom.Range(0.25f, 1.5f) * (kWithoutGas + kByGas * Clamp01(throttleInput)) *
                       deficit * overspeed * std::sqrt(gear.ratio) * -kEngineDrag;
    engineFrictionTorque = push * push * qvcVS.engineFrictionTorqueAmount;
  }
}

void QVC_Main::AerodynamicForces() {
  const float speed = Dot(vehicleRigidbody->velocity, GetObject().Forward());
  for (QVC_AerodynamicForce& force : qvcVS.aerodynamicForces) {
    if (!force.active || !force.transform || rigidSpeed_ms <= kMinAeroSpeed) {
      force.worldForce = {};
      force.currentValue = 0;
    } else if (speed >= 0) {
      // The force grows linearly with the forward speed, not with its square: 30 m/s and an amount
      // of 10 give 300 N along the marker's forward axis.
      force.currentValue = speed * force.amount;
      force.worldForce = force.transform->Forward() * force.currentValue;
      vehicleRigidbody->AddForceAt(force.worldForce, force.transform->Position());
    }
  }
}

}  // namespace vehicle_sim
