/*
 * Lets an AI driver or a player's input work one QVC_Main through the DrivenCar interface. State
 * hands out a snapshot, and the control methods pass steering, pedals and engine steps straight on
 * to the car. Grip and Braking estimate the car's limits from its wheel and brake settings, while
 * the pit stop methods read and change the same settings. Nothing is cached here: all state lives
 * in the QVC_Main, so each call sees its current values.
 */
#include "vehicle_sim/ai/ControlledCar.hpp"

#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/controller/QVC_Trailer.hpp"

namespace vehicle_sim {

// A car counts as having lost its driver only if it has one that is no longer attached; a car set
// up without a driver never does.
CarState ControlledCar::State() const {
  return {.rigidSpeed_kph = main_.rigidSpeed_kph,
          .normalizedSpeed = main_.normalizedSpeed,
          .steeringAngle = main_.steeringAngle,
          .averageWheelRPM = main_.averageWheelRPM,
          .currentGear = main_.currentGear,
          .numWheelGrounded = main_.numWheelGrounded,
          .minNumWheels = main_.qvcVS.minNumWheels,
          .spawnQuote = main_.spawnQuote,
          .engineRunning = main_.engineRunning,
          .driverLost = main_.qvc_driver && !main_.IsDriverAttached()};
}

// Current and next gear are both set to 0 and the shift flag is cleared, so that no half-finished
// gear change is left to pull the car out of neutral.
void ControlledCar::HoldNeutral() {
  main_.currentGear = main_.nextGear = 0;
  main_.changingGear = false;
  main_.increaseGear = true;
}

void ControlledCar::Engine() {
  main_.Engine();
}
void ControlledCar::ApplySteeringInputToVehicle(float steer) {
  main_.ApplySteeringInputToVehicle(steer);
}
void ControlledCar::ApplyThrottleAndBrakeInputToVehicle(const Pedals& pedals) {
  main_.ApplyThrottleAndBrakeInputToVehicle(pedals.throttle, pedals.brake, pedals.handbrake);
}
void ControlledCar::StartEngine() {
  main_.StartEngine();
}

void ControlledCar::Reset() {
  main_.ResetQVC();
  main_.ResetTrailer();
}

/// The weaker axle sets the limit.
float ControlledCar::Grip() const {
  constexpr float kLoadTransferGain = 1.15f;  // the loaded outer tyres gain more than the inner ones lose
  constexpr float kSteeringLimit = 14;        // m/s²; at speed the steering angle is too small for more
  float grip = kSteeringLimit;
  for (const Ref<QVC_Wheel>& wheel : main_.qvc_wheels) {
    if (!wheel) continue;
    // Peak tyre force over the mass that the wheel carries gives m/s². With 4000 N on 400 kg that
    // is 1.15 * 10 = 11.5; with 5000 N it would be 14.4, and the steering limit of 14 holds
    // instead. A car without wheels also gets 14.
    const Q3DW_GenericWheelFrictionCurve& curve = wheel->Axle().sidewaysFriction;
    // The floor of 1 kg avoids a division by zero for a wheel that carries nothing.
    const float load = std::max(wheel->wheelCollider.sprungMass(), 1.0f);  // kg
    grip = std::min(grip, kLoadTransferGain * curve.extremumValue * curve.stiffness / load);
  }
  return grip;
}

/// The ABS eases the brakes as the tyres begin to slip, so the weaker of the two dominates but both count. The formula
/// is a fit to the decelerations measured in races.
float ControlledCar::Braking() const {
  const float torque = main_.qvcVS.brakeTorque * kWheelTorqueScale;
  float brakeForce = 0;
  float tyreForce = 0;
  for (const Ref<QVC_Wheel>& wheel : main_.qvc_wheels) {
    if (!wheel) continue;
    const AxleSettings axle = wheel->Axle();
    brakeForce += torque * 2 * kPi * axle.Suspension_Radius;
    tyreForce += axle.forwardFriction.extremumValue * axle.forwardFriction.stiffness;
  }
  constexpr float kEfficiency = 0.7f;
  // With 10000 N from both brakes and tyres, the quotient is 7071 N and the force 4950 N. With
  // tyres good for 30000 N it rises to 9487 N before the efficiency, close to the brakes' own
  // 10000 N. The floor of 1 keeps a car without wheels at 0 instead of 0 / 0.
  const float force = kEfficiency * brakeForce * tyreForce / std::max(std::hypot(brakeForce, tyreForce), 1.0f);
  return force / std::max(main_.vehicleRigidbody->mass, 1.0f);
}

// One reductor is carried from driven wheel to driven wheel, and the values it takes are
// multiplied: 0.9 and then 0.8 leave 0.72 of the throttle. Without a driven wheel the result is 1.
// The caller has to keep the reductor between steps.
float ControlledCar::SlipThrottleReductor(float& reductor, float damper, float amount) {
  float kept = 1;
  for (size_t i = 0; i < main_.qvc_wheels.size() && i < main_.qvcVS.qvcWheelSettings.size(); ++i) {
    if (!main_.qvc_wheels[i] || !main_.qvcVS.qvcWheelSettings[i].isMotorTorque) continue;
    main_.AdjustMotorTorque(main_.qvc_wheels[i]->wheelHit.forwardSlip, reductor, damper, amount);
    kept *= reductor;
  }
  return kept;
}

// ---- player input ----

float ControlledCar::CaptureUserSteerInput() {
  float steer = 0;
  main_.CaptureUserSteerInput(steer);
  return steer;
}

// Mouse and steering wheel are analogue, so their input is taken undamped. It is still stored in
// the damper's state, so that damping carries on from the present angle if the player changes to
// another controller.
float ControlledCar::DampSteering(float steer) {
  const auto* canvas = main_.qvcCanvasSceneManager.Get();
  const bool isDirect = canvas && (canvas->qvc_controller == QVC_Controller::MousePointer ||
                                   canvas->qvc_controller == QVC_Controller::LogitechSteeringWheel);
  if (isDirect)
    main_.dampedSteerInputMN = steer;
  else
    main_.SteeringDamper(main_.dampedSteerInputMN, steer);
  return main_.dampedSteerInputMN;
}

Pedals ControlledCar::CaptureUserThrottleAndBrakeInputs() {
  Pedals pedals;
  main_.CaptureUserThrottleAndBrakeInputs(pedals.throttle, pedals.brake, pedals.handbrake);
  return pedals;
}

void ControlledCar::SetBoost(float input) {
  main_.nosInput = input;
}

bool ControlledCar::IsAutoThrottle(bool before) const {
  const auto* canvas = main_.qvcCanvasSceneManager.Get();
  // Without a canvas the controller is unknown, so the previous answer stands.
  if (!canvas) return before;
  return canvas->qvc_controller == QVC_Controller::Mobile &&
         (canvas->qvc_mobileController == QVC_MobileController::AutoThrottleBrake ||
          canvas->qvc_mobileController == QVC_MobileController::GyroAutoThrottleBrake);
}

bool ControlledCar::IsFollowedByCamera() const {
  // The comparison relies on the order of Camera_Type: a value placed before FIRST_PERSON counts
  // as following the car.
  return main_.activeQVSCamera && main_.kit->cameras->currentCameraType <= Camera_Type::FIRST_PERSON;
}

// ---- wheels and trailer ----

std::vector<WheelModel> ControlledCar::Wheels() const {
  std::vector<WheelModel> wheels;
  // Wheels and meshes are matched by index. A wheel without a mesh is left out, so positions in
  // the result needn't be wheel numbers.
  for (size_t i = 0; i < main_.qvc_wheels.size(); ++i)
    if (main_.qvc_wheels[i] && i < main_.wheelMeshes.size())
      wheels.push_back({main_.wheelMeshes[i], main_.qvc_wheels[i]->radius});
  return wheels;
}

TrailerInfo ControlledCar::Trailer() const {
  QVC_Main* trailer = main_.trailer_qvc_VehicleController.Get();
  if (!main_.qvcVS.connectTrailer || !trailer) return {};
  TrailerInfo seen;
  seen.trailer = seen.controller = &trailer->GetObject();
  // A trailer that is still referenced but has no joint left is on its way off.
  seen.isDetaching = !trailer->trailer.configurableJoint;
  // The first trigger box found is taken; without one, centre and size keep their defaults.
  for (const BoxCollider* box : trailer->GetObject().FindAll<BoxCollider>(Search::Children)) {
    if (!box->trigger) continue;
    seen.centre = box->centre;
    seen.size = box->size;
    break;
  }
  return seen;
}

// ---- pit stops ----

CarWear ControlledCar::Wear() const {
  const QVC_VehicleSettings& settings = main_.qvcVS;
  CarWear wear;
  // Fuel is settled before the early return, as it applies to cars without a tyre system too.
  wear.lowFuel = settings.useFuelConsumption && main_.lowFuelWarning;
  if (!settings.tireSystem) return wear;
  wear.canChooseTyres = true;
  for (const Ref<QVC_Wheel>& wheel : main_.qvc_wheels)
    if (wheel) {
      // Losses multiply over the wheels: four at 0.95 leave about 0.81.
      wear.grip *= wheel->totalGripReduction;
      wear.tireIntegrity *= wheel->tireIntegrityGripReductor;
    }
  if (settings.weatherSystem && !settings.qvcWheelSettings.empty()) {
    // The first wheel's type stands for the whole set. An index outside the list is never reported
    // as wrong.
    const auto fitted = static_cast<size_t>(settings.qvcWheelSettings[0].tireType);
    wear.wrongTyres = fitted < settings.tireTypes.size() &&
                      static_cast<int>(settings.tireTypes[fitted].bestWeatherForThis) != settings.currentWeather;
  }
  return wear;
}

// Meant to be called repeatedly until it returns true. With a 50 litre tank, 49.4 litres still
// gets another portion, while 49.6 is rounded up to 50 and reported as full. An amount above the
// capacity is cut back by the next call. Cars that use no fuel are full at once, so a stop doesn't
// wait for them.
bool ControlledCar::Refuel(float litres) {
  QVC_VehicleSettings& settings = main_.qvcVS;
  if (!settings.useFuelConsumption) return true;
  constexpr float kNearlyFull = 0.5f;  // litres
  const bool isFull = settings.fuelTankCapacity - settings.currentFuelAmount < kNearlyFull;
  settings.currentFuelAmount = isFull ? settings.fuelTankCapacity : settings.currentFuelAmount + litres;
  return isFull;
}

// Takes the first type that suits the current weather; if none does, the fitted tyres stay on.
void ControlledCar::FitTyresForWeather() {
  const auto& types = main_.qvcVS.tireTypes;
  for (size_t i = 0; i < types.size(); ++i)
    if (static_cast<int>(types[i].bestWeatherForThis) == main_.qvcVS.currentWeather)
      return main_.SelectTires(static_cast<int>(i));
}

void ControlledCar::ToggleTireSelector(bool open) {
  if (auto* canvas = main_.qvcCanvasSceneManager.Get()) canvas->ToggleTireSelector(open);
}

}  // namespace vehicle_sim
