// Pit stops: deciding on one, entering the pit lane, and the service. PitStopStateMachine sequences them.
#include "vehicle_sim/ai/PitStopStateMachine.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/QVAI_Resources.hpp"
#include "vehicle_sim/ai/TrackObjects.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {

namespace {

constexpr double kSkipPause = 12;  // s after a missed pit entry before the next attempt

// Compares squares to avoid a root. A path 8 m wide gives 16 + 6.25 = 22.25, so points up to about
// 4.7 m away count as inside. The index must be valid in both the waypoints and raceWidths.
bool IsWithin(const QVAI_WaypointInstance& path, int preset, size_t index, const Vec3& position) {
  constexpr float kCar = 2.5f;  // m; allows for the car's height above the road
  const Vec3& point = path.qvaiWaypointNavigator[index].valuesList[static_cast<size_t>(preset)].originalPostion;
  return (point - position).SquaredLength() < Square(path.raceWidths[index] / 2) + Square(kCar);
}

}  // namespace

// Null when the path has no record for this car, so callers have to check. The instance itself
// must exist.
QVAI_VehicleWaypointStatus* QVAI_Main::StatusOn(int instance) const {
  auto& entries = qvaiWaypointManager->qvaiWaypointInstances[static_cast<size_t>(instance)].vehicleWaypointStatus;
  const auto index = static_cast<size_t>(qvaiCore.thisVehicleIndex);
  return index < entries.size() ? &entries[index] : nullptr;
}

// ---- deciding on a stop ----

void QVAI_Main::CheckPitstopNeed() {
  // Reservations are left alone while the car is off the race track, so a stop in progress is not
  // changed from here.
  if (!Car() || !Settings().activePitstopSystem || !Path().isRaceTrack) return;
  const CarWear wear = Car()->Wear();
  constexpr float kWornIntegrity = 0.5f;
  const bool isWorn = wear.tireIntegrity < kWornIntegrity;
  const bool isNeeded = isWorn || wear.wrongTyres || wear.lowFuel;
  bool isReserved = false;
  // Path 0 is the race track; the pit lanes start at 1.
  for (int i = 1; i < PathCount(); ++i) {
    QVAI_VehicleWaypointStatus* status = StatusOn(i);
    if (!status) continue;
    if (!isNeeded) {
      // Without disablePiststopIfNotNeeded a reservation stays, even though the car no longer
      // needs the stop.
      status->reservePitstopInstance &= !status->disablePiststopIfNotNeeded;
    } else if (!std::exchange(status->reservePitstopInstance, true)) {
      // The exchange above returns the old value, so the message is built only when a lane goes
      // from unreserved to reserved and not on each check.
      std::string message;
      if (wear.lowFuel) message += "Pitstop required for refueling.\n";
      if (isWorn) message += "Pitstop required for tires wear.\n";
      if (wear.wrongTyres) message += "Pitstop required for tires unsuitable for weather conditions\n";
      if (qvaiCore.isPlayer) Run(ShowMessageEnumerator(message));
    }
    isReserved |= status->reservePitstopInstance;
  }
  ShowPistopWarningPanel(isReserved);
}

bool QVAI_Main::IsControlledOnlyByAI(bool checkInstance) {
  const QVAICore_VehicleSettings& settings = Settings();
  const bool steers = settings.maximumPilotSteeringAI || settings.steeringDrivingLevelHelp == 1;
  const bool pedals =
      settings.maximumPilotThrottleAI || qvaiCore.isAutoThrottle || settings.throttleBrakeDrivingLevelHelp == 1;
  if (steers && pedals) return true;
  // A player's car also counts as AI driven here once it is entering the lane that was reserved
  // for it.
  return checkInstance && qvaiCore.reservedPitstopInstanceIndex == qvaiCore.enterPitstopInstanceIndex;
}

float QVAI_Main::DistanceFromPitstopEntrance(int instance) const {
  // Counted in waypoints along the race path, not in a straight line: from index 80 to an entry at
  // 100 it is 20 spacings. The count does not wrap round the lap, and a car past the entry gets a
  // positive distance too.
  const int steps = std::abs(Path(instance).pitstopInstanceCloserIndexAtEntrance - GetWaypointIndex());
  return static_cast<float>(steps) * QVAI_WaypointInstance::kSpacing;
}

bool QVAI_Main::CheckDistanceFromCloserPitstopIndex(int instance) {
  QVAICore& core = qvaiCore;
  // Being past the entry has to be tested by index, since the distance has no sign.
  if (GetWaypointIndex() >= Path(instance).pitstopInstanceCloserIndexAtEntrance ||
      DistanceFromPitstopEntrance(instance) >= Settings().distanceForSpeedReduction)
    return false;
  // After a skip at 100 s the lane can be claimed again only once the clock is past 112 s. Until
  // then the result is still true, as the car is in range, but the state stays as it is.
  if (Now() > core.pitstopLastSkippedTime + kSkipPause) {
    core.waypointStatus = WaypointStatus::reduceSpeedBeforePitstop;
    core.enterPitstopInstanceIndex = instance;
    // Claims the box well before the car arrives, so that neighbours see it taken in time.
    SetBusy(instance, true);
  }
  return true;
}

void QVAI_Main::LookForPitstop() {
  QVAICore& core = qvaiCore;
  if (!Settings().activePitstopSystem) return;
  const bool isAutopilot = IsControlledOnlyByAI();
  for (int i = 1; i < PathCount(); ++i) {
    const QVAI_VehicleWaypointStatus* status = StatusOn(i);
    const bool isReserved = status && status->reservePitstopInstance;
    // An autopilot passes over lanes it has not reserved; a player may drive into any lane that
    // comes within range.
    if (isAutopilot && (!isReserved || (Settings().skipPitstopIfAdjacentBusy && HasBusyNeighbour(i)))) continue;
    if (!CheckDistanceFromCloserPitstopIndex(i)) continue;
    // No lane has index -1, so an unreserved entry leaves the steering to the player in
    // IsControlledOnlyByAI.
    core.reservedPitstopInstanceIndex = isReserved ? i : -1;
    return;
  }
}

bool QVAI_Main::HasBusyNeighbour(int instance) const {
  const auto& entries = Path(instance).vehicleWaypointStatus;
  // Neighbours go by vehicle index: car 3 looks at 2 and 4, although only car 2 shares its garage.
  // Index -1 is rejected before the cast to size_t would make it huge.
  const int own = qvaiCore.thisVehicleIndex;
  for (int other : {own - 1, own + 1})
    if (other >= 0 && static_cast<size_t>(other) < entries.size() && entries[static_cast<size_t>(other)].isPitstopBusy)
      return true;
  return false;
}

void QVAI_Main::SetBusy(int instance, bool busy) {
  if (QVAI_VehicleWaypointStatus* status = StatusOn(instance)) status->isPitstopBusy = busy;
}

// ---- entering and leaving ----

void QVAI_Main::NavigationInputSteer() {
  QVAICore& core = qvaiCore;
  if (Path().qvaiWaypointNavigator.empty()) {
    core.aiSteeringInput = core.navigatorSteeringInput = 0;
    return;
  }
  PitStopStateMachine pitStop(*this);
  pitStop.Advance();
  if (const std::optional<Vec3> target = pitStop.SteeringTarget()) SteerAt(*target);
  // Cleared after the state machine has run, so states still advance while the semaphore is
  // active.
  if (core.semaphoreActive) core.navigatorSteeringInput = 0;
}

Vec3 QVAI_Main::PitEntrance() const {
  const auto& points = Path(qvaiCore.enterPitstopInstanceIndex).qvaiWaypointNavigator;
  // Takes the second waypoint, or the first if there is no other. The lane must not be empty, or
  // size() - 1 wraps round.
  return points[std::min<size_t>(1, points.size() - 1)].valuesList[static_cast<size_t>(PitPreset())].originalPostion;
}

void QVAI_Main::MarkPathChange() {
  // Repeated calls keep the time of the first one for as long as the flag stays set.
  if (std::exchange(qvaiCore.instanceIndexChanged, true)) return;
  qvaiCore.instanceIndexChangedTime = Now();
}

int QVAI_Main::PitPreset() const {
  const QVAI_WaypointInstance& pit = Path(qvaiCore.enterPitstopInstanceIndex);
  // A car on preset 2 uses preset 0 in a lane that has just one.
  return std::min(qvaiCore.used_navigatorPresetIndexPath,
                  static_cast<int>(pit.qvaiWaypointNavigator.front().valuesList.size()) - 1);
}

bool QVAI_Main::IsInsidePitstop() const {
  const QVAI_WaypointInstance& pit = Path(qvaiCore.enterPitstopInstanceIndex);
  // IsWithin reads both lists, so the shorter one sets the end of the scan.
  const size_t count = std::min(pit.qvaiWaypointNavigator.size(), pit.raceWidths.size());
  for (size_t i = 0; i < count; ++i)
    if (IsWithin(pit, PitPreset(), i, GetObject().Position())) return true;
  return false;
}

bool QVAI_Main::IsInsideRaceTrack() const {
  const QVAI_WaypointInstance& track = RaceTrack();
  const size_t count = std::min(track.qvaiWaypointNavigator.size(), track.raceWidths.size());
  for (size_t i = 0; i < count; ++i)
    if (IsWithin(track, 0, i, GetObject().Position())) return true;
  return false;
}

void QVAI_Main::ReturnToRaceTrack() {
  QVAICore& core = qvaiCore;
  if (core.goPitstopSignal) GetWorld().Destroy(*core.goPitstopSignal);
  SetBusy(core.enterPitstopInstanceIndex, false);
  ChangeWaypointInstance(0);
  core.waypointStatus = WaypointStatus::raceTrack;
  // Starts the kSkipPause wait. Without it, a car still short of the entry would claim the same
  // lane again at once.
  core.pitstopLastSkippedTime = Now();
}

// ---- the service ----

void QVAI_Main::AddPitStopSignal() {
  QVAICore& core = qvaiCore;
  const auto& garages = Path(core.enterPitstopInstanceIndex).goGargesPitstopPositions;
  // Two cars share a garage: cars 4 and 5 both get garage 2, and Of picks the slot within it.
  const auto garage = static_cast<size_t>(core.thisVehicleIndex) / 2;
  const auto* slots =
      garage < garages.size() && garages[garage] ? garages[garage]->Get<QVAI_GaragePitstopPositions>() : nullptr;
  Object* box = slots ? slots->Of(core.thisVehicleIndex) : nullptr;
  if (!box) return ReturnToRaceTrack();   // this pit lane has no box for the car
  constexpr float kApproachDistance = 8;  // m
  // The first stop point lies straight behind the box, so the car is lined up before it drives in.
  // A box at x = 0 that faces west, towards -x, puts the point at x = 8.
  core.vectorPitstopPos1 = box->Position() - box->Forward() * kApproachDistance;
  core.vectorPitstopPos2 = box->Position();
  const auto resources = GetWorld().Get<Resources>().Load<QVAI_Resources>(QVAI_Resources::kPath);
  core.goPitstopSignal = resources ? InstantiateTemplate(GetWorld(), resources->QVAI_PitstopSignal, box) : nullptr;
  // Both stop points are already set, so the stop goes ahead without a signal.
  if (!core.goPitstopSignal) return;
  Object& signal = *core.goPitstopSignal;
  signal.name = "Pitstop Signal " + std::to_string(core.thisVehicleIndex + 1);
  signal.layer = layers_->layerMarker;
  constexpr Vec3 kAheadOnTheGround{0, -1.5f, 3.5f};
  signal.SetLocalPosition(kAheadOnTheGround);
  signal.SetLocalRotation({});
  signal.SetLocalScale(Vec3::kOne * 1.5f);
  if (auto* lamps = signal.Get<QVAI_PitStopSignal>(); lamps && !IsControlledOnlyByAI()) lamps->StartPlaceholderBlink();
}

void QVAI_Main::ArriveInPitstop() {
  QVAICore& core = qvaiCore;
  if (core.goPitstopSignal)
    if (auto* lamps = core.goPitstopSignal->Get<QVAI_PitStopSignal>()) {
      lamps->StartSignalBlink();
      lamps->StopPlaceholderBlink();
    }
  core.waypointStatus = WaypointStatus::isInPitStop;
  core.fuelOK = core.tireSelectionActive = core.tireSelected = false;
  core.pitstopStartTime = Now();
  core.pitstopEndTime = Now() + GetWorld().raceRandom.Range(Settings().aiPitstopMinTime, Settings().aiPitstopMaxTime);
  // Drops the reservation on every pit lane, since this one stop serves them all; CheckPitstopNeed
  // reserves again if the need remains.
  for (int i = 1; i < PathCount(); ++i)
    if (QVAI_VehicleWaypointStatus* status = StatusOn(i)) status->reservePitstopInstance = false;
  ShowPistopWarningPanel(false);
}

/// Refuels, changes tyres and waits. The AI picks tyres for the weather; a player's choice from the menu ends the stop.
void QVAI_Main::ServiceInPitstop() {
  QVAICore& core = qvaiCore;
  SteeringDamperNavigator(0);
  if (!Car()) return;
  // Once set, fuelOK holds for the rest of the stop, while Refuel still runs in each step.
  core.fuelOK |= Car()->Refuel(core.fixed_time_dt * Settings().fuelFillingSpeed);
  const bool choosesTyres = Car()->Wear().canChooseTyres;
  const bool isAutopilot = IsControlledOnlyByAI();
  if (choosesTyres && !core.tireSelectionActive && !core.tireSelected) {
    core.tireSelectionActive = true;
    if (core.isPlayer) Car()->ToggleTireSelector(true);
  }
  // The AI waits for both the fuel and the drawn end time, whichever comes later.
  if (isAutopilot && (!core.fuelOK || Now() <= core.pitstopEndTime)) {
    core.startThrottleInput = 0.1f;
    return;
  }
  // A player who can choose tyres never gets past this line. One who cannot leaves as soon as the
  // fuel is in, with no minimum time.
  if (!isAutopilot && (choosesTyres || !core.fuelOK)) return;
  if (core.tireSelectionActive) {
    Car()->FitTyresForWeather();
    core.tireSelectionActive = false;
    core.tireSelected = true;
    if (core.isPlayer) Car()->ToggleTireSelector(false);
  }
  Run(FinalizePitstopEnumerator());
}

Task QVAI_Main::FinalizePitstopEnumerator() {
  if (qvaiCore.goPitstopSignal) GetWorld().Destroy(*qvaiCore.goPitstopSignal);
  // Set before the wait, so that Advance stops calling ServiceInPitstop, which would start this
  // task again.
  qvaiCore.waypointStatus = WaypointStatus::pitStopFinished;
  co_await Seconds(0.5f);
  qvaiCore.waypointStatus = WaypointStatus::pitStopExit;
  SetBusy(qvaiCore.instanceIndex, false);
  qvaiCore.startThrottleInput = 0.25f;
}

}  // namespace vehicle_sim
