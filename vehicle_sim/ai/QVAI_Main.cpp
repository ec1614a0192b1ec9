/*
 * Drives the car along its waypoint path and looks after it on the way. The physics step first
 * settles freezing, switching between AI and player, and the start countdown, then runs the chain
 * from target speed through steering and pedals to the sensors. The frame step aligns the sensors
 * and handles reversing and stuck detection. Almost all results pass through qvaiCore, so the
 * order of the calls matters. Wake links the car and the sensors before Start caches the body and
 * wheels and prepares the race state.
 */
#include "vehicle_sim/ai/QVAI_Main.hpp"

#include "vehicle_sim/ai/Racecraft.hpp"
#include "vehicle_sim/common/RaceGame.hpp"
#include "vehicle_sim/controller/KitAssets.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {

// ---- initialisation ----

void QVAI_Main::Wake() {
  // The layers have to be loaded before LinkRayCastPivots, which dereferences them.
  layers_ = LoadLayers();
  interface_ = &GetObject().GetOrAdd<QVAI_ControllerInterface>();
  interface_->Link(*this);
  LinkRayCastPivots();
  qvaiCore.enableDefaultController = !Settings().activeAIControl;
}

/// Copies the layer numbers of QVS_LayerManager into the AI's own layer asset.
std::shared_ptr<const QVAICore_LayerManager> QVAI_Main::LoadLayers() const {
  auto& resources = GetWorld().Get<Resources>();
  auto layers = resources.Load<QVAICore_LayerManager>(QVAICore_LayerManager::kPath);
  if (!layers) layers = std::make_shared<QVAICore_LayerManager>();
  // Fields are matched by name, so each field of the AI's asset needs a namesake in
  // QVS_LayerManager. Without the kit's asset the AI's own numbers stay.
  if (const auto kit = resources.Load<QVS_LayerManager>(QVS_LayerManager::kPath))
    for (const Field& field : FieldsOf<QVAICore_LayerManager>())
      field.type->copy(field.In(layers.get()), FieldsOf<QVS_LayerManager>().Find(field.name)->In(kit.get()));
  return layers;
}

void QVAI_Main::LinkRayCastPivots() {
  std::vector<QVAICore_VehicleRay>& rays = qvaiCore.qvaiVS.vehicleRay;
  // A preset may hold a different number of entries. Resizing keeps the stored ones that fit, so
  // that vehicleRay can be indexed by RayIndex everywhere.
  rays.resize(kRayPairCount);
  for (size_t i = 0; i < kRayPairCount; ++i) rays[i].Link(static_cast<RayIndex>(i), GetObject(), *layers_);
}

void QVAI_Main::Start() {
  body_ = GetObject().Find<Body>(Search::Parents);
  racecraft_ = GetObject().Get<Racecraft>();
  if (Car()) wheels_ = Car()->Wheels();
  if (HasTrack() && body_) Init();
}

void QVAI_Main::Init() {
  QVAICore& core = qvaiCore;
  const double now = Now();
  // Assigning through the base reference clears only the LapState part of the core. It has to
  // precede the starting values set below.
  static_cast<LapState&>(core) = {};
  core.startTimer = core.startLapTime = now;
  constexpr float kEarliestFullGas = 0.75f;  // fraction of the wait at the lights
  constexpr float kLatestFullGas = 0.95f;
  // With the default waitTime of 6 s, full throttle begins at a random moment between 4.5 and 5.7
  // s.
  core.maxGas_AtTime = GetWorld().raceRandom.Range(kEarliestFullGas, kLatestFullGas) * Settings().waitTime;
  core.pitstopLastSkippedTime = now - 20;  // allows a pit stop at once
  core.wrongWayStartTime = -1;
  core.semaphoreActive = true;
  core.waypointResetNumber.assign(qvaiWaypointManager->qvaiWaypointInstances.size(), 0);
  activeAIControlBefore_ = Settings().activeAIControl;
  ChangeWaypointInstance(core.instanceIndex);
  // Cleared after the call, so that selecting the first path isn't taken for a change of path.
  core.instanceIndexChanged = false;
  core.totalWPPassed = core.lineCrossings = 0;
  // Makes the first crossing of the start line count.
  core.old_totalWP_Passed = -static_cast<int>(RaceTrack().qvaiWaypointSpeed.size());
}

RaceGame* QVAI_Main::Game() const {
  return GetWorld().FindService<RaceGame>();
}

// ---- physics step ----

void QVAI_Main::Physics() {
  if (!HasTrack() || !body_) return;
  QVAICore& core = qvaiCore;
  core.fixed_time_dt = StepFactor(GetWorld().Delta());
  core.position = GetObject().Position();
  core.velocity = body_->velocity;
  // Counts down even while the AI is off. With 0.05 s left and steps of 0.02 s, two steps subtract
  // and the third, with 0.01 s left, releases the car.
  if (frozenTimeLeft_ > 0 && frozenTimeLeft_ <= GetWorld().Delta())
    SetFrozen(false);
  else if (frozenTimeLeft_ > 0)
    frozenTimeLeft_ -= GetWorld().Delta();
  const bool isOn = Settings().activeAIControl;
  // Runs once on each switch, in either direction.
  if (std::exchange(activeAIControlBefore_, isOn) != isOn) ResetWaypontIndex();
  core.enableDefaultController = !isOn;
  // With the AI off nothing would run the countdown, so the hold is dropped here.
  if (!isOn) core.semaphoreActive = false;
  Semaphore();
  if (!isOn) return;

  // Neutral counts as forward.
  core.direction = core.currentGear < 0 ? -1 : 1;
  if (racecraft_) racecraft_->Plan();
  TargetSpeedAndDirection();
  NavigationInputSteer();
  Inputs();
  ThrottleBrakeInputs();
  ZeroGrounded();
  CombinedInputs();
  // The sensors are cast last, so the inputs computed above work with the hits of the previous
  // step.
  Raycasts();
  HitVehicleParam();
}

/// Holds the car and revs the engine until Release.
void QVAI_Main::Semaphore() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  if (!core.semaphoreActive) return;
  const double now = Now();
  // Moved along on every held step, so that the lap time doesn't include the wait.
  core.startLapTime = now;
  if (const QVAI_VehicleWaypointStatus* status = StatusOn(0); status && !status->waitingForSemaphore) return Release();
  core.currentGear = 0;
  core.aiHandbrakeInput = 0;
  core.startBrakeInput = 1;
  // Negative before the start: 2 s into a wait of 6 s it is -4.
  core.semaphoreDiffTime = static_cast<float>(now - core.startTimer) - settings.waitTime;
  if (now - core.startTimer > core.maxGas_AtTime) {
    constexpr float kBrakeRelease = -0.1f;  // s from the start
    core.startThrottleInput = 1;
    if (core.semaphoreDiffTime > kBrakeRelease) core.startBrakeInput = 0;
  } else if (now > core.gasTime + core.rndTime) {
    core.rndTime = GetWorld().raceRandom.Range(settings.minRndGasTime, settings.maxRndGasTime);
    core.gasTime = now;
    // This is the elapsed fraction of the wait: after 3 of 6 s, -3 / 6 + 1 = 0.5. The throttle
    // peaks thus rise from targetMaxGas towards 1, and between them the throttle decays to
    // targetMinGas. A waitTime of 0 would divide by zero, hence the check.
    const float passed = settings.waitTime > 0 ? core.semaphoreDiffTime / settings.waitTime + 1 : 1;
    core.startThrottleInput = Lerp(settings.targetMaxGas, 1.0f, passed);
  } else {
    Damp(core.startThrottleInput, settings.targetMinGas, settings.smoothReleaseGas, core.fixed_time_dt);
  }
}

void QVAI_Main::Release() {
  // Both Semaphore and race control can release the car. Only the first call acts, so a second one
  // can't restart the lap time.
  if (!std::exchange(qvaiCore.semaphoreActive, false)) return;
  qvaiCore.startLapTime = Now();
  qvaiCore.semaphoreDiffTime = 0;
  qvaiCore.startThrottleInput = 1;
  qvaiCore.startBrakeInput = 0;
}

// ---- frame step ----

void QVAI_Main::Frame() {
  if (!HasTrack() || !body_) return;
  MoveRearRays();
  RandomzeSpeedBehavoir();
  if (qvaiCore.rayCastPivot) {
    // A two-wheeler leans in corners, so its sensors use the world's up direction instead of the
    // body's.
    const bool hasTwoWheels = Car() && Car()->State().minNumWheels == 2;
    qvaiCore.rayCastPivot->SetRotation(Quat::Look(GetGroundDirection(), hasTwoWheels ? Vec3::kUp : GetObject().Up()));
  }
  VehicleDirection();
  if (Settings().activeAIControl) VehicleStatus();
}

/// The forward direction from the rear to the front tyre contact patches, which ignores the body's pitch.
Vec3 QVAI_Main::GetGroundDirection() const {
  const Object& car = GetObject();
  const Vec3 up = car.Up();
  Vec3 sums[2];
  float counts[2] = {};
  for (const WheelModel& wheel : wheels_) {
    if (!wheel.model) continue;
    const Vec3& position = wheel.model->Position();
    // Index 0 collects the rear wheels, 1 the front ones.
    const int end = car.ToLocal(position).z > 0;
    // Subtracting the radius matters when the tyres differ: on flat ground, centres at 0.4 m and
    // 0.3 m would suggest a slope, while the contact patches are level.
    sums[end] += position - up * wheel.radius;
    ++counts[end];
  }
  // Without a wheel at both ends there is no line to measure, and the averages would divide by
  // zero.
  if (counts[0] == 0 || counts[1] == 0) return car.Forward();
  const Vec3 direction = (sums[1] / counts[1] - sums[0] / counts[0]).Normalized();
  return direction.SquaredLength() < kSameVector ? car.Forward() : direction;
}

/// Reparents the rear sensors to the trailer while one is attached.
void QVAI_Main::MoveRearRays() {
  auto& pivots = qvaiCore.qvaiVS.vehicleRay[static_cast<size_t>(RayIndex::SideRear)].pivots;
  if (!Car() || !pivots[0] || !pivots[1]) return;
  const TrailerInfo trailer = Car()->Trailer();
  // rearRaysMoved_ limits this to once per trailer. A second pass would overwrite the saved
  // positions with ones relative to the trailer, and detaching could no longer restore them.
  if (trailer.trailer && !trailer.isDetaching && !rearRaysMoved_) {
    rearRayParent_ = pivots[0]->Parent();
    for (int side : {0, 1}) {
      Object& pivot = *pivots[side];
      const Vec3 position = rearRayPositions_[side] = pivot.LocalPosition();
      pivot.SetParent(trailer.trailer, Keep::Local);
      // Puts the sensors at the trailer's rear face, one on each side, as high above its underside
      // as they were above the car's origin. For a size of 2.5 × 3 × 8 m and a height of 0.5 m,
      // the offsets from the centre are ±1.25, -1 and -4.
      pivot.SetLocalPosition(trailer.centre + Vec3{side ? trailer.size.x / 2 : -trailer.size.x / 2,
                                                   position.y - trailer.size.y / 2, -trailer.size.z / 2});
    }
    rearRaysMoved_ = true;
  } else if (rearRaysMoved_ && (!trailer.trailer || trailer.isDetaching)) {
    for (int side : {0, 1}) {
      pivots[side]->SetParent(rearRayParent_.Get(), Keep::Local);
      pivots[side]->SetLocalPosition(rearRayPositions_[side]);
    }
    rearRaysMoved_ = false;
  }
}

/// Reverses until there is room, then drives on. Each attempt steers more randomly, until third gear is reached again.
void QVAI_Main::VehicleDirection() {
  QVAICore& core = qvaiCore;
  const QVAICore_VehicleSettings& settings = Settings();
  constexpr float kMaxReverseSpeed = 20;  // km/h
  constexpr double kReverseTime = 3;      // s
  if (core.semaphoreActive) return;
  if (!settings.maximumPilotThrottleAI && !core.isAutoThrottle && settings.throttleBrakeDrivingLevelHelp == 0) return;
  if (core.returnToForward) {
    // Waits until the gearbox has passed through neutral before another attempt can begin.
    core.returnToForward = core.currentGear != 0;
  } else if (core.direction > 0) {
    core.goToBackwards = false;
    // Refreshed while going forward, so the time limit below runs from the moment reversing began.
    core.lastForwardDirectionTime = Now();
    if (core.currentGear >= 3) {
      core.applyRandomSteer = false;
      core.randomReverseAmount = 0;
    }
  } else if (!core.goToBackwards) {
    core.goToBackwards = core.applyRandomSteer = true;
    // The first attempt has an amount of 0 and adds no random steering; the next draws from ±0.05,
    // then ±0.1. Above 1 the amount starts again at 0.
    core.newRandomReverseSteer = GetWorld().raceRandom.Range(-0.5f, 0.5f) * core.randomReverseAmount;
    core.randomReverseSteer = 0;
    core.randomReverseAmount += 0.1f;
    if (core.randomReverseAmount > 1) core.randomReverseAmount = 0;
  } else if (core.rigidSpeed_kph > kMaxReverseSpeed ||
             Now() > core.lastForwardDirectionTime + core.randomReverseAmount * 0.5f + kReverseTime) {
    core.returnToForward = true;
    core.goToBackwards = false;
  }
}

/// Stuck detection: resets the car when it has been stuck for resetTime.
void QVAI_Main::VehicleStatus() {
  QVAICore& core = qvaiCore;
  if (IsInPitStop()) return;
  const CarState state = Car() ? Car()->State() : CarState{.numWheelGrounded = core.numWheelGrounded};
  const bool isOffItsWheels = state.IsOffItsWheels();
  // Recorded only while the car is on its wheels, so a car that has left them keeps the last value
  // from before.
  if (!isOffItsWheels) core.resetShift = core.spawnQuote;
  if (!Settings().autoResetVehicle) return;
  constexpr float kStuckSpeed = 15;  // km/h
  constexpr float kSpinningRpm = 500;
  const bool isSlow = core.rigidSpeed_kph < kStuckSpeed;
  const bool spins = std::abs(state.averageWheelRPM) >= kSpinningRpm;
  // A car standing still on its wheels isn't stuck, as its wheels don't spin. A fast jump with the
  // wheels still turning at 500 rpm or more doesn't count either.
  const bool isStuck = (isOffItsWheels && (isSlow || !spins)) || (isSlow && spins) || state.driverLost;
  // A single frame without trouble restarts the count, so resetTime has to pass without a break.
  core.resetCrashTime = isStuck ? core.resetCrashTime + GetWorld().Delta() : 0;
  if (core.resetCrashTime > Settings().resetTime) ResetQVAI(false);
}

}  // namespace vehicle_sim
