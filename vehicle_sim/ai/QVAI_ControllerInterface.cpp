#include "vehicle_sim/ai/QVAI_ControllerInterface.hpp"

#include "engine/core/Log.hpp"
#include "vehicle_sim/ai/ControlledCar.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/race/RaceGame.hpp"

namespace vehicle_sim {

void QVAI_ControllerInterface::Link(QVAI_Main& driver) {
  qvaiMain = &driver;
  exposed_ = &GetObject().GetOrAdd<QVAICore_ExposedElements>();
  car = GetObject().Get<DrivenCar>();
  if (auto* main = GetObject().Get<QVC_Main>(); main && !car) {
    own_ = std::make_unique<ControlledCar>(*main);
    car = own_.get();
    main->SetAI(&driver);
  }
  if (!car)
    LogWarning(
        "Support not activated. Please activate a vehicle support in 'Tools -> Quorvin Vehicle system -> Support'.");
}

// ---- the physics step ----

void QVAI_ControllerInterface::Physics() {
  if (!qvaiMain) return;
  QVAICore& core = qvaiMain->qvaiCore;
  exposed_->brakeInput = core.brakeInput;
  exposed_->totalRaycastSteeringInputL = core.totalRaycastSteeringInputL;
  exposed_->totalRaycastSteeringInputR = core.totalRaycastSteeringInputR;
  steering_ = core.steeringInput;
  pedals_ = {core.throttleInput, core.brakeInput, core.handbrakeInput};
  if (!car) return;
  core.isAutoThrottle = car->IsAutoThrottle(core.isAutoThrottle);
  qvaiMain->showArrows = core.isPlayer && core.qvaiVS.showHelpArrows && car->IsSeenFromCar();
  const bool isDriving = !qvaiMain->EnableDefaultController();
  if (qvaiMain->IsHeldAtStart() || qvaiMain->IsInPitStop()) car->HoldNeutral();
  if (isDriving) car->Engine();  // else the car runs it by itself

  const CarFeel feel = car->Feel();
  core.rigidSpeed_kph = feel.rigidSpeed_kph;
  core.normalizedSpeed = feel.normalizedSpeed;
  core.steeringAngle = feel.steeringAngle;
  core.currentGear = feel.currentGear;
  core.numWheelGrounded = feel.numWheelGrounded;
  core.spawnQuote = feel.spawnQuote;
  if (feel.engineRunning)
    engineStarting_ = false;
  else if (isDriving && core.qvaiVS.restartEngineAutomatically && !engineStarting_)
    Run(StartEngineEnumerator());
}

Task QVAI_ControllerInterface::StartEngineEnumerator() {
  engineStarting_ = true;
  co_await Seconds(3);
  if (car) car->StartEngine();
}

// ---- each frame ----

void QVAI_ControllerInterface::Controller() {
  if (!qvaiMain || !car) return;
  QVAICore& core = qvaiMain->qvaiCore;
  if (qvaiMain->EnableDefaultController()) return;
  const float share = Clamp01(StepFactor(GetWorld().Delta()) * 0.05f);
  const float steer = BlendSteering(share);
  car->ApplySteeringInputToVehicle(2 * steer * core.qvaiVS.steeringSensitvity);
  car->ApplyThrottleAndBrakeInputToVehicle(BlendPedals(share));
}

namespace {

bool IsInBox(const QVAICore& core) {
  return core.waypointStatus == WaypointStatus::goToPitstop || core.waypointStatus == WaypointStatus::isInPitStop;
}

/// The less the player does, the less the driver's own value counts, too.
float Soften(float own, float players, float help) {
  return Lerp(help * own, own, players * players);
}

}  // namespace

/// `share`: by how much helper levels follow in this frame.
float QVAI_ControllerInterface::BlendSteering(float share) {
  QVAICore& core = qvaiMain->qvaiCore;
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  if (settings.maximumPilotSteeringAI || settings.steeringDrivingLevelHelp == 1 || IsInBox(core)) return steering_;
  float player = car->CaptureUserSteerInput();
  const auto* game = GetWorld().FindService<RaceGame>();
  if (core.isPlayer && game) {
    const RaceGame::Controls controls = game->VehicleControls();
    player = controls.right - controls.left;
  }
  player = car->DampSteering(player);
  const float help = Square(settings.steeringDrivingLevelHelp);
  if (help == 0) return player;
  Ease(core.paramSteeringHelperLevel, player == 0 ? 0.0f : 1.0f, share);
  core.steeringInput = Soften(steering_, player, help);
  return Lerp(player, core.steeringInput, help * core.paramSteeringHelperLevel);
}

Pedals QVAI_ControllerInterface::BlendPedals(float share) {
  QVAICore& core = qvaiMain->qvaiCore;
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  if (settings.maximumPilotThrottleAI || core.isAutoThrottle || settings.throttleBrakeDrivingLevelHelp == 1 ||
      IsInBox(core))
    return pedals_;
  Pedals player = car->CaptureUserThrottleAndBrakeInputs();
  const auto* game = GetWorld().FindService<RaceGame>();
  if (core.isPlayer && game) {
    const RaceGame::Controls controls = game->VehicleControls();
    player = {controls.throttle, controls.brake, controls.handBrake};
    if (core.currentGear < 0) std::swap(player.throttle, player.brake);
    car->SetBoost(controls.boost);
    if (controls.boost > 0) player.throttle = 1;
  }
  if (core.semaphoreActive) player.brake = pedals_.brake;
  const float help = Square(settings.throttleBrakeDrivingLevelHelp);
  if (help == 0) return player;

  const auto follow = [&](float& level, float pedal, float idle) { Ease(level, pedal == 0 ? idle : 1, share); };
  follow(core.paramThrottleHelperLevel, player.throttle, 0.5f);
  follow(core.paramBrakeHelperLevel, player.brake, 0.5f);
  follow(core.paramHandbrakeHelperLevel, player.handbrake, 0);
  const float throttle = core.throttleInput = Soften(pedals_.throttle, player.throttle, help);
  const float brake = core.brakeInput = Soften(pedals_.brake, player.brake, help);
  const float handbrake = core.handbrakeInput = Soften(pedals_.handbrake, player.handbrake, help);
  return {Lerp(player.throttle, throttle, brake + help * core.paramThrottleHelperLevel),
          Lerp(player.brake, brake, help * core.paramBrakeHelperLevel + throttle / 10),
          Lerp(player.handbrake, handbrake, help * core.paramHandbrakeHelperLevel)};
}

}  // namespace vehicle_sim
