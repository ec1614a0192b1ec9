// The car's physics step: from the pedals through engine and gears to the torques of the wheels.
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

void QVC_Main::Physics() {
  enableDefaultController = !qvaiMain || qvaiMain->EnableDefaultController();
  if (enableDefaultController) Engine();  // else the AI driver's controller interface runs it
}

void QVC_Main::Engine() {
  fixed_time_dt = StepFactor(GetWorld().physicsStep);
  FinishChanges();
  DirectionFromRigid();
  RigidSpeed();
  DirectionFromWheels();
  VehicleSpeed();
  Revs();
  if (qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::Off) ChassisGravitySimulation();
  MotorTorque();
  BrakeTorque();
  GearBox();
  if (qvcVS.useVehicleFrictionForce && vehicleRigidbody->velocity.SquaredLength() > 25) VehicleFrictionForce();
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
  const float ahead = Dot(vehicleRigidbody->velocity, GetObject().Forward());
  rigidDirection = rigidSpeed_ms < 1 ? 0 : ahead > 0 ? 1 : ahead < 0 ? -1 : 0;
}

void QVC_Main::RigidSpeed() {
  rigidSpeed_ms = vehicleRigidbody->velocity.Length();
  rigidSpeed_kph = rigidSpeed_ms * QVS_Utility::ms_to_kph;
  rigidSpeed_mph = rigidSpeed_ms * QVS_Utility::ms_to_mph;
  normalizedSpeed = qvcVS.maximumSpeed_kph > 0 ? rigidSpeed_kph / qvcVS.maximumSpeed_kph : 0;
}

void QVC_Main::DirectionFromWheels() {
  wheelDirection = wheelSpeed_ms > 0.2f ? 1 : wheelSpeed_ms < -0.2f ? -1 : 0;
}

void QVC_Main::VehicleSpeed() {
  const bool byBody = qvcVS.vehicleSpeedType == VehicleSpeedType::rigidBody;
  const int count = static_cast<int>(qvc_wheels.size());
  float rpm = 0, surface = 0, slip = 0;
  numWheelGrounded = 0;
  EachWheel([&](const QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    numWheelGrounded += wheel.wheelCollider.isGrounded();
    rpm += wheel.wheelCollider.rpm();
    const bool counts = qvcVS.vehicleSpeedType == VehicleSpeedType::wheels_all ||
                        settings.isMotorTorque == (qvcVS.vehicleSpeedType == VehicleSpeedType::driving_wheels);
    if (counts) surface += wheel.sizeFactor * wheel.wheelCollider.rpm();
    if (settings.isMotorTorque) slip += wheel.wheelHit.forwardSlip;
  });
  averageWheelRPM = rpm / static_cast<float>(std::max(count, 1));
  const bool stands = numWheelGrounded > 0;
  genericDirection = qvcVS.useWheelDirection && !byBody ? wheelDirection : rigidDirection;

  float wheelShare = 0;
  if (!byBody) {
    const int counted = qvcVS.vehicleSpeedType == VehicleSpeedType::wheels_all       ? count
                        : qvcVS.vehicleSpeedType == VehicleSpeedType::driving_wheels ? numWheelMotorTorque
                                                                                     : count - numWheelMotorTorque;
    wheelSpeed_ms = surface / static_cast<float>(std::max(counted, 1));
    Damp(totalForwardSlip, slip / static_cast<float>(std::max(numWheelMotorTorque, 1)), qvcVS.forwardSlipDamper,
         fixed_time_dt);
    const float speed = std::abs(wheelSpeed_ms);
    Damp(wheelSpeedSmoothed_ms, speed,
         wheelSpeedSmoothed_ms < speed ? qvcVS.wheelSpeedSmoothUp : qvcVS.wheelSpeedSmoothDn, fixed_time_dt);
    wheelSpeedSmoothed_ms = std::abs(wheelSpeedSmoothed_ms);
    wheelSpeed_kph = wheelSpeed_ms * QVS_Utility::ms_to_kph;
    wheelSpeed_mph = wheelSpeed_ms * QVS_Utility::ms_to_mph;
    wheelSpeedSmoothed_kph = wheelSpeedSmoothed_ms * QVS_Utility::ms_to_kph;
    wheelSpeedSmoothed_mph = wheelSpeedSmoothed_ms * QVS_Utility::ms_to_mph;
    wheelShare = qvcVS.wheelSpeedParam;
  }
  // In the air the speed follows the wheels, or fades.
  const auto follow = [&](float& generic, float rigid, float ofWheels) {
    if (stands)
      generic = Lerp(rigid, ofWheels, wheelShare);
    else
      Ease(generic, wheelShare != 0 ? ofWheels : 0, 0.1f * fixed_time_dt);
  };
  follow(genericSpeed_ms, rigidSpeed_ms, wheelSpeedSmoothed_ms);
  follow(genericSpeed_kph, rigidSpeed_kph, wheelSpeedSmoothed_kph);
  follow(genericSpeed_mph, rigidSpeed_mph, wheelSpeedSmoothed_mph);
}

void QVC_Main::Revs() {
  if (SkipsEngine()) return;
  finalMinimumRPM = qvcVS.minimumRPM;
  const bool inGear = currentGear != 0;
  if (engineShuttingDown) {
    engineInertiaMotorTorque = 0;
    Ease(engineRPM, 0.0f, GetWorld().physicsStep * (engineLowRevs ? 1.8f : 4));
    if (engineRPM < 5) {
      engineRPM = 0;
      engineRunning = engineShuttingDown = engineLowRevs = false;
    }
  } else {
    ClutchRelease();
    GearFactor();
    if (inGear && clutchLiftsStatus != 1) {
      const float boundary = qvcVS.rpmRangeBoundary;
      const float band = qvcVS.maximumSpeed_kph > 0 ? currentTargetSpeed / qvcVS.maximumSpeed_kph : 0;
      engineRPMTarget = qvcVS.minimumRPM + qvcVS.maximumRPM * (gearFactor * (band + boundary * (1 - band)) +
                                                               (1 - gearFactor) * boundary * band);
      Damp(engineRPM, engineRPMTarget, qvcVS.engineRevsSmooth, fixed_time_dt);
      if (clutchLiftsStatus > 0) {
        RevsAtNeutral(throttleInput);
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
  if (inGear && clutchLiftsStatus != 1) Ease(engineRPMNeutral, engineRPM, 0.1f * fixed_time_dt);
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
  const float more = 1 + qvcVS.suspensionInclinationAmplification;
  trChassis->SetRotation(chassisOriginalRot * Quat{more * car.x, car.y, more * car.z, car.w});
}

void QVC_Main::MotorTorque() {
  finalMotorTorque = 0;
  if (SkipsEngine()) return SetZeroMotorTorque();
  totalReduction = throttleInput * (qvcVS.useFuelConsumption ? motorTorqueLowFuelReductor : 1);
  if (qvcVS.useEngineHeat) {
    const float heat = qvcVS.engineTemperature;
    highTempReductionTorque = Clamp01(1 - (heat - qvcVS.warningEngineTemperature) / 50);
    lowTempReductionTorque = Clamp01(1 - (qvcVS.minimumEngineTemperature - heat) / 60);
    totalReduction *= highTempReductionTorque * lowTempReductionTorque;
    if (heat > qvcVS.maximumEngineTemperature + 30) engineShuttingDown = engineLowRevs = true;
  }
  Turbo();
  NOS();
  evaluatedTorque = evaluatedRevsMotorTorque + turboMotorTorque + nosMotorTorque;
  if (absCurrentGear >= 0 && currentGear != 0 && numWheelMotorTorque > 0) {
    const float ratio = qvcVS.gearLimits[static_cast<size_t>(absCurrentGear)].ratio * qvcVS.finalRatio;
    const float push = std::max(engineFrictionTorque, 0.0f) + ratio * evaluatedTorque * totalReduction;
    const float drive = engineInertiaMotorTorque + (currentGear < 0 ? -push : push);
    finalMotorTorque = Clamp01(Square(1 - clutchLiftsStatus)) * drive / static_cast<float>(numWheelMotorTorque);
  }
  EachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    const bool isDriven = settings.isMotorTorque && currentGear != 0;
    wheel.wheelCollider.SetMotorTorque(isDriven ? wheel.motorTorqueTCSReductor * finalMotorTorque : 0);
  });
}

void QVC_Main::SetZeroMotorTorque() {
  EachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    wheel.wheelCollider.SetMotorTorque(0);
    if (settings.isMotorTorque) wheel.motorTorqueTCSReductor = 1;
  });
  motorTorqueTCSReductor = 1;
}

void QVC_Main::BrakeTorque() {
  if (qvcVS.isTrailer) return;
  const float closed = 1 - clutchLiftsStatus, friction = std::max(-engineFrictionTorque, 0.0f);
  EachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings& settings) {
    float torque = settings.isBrakeTorque ? wheel.brakeTorqueABSReductor * brakeInput * qvcVS.brakeTorque : 0;
    if (settings.isMotorTorque && currentGear != 0) {
      // The limiter brings spinning wheels back to its revs. More would lock them, and the car would never change up.
      torque += closed * (friction + std::min(engineOverRevsTorque, wheel.wheelCollider.TorqueToSlow(overRevs)));
    }
    if (settings.isHandbrakeTorque) torque += std::max(handbrakeInput, 0.0f) * qvcVS.handbrakeTorque;
    wheel.wheelCollider.SetBrakeTorque(torque);
  });
}

void QVC_Main::VehicleFrictionForce() {
  const Vec3& velocity = vehicleRigidbody->velocity;
  vehicleFrictionForce = velocity * (-velocity.Length() * qvcVS.vehicleFrictionForceAmount);
  vehicleRigidbody->AddForceAt(vehicleFrictionForce, trVehicleCOM ? trVehicleCOM->Position() : GetObject().Position());
}

/// The engine brakes above the speed of its gear, and pushes below idle.
void QVC_Main::EngineFrictionTorque() {
  engineFrictionTorque = 0;
  if (currentGear == 0 || qvcVS.maximumSpeed_kph <= 0) return;
  const QVC_Gear& gear = qvcVS.gearLimits[static_cast<size_t>(std::abs(currentGear) - 1)];
  const float beyond = (genericSpeed_kph - gear.targetSpeed) / qvcVS.maximumSpeed_kph;
  if (beyond > 0) {
    const float half = qvcVS.maxEngineTorqueAtRPM / 2, revs = (engineRPM - half) / half;
    if (revs <= 0) return;
    const float pull = GetWorld().raceRandom.Range(0.25f, 2.5f) * (1 - Clamp01(2 * throttleInput)) * revs * beyond /
                       std::sqrt(gear.ratio) * 250;
    engineFrictionTorque = -pull * pull * qvcVS.engineFrictionTorqueAmount;
  } else {
    const float lack = (qvcVS.minimumRPM - engineRPM) / qvcVS.minimumRPM;
    if (!(lack > 0)) return;
    const float push = GetWorld().raceRandom.Range(0.25f, 1.5f) * (0.4f + 0.6f * Clamp01(throttleInput)) * lack *
                       beyond * std::sqrt(gear.ratio) * -250;
    engineFrictionTorque = push * push * qvcVS.engineFrictionTorqueAmount;
  }
}

void QVC_Main::AerodynamicForces() {
  const float speed = Dot(vehicleRigidbody->velocity, GetObject().Forward());
  for (QVC_AerodynamicForce& force : qvcVS.aerodynamicForces) {
    if (!force.active || !force.transform || rigidSpeed_ms <= 5) {
      force.worldForce = {};
      force.currentValue = 0;
    } else if (speed >= 0) {
      force.currentValue = speed * force.amount;
      force.worldForce = force.transform->Forward() * force.currentValue;
      vehicleRigidbody->AddForceAt(force.worldForce, force.transform->Position());
    }
  }
}

}  // namespace vehicle_sim
