/*
 * Runs the car's physics step with the driver's latest outputs, hands the resulting car state back
 * to the driver, and on each frame blends the driver's steering and pedals with the player's. Link
 * has to run first; until then both steps return at once. The physics step keeps private copies of
 * the driver's outputs, and the frame step blends from those while writing the scaled values back
 * into the shared core. With the default controller enabled, the car steps itself and no blending
 * takes place.
 */
#include "vehicle_sim/ai/QVAI_ControllerInterface.hpp"

#include "engine/core/Log.hpp"
#include "vehicle_sim/ai/ControlledCar.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/common/RaceGame.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

void QVAI_ControllerInterface::Link(QVAI_Main& driver) {
  qvaiMain = &driver;
  exposed_ = &GetObject().GetOrAdd<QVAICore_ExposedElements>();
  car = GetObject().Get<DrivenCar>();
  // A DrivenCar already on the object takes precedence. The adapter is built only when there is
  // none but a QVC_Main exists; adapter_ owns it, and car merely points to it.
  if (auto* main = GetObject().Get<QVC_Main>(); main && !car) {
    adapter_ = std::make_unique<ControlledCar>(*main);
    car = adapter_.get();
    main->SetAI(&driver);
  }
  if (!car) LogWarning("This AI driver has no car to control: add a QVC_Main to its object.");
}

int QVAI_ControllerInterface::GetNumWheelGrounded() const {
  const auto isGrounded = [](const Ref<engine::BuiltinWheel>& wheel) { return wheel && wheel->IsGrounded(); };
  return static_cast<int>(std::ranges::count_if(wheelColliders, isGrounded));
}

// ---- physics step ----

void QVAI_ControllerInterface::Physics() {
  if (!qvaiMain) return;
  QVAICore& core = qvaiMain->qvaiCore;
  exposed_->brakeInput = core.brakeInput;
  exposed_->totalRaycastSteeringInputL = core.totalRaycastSteeringInputL;
  exposed_->totalRaycastSteeringInputR = core.totalRaycastSteeringInputR;
  // These copies are needed because the frame step overwrites the core's values with scaled ones.
  // Several frames can fall between two physics steps, and each would otherwise scale the previous
  // frame's result again.
  steering_ = core.steeringInput;
  pedals_ = {core.throttleInput, core.brakeInput, core.handbrakeInput};
  if (!car) return;
  core.isAutoThrottle = car->IsAutoThrottle(core.isAutoThrottle);
  qvaiMain->showArrows = core.isPlayer && core.qvaiVS.showHelpArrows && car->IsFollowedByCamera();
  const bool isDriving = !qvaiMain->EnableDefaultController();
  if (qvaiMain->IsHeldAtStart() || qvaiMain->IsInPitStop()) car->HoldNeutral();
  if (isDriving) car->Engine();  // otherwise the car steps itself

  // Read after Engine, so the driver's next step works with the speed and gear that this step
  // produced.
  const CarState state = car->State();
  core.rigidSpeed_kph = state.rigidSpeed_kph;
  core.normalizedSpeed = state.normalizedSpeed;
  core.steeringAngle = state.steeringAngle;
  core.currentGear = state.currentGear;
  core.numWheelGrounded = state.numWheelGrounded;
  core.spawnQuote = state.spawnQuote;
  // The flag stays set from the start request until the engine is seen running, so the physics
  // steps during the starter's wait don't launch further coroutines.
  if (state.engineRunning)
    engineStarting_ = false;
  else if (isDriving && core.qvaiVS.restartEngineAutomatically && !engineStarting_)
    Run(StartEngineEnumerator());
}

Task QVAI_ControllerInterface::StartEngineEnumerator() {
  engineStarting_ = true;
  constexpr float kStarterTime = 3;
  co_await Seconds(kStarterTime);
  if (car) car->StartEngine();
}

// ---- frame step: blending AI and player input ----

void QVAI_ControllerInterface::Controller() {
  if (!qvaiMain || !car) return;
  QVAICore& core = qvaiMain->qvaiCore;
  if (qvaiMain->EnableDefaultController()) return;
  constexpr float kAssistFadeRate = 0.05f;  // per 0.02 s
  const float fade = Clamp01(StepFactor(GetWorld().Delta()) * kAssistFadeRate);
  const float steer = BlendSteering(fade);
  // With the default steeringSensitvity of 0.5 the gain is 2 × 0.5 = 1, which passes the blended
  // steering on unchanged.
  car->ApplySteeringInputToVehicle(2 * steer * core.qvaiVS.steeringSensitvity);
  car->ApplyThrottleAndBrakeInputToVehicle(BlendPedals(fade));
}

namespace {

bool IsInBox(const QVAICore& core) {
  return core.waypointStatus == WaypointStatus::goToPitstop || core.waypointStatus == WaypointStatus::isInPitStop;
}

/// Scales the AI's input down while the player's own input is small.
float ScaleAssist(float ai, float player, float help) {
  // Squaring makes the sign of the player's input irrelevant. With help 0.0625, a player input of
  // 0 leaves 6% of the AI's value, 0.5 leaves about 30%, and 1 passes it in full.
  return Lerp(help * ai, ai, player * player);
}

}  // namespace

/// The game merges all devices for its player. Without one, the car reads them itself.
const RaceGame* QVAI_ControllerInterface::GameOfPlayer() const {
  return qvaiMain->qvaiCore.isPlayer ? GetWorld().FindService<RaceGame>() : nullptr;
}

float QVAI_ControllerInterface::PlayerSteering() const {
  const RaceGame* game = GameOfPlayer();
  if (!game) return car->CaptureUserSteerInput();
  const RaceGame::Controls controls = game->VehicleControls();
  return controls.right - controls.left;
}

Pedals QVAI_ControllerInterface::PlayerPedals() {
  const RaceGame* game = GameOfPlayer();
  if (!game) return car->CaptureUserThrottleAndBrakeInputs();
  const RaceGame::Controls controls = game->VehicleControls();
  Pedals pedals{controls.throttle, controls.brake, controls.handBrake};
  // In reverse gear the two pedals trade places. Boost is applied after the swap, so it forces
  // full throttle in either direction.
  if (qvaiMain->qvaiCore.currentGear < 0) std::swap(pedals.throttle, pedals.brake);
  car->SetBoost(controls.boost);
  isPlayerBoosting_ = controls.boost > 0;
  if (isPlayerBoosting_) pedals.throttle = 1;
  return pedals;
}

/// `fade` is this frame's interpolation factor for the helper levels.
float QVAI_ControllerInterface::BlendSteering(float fade) {
  QVAICore& core = qvaiMain->qvaiCore;
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  if (settings.maximumPilotSteeringAI || settings.steeringDrivingLevelHelp == 1 || IsInBox(core)) return steering_;
  const float player = car->DampSteering(PlayerSteering());
  // Squaring keeps low help levels gentle: the default 0.25 becomes 0.0625.
  const float help = Square(settings.steeringDrivingLevelHelp);
  if (help == 0) return player;
  // The level fades to 0 while the player doesn't steer, so the assist corrects the player's
  // steering but lets go when there is none.
  Ease(core.paramSteeringHelperLevel, player == 0 ? 0.0f : 1.0f, fade);
  core.steeringInput = ScaleAssist(steering_, player, help);
  return Lerp(player, core.steeringInput, help * core.paramSteeringHelperLevel);
}

Pedals QVAI_ControllerInterface::BlendPedals(float fade) {
  QVAICore& core = qvaiMain->qvaiCore;
  const QVAICore_VehicleSettings& settings = core.qvaiVS;
  if (settings.maximumPilotThrottleAI || core.isAutoThrottle || settings.throttleBrakeDrivingLevelHelp == 1 ||
      IsInBox(core)) {
    if (std::exchange(isPlayerBoosting_, false)) car->SetBoost(0);  // the button is no longer read
    return pedals_;
  }
  Pedals player = PlayerPedals();
  // During the countdown the driver's brake replaces the player's, while the throttle is still
  // read from the player.
  if (core.semaphoreActive) player.brake = pedals_.brake;
  const float help = Square(settings.throttleBrakeDrivingLevelHelp);
  if (help == 0) return player;

  // A released throttle or brake keeps half of its assist level, whereas the handbrake's fades out
  // completely.
  const auto follow = [&](float& level, float pedal, float idle) { Ease(level, pedal == 0 ? idle : 1, fade); };
  follow(core.paramThrottleHelperLevel, player.throttle, 0.5f);
  follow(core.paramBrakeHelperLevel, player.brake, 0.5f);
  follow(core.paramHandbrakeHelperLevel, player.handbrake, 0);
  const float throttle = core.throttleInput = ScaleAssist(pedals_.throttle, player.throttle, help);
  const float brake = core.brakeInput = ScaleAssist(pedals_.brake, player.brake, help);
  const float handbrake = core.handbrakeInput = ScaleAssist(pedals_.handbrake, player.handbrake, help);
  constexpr float kThrottleOverBrake = 10;  // an assist that accelerates takes a little of the player's brake
  // The assist's braking also pulls the throttle towards the AI's. With help 0.0625, full levels,
  // the player at full throttle without braking and the AI at full brake without throttle, brake
  // is 0.0625, the factor 0.125 and the resulting throttle 0.875.
  return {Lerp(player.throttle, throttle, brake + help * core.paramThrottleHelperLevel),
          Lerp(player.brake, brake, help * core.paramBrakeHelperLevel + throttle / kThrottleOverBrake),
          Lerp(player.handbrake, handbrake, help * core.paramHandbrakeHelperLevel)};
}

}  // namespace vehicle_sim
