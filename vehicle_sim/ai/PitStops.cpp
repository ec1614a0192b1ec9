// The way into the pit lane, the stop there, and the way out again.
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"
#include "vehicle_sim/race/QVAI_Resources.hpp"
#include "vehicle_sim/race/TrackObjects.hpp"

namespace vehicle_sim {

namespace {

constexpr double kSkipPause = 12;  // s after a missed entrance in which there are none
constexpr float kNearBox = 20, kBeforeBox = 2, kInBox = 1, kOutOfGarage = 10;  // m within which a place is reached
constexpr float kInGarage_kph = 15;

bool IsWithin(const QVAI_WaypointInstance& path, int preset, size_t index, const Vec3& place) {
  constexpr float kCar = 2.5f;  // m above the road and a little more
  const Vec3& point = path.qvaiWaypointNavigator[index].valuesList[static_cast<size_t>(preset)].originalPostion;
  return (point - place).SquaredLength() < Square(path.raceWidths[index] / 2) + Square(kCar);
}

}  // namespace

QVAI_VehicleWaypointStatus* QVAI_Main::StatusOn(int instance) const {
  auto& entries = qvaiWaypointManager->qvaiWaypointInstances[static_cast<size_t>(instance)].vehicleWaypointStatus;
  const auto index = static_cast<size_t>(qvaiCore.thisVehicleIndex);
  return index < entries.size() ? &entries[index] : nullptr;
}

// ---- whether to stop ----

void QVAI_Main::CheckPitstopNeed() {
  if (!Car() || !Settings().activePitstopSystem || !Path().isRaceTrack) return;
  const CarWear wear = Car()->Wear();
  const bool isWorn = wear.tireIntegrity < 0.5f, isNeeded = isWorn || wear.wrongTyres || wear.lowFuel;
  bool isReserved = false;
  for (int i = 1; i < PathCount(); ++i) {
    QVAI_VehicleWaypointStatus* status = StatusOn(i);
    if (!status) continue;
    if (!isNeeded) {
      status->reservePitstopInstance &= !status->disablePiststopIfNotNeeded;
    } else if (!std::exchange(status->reservePitstopInstance, true)) {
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
  return checkInstance && qvaiCore.reservedPitstopInstanceIndex == qvaiCore.enterPitstopInstanceIndex;
}

float QVAI_Main::DistanceFromPitstopEntrance(int instance) const {
  const int steps = std::abs(Path(instance).pitstopInstanceCloserIndexAtEntrance - GetWaypointIndex());
  return static_cast<float>(steps) * QVAI_WaypointInstance::kSpacing;
}

bool QVAI_Main::CheckDistanceFromCloserPitstopIndex(int instance) {
  QVAICore& core = qvaiCore;
  if (GetWaypointIndex() >= Path(instance).pitstopInstanceCloserIndexAtEntrance ||
      DistanceFromPitstopEntrance(instance) >= Settings().distanceForSpeedReduction)
    return false;
  if (Now() > core.pitstopLastSkippedTime + kSkipPause) {
    core.waypointStatus = WaypointStatus::reduceSpeedBeforePitstop;
    core.enterPitstopInstanceIndex = instance;
    SetBusy(instance, true);
  }
  return true;
}

void QVAI_Main::LookForPitstop() {
  QVAICore& core = qvaiCore;
  if (!Settings().activePitstopSystem) return;
  const bool isAlone = IsControlledOnlyByAI();
  for (int i = 1; i < PathCount(); ++i) {
    const QVAI_VehicleWaypointStatus* status = StatusOn(i);
    const bool isReserved = status && status->reservePitstopInstance;
    if (isAlone && (!isReserved || (Settings().skipPitstopIfAdjacentBusy && HasBusyNeighbour(i)))) continue;
    if (!CheckDistanceFromCloserPitstopIndex(i)) continue;
    core.reservedPitstopInstanceIndex = isReserved ? i : -1;
    return;
  }
}

bool QVAI_Main::HasBusyNeighbour(int instance) const {
  const auto& entries = Path(instance).vehicleWaypointStatus;
  const int own = qvaiCore.thisVehicleIndex;
  for (int other : {own - 1, own + 1})
    if (other >= 0 && static_cast<size_t>(other) < entries.size() && entries[static_cast<size_t>(other)].isPitstopBusy)
      return true;
  return false;
}

void QVAI_Main::SetBusy(int instance, bool busy) {
  if (QVAI_VehicleWaypointStatus* status = StatusOn(instance)) status->isPitstopBusy = busy;
}

// ---- the way there and back ----

/// What a driver does in one WaypointStatus. What is left out, it doesn't do.
struct QVAI_Main::StatusRule {
  Vec3 (*aim)(QVAI_Main&) = nullptr;
  float (*speed)(QVAI_Main&, float onPath) = nullptr;  ///< km/h
  void (*leave)(QVAI_Main&) = nullptr;                 ///< goes on to another status when it is time
};

const QVAI_Main::StatusRule& QVAI_Main::Rule() const {
  using Status = WaypointStatus;
  constexpr auto kOnPath = [](QVAI_Main& ai) { return ai.NextWP(); };
  static constexpr auto kLeft = [](const QVAI_Main& ai, const Vec3& to) {
    return Distance(ai.GetObject().Position(), to);
  };
  static constexpr auto kIsLimited = [](const QVAI_Main& ai) {
    return ai.Settings().isSpeedLimitInGarages &&
           ai.qvaiCore.waypointPitstopIndex + 10 < static_cast<int>(ai.Path().qvaiWaypointNavigator.size());
  };
  static constexpr auto kInLane = [](QVAI_Main& ai, float onPath) {
    return ai.Settings().isSpeedLimitInGarages ? ai.Settings().maximumSpeedLimitInGarages_kph : onPath;
  };
  static constexpr auto kInNeutral = [](QVAI_Main& ai, const Pedals& pedals) {
    ai.qvaiCore.startThrottleInput = pedals.throttle;
    ai.qvaiCore.startBrakeInput = pedals.brake;
    ai.qvaiCore.currentGear = 0;
  };

  // clang-format off
  static constexpr StatusRule kRules[] = {
      // raceTrack
      {kOnPath,
       [](QVAI_Main& ai, float speed) {
         const QVAICore_VehicleSettings& settings = ai.Settings();
         if (ai.qvaiCore.raceEnded && settings.limitSpeedWhenRaceIsOver)
           speed = std::min(settings.raceEndedMaximumSpeed_kph, speed);
         return settings.isSpeedLimit ? std::min(settings.maximumSpeedLimit_kph, speed) : speed;
       },
       [](QVAI_Main& ai) { ai.LookForPitstop(); }},

      // reduceSpeedBeforePitstop
      {kOnPath,
       [](QVAI_Main& ai, float speed) {
         if (!ai.Settings().isSpeedLimitInGarages || !ai.IsControlledOnlyByAI(true)) return speed;
         const float lane = ai.Settings().maximumSpeedLimitInGarages_kph;
         const float left = ai.DistanceFromPitstopEntrance(ai.qvaiCore.enterPitstopInstanceIndex);
         return Lerp(lane, (speed + 3 * lane) / 4, left / 2 / ai.Settings().distanceForSpeedReduction);
       },
       [](QVAI_Main& ai) {
         QVAICore& core = ai.qvaiCore;
         const float left = ai.DistanceFromPitstopEntrance(core.enterPitstopInstanceIndex);
         if (left >= ai.Settings().distanceForChangeWayopointInstance) return;
         core.pitstopEnterTime = ai.Now();
         if (ai.IsControlledOnlyByAI(true)) ai.MarkPathChange();
         core.waypointStatus = Status::goToFirstPitstopWaypoint;
       }},

      // goToFirstPitstopWaypoint
      {[](QVAI_Main& ai) { return ai.IsControlledOnlyByAI(true) ? ai.PitEntrance() : ai.NextWP(); },
       [](QVAI_Main& ai, float speed) {
         return kIsLimited(ai) && ai.IsControlledOnlyByAI(true) ? std::min(kInLane(ai, speed), speed) : speed;
       },
       [](QVAI_Main& ai) {
         QVAICore& core = ai.qvaiCore;
         if (ai.IsInsidePitstop()) {
           ai.ChangeWaypointInstance(core.enterPitstopInstanceIndex);
           core.waypointStatus = Status::goToPointBeforePitstop;
           return ai.AddPitStopSignal();
         }
         const int entrance = ai.Path(core.enterPitstopInstanceIndex).pitstopInstanceCloserIndexAtEntrance;
         if (ai.Now() > core.pitstopEnterTime + ai.Settings().skipAfterTime || core.closerwaypointIndex > entrance + 2)
           ai.ReturnToRaceTrack();
       }},

      // goToPointBeforePitstop
      {[](QVAI_Main& ai) {
         const Vec3& point = ai.qvaiCore.vectorPitstopPos1;
         return kLeft(ai, point) < kNearBox ? point : ai.NextWP();
       },
       [](QVAI_Main& ai, float speed) {
         if (!kIsLimited(ai)) return speed;
         const bool isFar = kLeft(ai, ai.qvaiCore.vectorPitstopPos1) > ai.Settings().slowDownDistance;
         return isFar ? std::min(kInLane(ai, speed), 2 * speed) : ai.Settings().speedBeforeStopPoint_kph;
       },
       [](QVAI_Main& ai) {
         const float left = kLeft(ai, ai.qvaiCore.vectorPitstopPos1);
         if (left < kBeforeBox) ai.qvaiCore.waypointStatus = Status::goToPitstop;
         if (left >= kNearBox && !ai.IsInsidePitstop() && ai.IsInsideRaceTrack()) ai.ReturnToRaceTrack();
       }},

      // goToPitstop
      {[](QVAI_Main& ai) { return ai.qvaiCore.vectorPitstopPos2; },
       [](QVAI_Main& ai, float speed) { return std::min(ai.Settings().maximumSpeedLimitInGarages_kph, 2 * speed) / 4; },
       [](QVAI_Main& ai) {
         if (kLeft(ai, ai.qvaiCore.vectorPitstopPos2 + ai.GetObject().Up() / 2) < kInBox) ai.ArriveInPitstop();
       }},

      // isInPitStop
      {nullptr,
       [](QVAI_Main& ai, float) { return kInNeutral(ai, {.brake = 1}), 0.0f; },
       [](QVAI_Main& ai) { ai.StandInPitstop(); }},

      // startInsideGarage
      {[](QVAI_Main& ai) { return ai.qvaiCore.outsideGarageDestination; },
       [](QVAI_Main&, float) { return kInGarage_kph; },
       [](QVAI_Main& ai) {
         if (kLeft(ai, ai.qvaiCore.outsideGarageDestination) > kOutOfGarage) return;
         ai.SetBusy(ai.qvaiCore.instanceIndex, false);
         ai.qvaiCore.waypointStatus = Status::pitStopExit;
       }},

      // pitStopFinished: FinalizePitstopEnumerator ends it
      {nullptr, [](QVAI_Main& ai, float speed) { return kInNeutral(ai, {.throttle = 0.2f}), kInLane(ai, speed); }},

      // pitStopExit
      {kOnPath,
       kInLane,
       [](QVAI_Main& ai) {
         QVAICore& core = ai.qvaiCore;
         if (!core.isRaceTrack) {
           const int last = static_cast<int>(ai.Path().qvaiWaypointNavigator.size()) - 1;
           if (core.waypointPitstopIndex + core.passRadiusWaypointTotalExtra < last) return;
           ai.SetBusy(core.instanceIndex, false);
           ai.ChangeWaypointInstance(0);
           ai.MarkPathChange();
         }
         core.waypointStatus = Status::raceTrack;
       }},
  };
  // clang-format on
  static_assert(std::size(kRules) == NamesOf(Status{}).size());
  return kRules[static_cast<size_t>(qvaiCore.waypointStatus)];
}

void QVAI_Main::NavigationInputSteer() {
  QVAICore& core = qvaiCore;
  if (Path().qvaiWaypointNavigator.empty()) {
    core.aiSteeringInput = core.navigatorSteeringInput = 0;
    return;
  }
  if (const auto leave = Rule().leave) leave(*this);
  if (const auto aim = Rule().aim) SteerAt(aim(*this));
  if (core.semaphoreActive) core.navigatorSteeringInput = 0;
}

float QVAI_Main::StatusTargetSpeed() {
  return Rule().speed(*this, qvaiCore.targetSpeed);
}

Vec3 QVAI_Main::PitEntrance() const {
  const auto& points = Path(qvaiCore.enterPitstopInstanceIndex).qvaiWaypointNavigator;
  return points[std::min<size_t>(1, points.size() - 1)].valuesList[static_cast<size_t>(PitPreset())].originalPostion;
}

void QVAI_Main::MarkPathChange() {
  if (std::exchange(qvaiCore.instanceIndexChanged, true)) return;
  qvaiCore.instanceIndexChangedTime = Now();
}

int QVAI_Main::PitPreset() const {
  const QVAI_WaypointInstance& pit = Path(qvaiCore.enterPitstopInstanceIndex);
  return std::min(qvaiCore.used_navigatorPresetIndexPath,
                  static_cast<int>(pit.qvaiWaypointNavigator.front().valuesList.size()) - 1);
}

bool QVAI_Main::IsInsidePitstop() const {
  const QVAI_WaypointInstance& pit = Path(qvaiCore.enterPitstopInstanceIndex);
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
  core.pitstopLastSkippedTime = Now();
}

// ---- the stop ----

void QVAI_Main::AddPitStopSignal() {
  QVAICore& core = qvaiCore;
  const auto& garages = Path(core.enterPitstopInstanceIndex).goGargesPitstopPositions;
  const auto garage = static_cast<size_t>(core.thisVehicleIndex) / 2;
  const auto* places =
      garage < garages.size() && garages[garage] ? garages[garage]->Get<QVAI_GaragePitstopPositions>() : nullptr;
  Object* box = places ? places->Of(core.thisVehicleIndex) : nullptr;
  if (!box) return ReturnToRaceTrack();  // a pit lane that has no place for it
  core.vectorPitstopPos1 = box->Position() - box->Forward() * 8;
  core.vectorPitstopPos2 = box->Position();
  const auto resources = GetWorld().Get<Resources>().Load<QVAI_Resources>(QVAI_Resources::kPath);
  core.goPitstopSignal = resources ? InstantiateTemplate(GetWorld(), resources->QVAI_PitstopSignal, box) : nullptr;
  if (!core.goPitstopSignal) return;
  Object& signal = *core.goPitstopSignal;
  signal.name = "Pitstop Signal " + std::to_string(core.thisVehicleIndex + 1);
  signal.layer = layers_->layerMarker;
  signal.SetLocalPosition({0, -1.5f, 3.5f});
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
  for (int i = 1; i < PathCount(); ++i)
    if (QVAI_VehicleWaypointStatus* status = StatusOn(i)) status->reservePitstopInstance = false;
  ShowPistopWarningPanel(false);
}

/// Fuel, tyres and a while. Who drives alone chooses tyres for the weather; a player is asked, and that ends the stop.
void QVAI_Main::StandInPitstop() {
  QVAICore& core = qvaiCore;
  SteeringDamperNavigator(0);
  if (!Car()) return;
  core.fuelOK |= Car()->Refuel(core.fixed_time_dt * Settings().fuelFillingSpeed);
  const bool choosesTyres = Car()->Wear().canChooseTyres, isAlone = IsControlledOnlyByAI();
  if (choosesTyres && !core.tireSelectionActive && !core.tireSelected) {
    core.tireSelectionActive = true;
    if (core.isPlayer) Car()->ToggleTireSelector(true);
  }
  if (isAlone && (!core.fuelOK || Now() <= core.pitstopEndTime)) {
    core.startThrottleInput = 0.1f;
    return;
  }
  if (!isAlone && (choosesTyres || !core.fuelOK)) return;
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
  qvaiCore.waypointStatus = WaypointStatus::pitStopFinished;
  co_await Seconds(0.5f);
  qvaiCore.waypointStatus = WaypointStatus::pitStopExit;
  SetBusy(qvaiCore.instanceIndex, false);
  qvaiCore.startThrottleInput = 0.25f;
}

}  // namespace vehicle_sim
