// Race set-up: spawns the cars on the grid and configures their drivers.
#include <numeric>

#include "engine/core/Log.hpp"
#include "vehicle_sim/ai/TrackObjects.hpp"
#include "vehicle_sim/controller/QVC_Trailer.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace vehicle_sim {

namespace {

/// Logs an error and returns false.
bool Fail(const std::string& message) {
  LogError(message);
  return false;
}

/// A fully saturated colour of random hue (HSV to RGB).
Color BrightColor(Random& random) {
  // The hue circle is split into six parts, so this runs from 0 to 6.
  const float hue = random.Unit() * 6;
  const float bright = random.Range(0.8f, 1.0f);
  // Each channel is a trapezoid over the hue, shifted by its argument. At hue 0 red gets |0 - 3| -
  // 1 = 2, limited to 1, while green and blue get |4 - 3| - 1 = 0 and |2 - 3| - 1 = 0, which is
  // pure red.
  const auto part = [&](float from) { return bright * Clamp01(std::abs(Repeat(hue + from, 6) - 3) - 1); };
  return {part(0), part(4), part(2), 1};
}

/// Cars take the entry's colours in turn, or random ones.
Color ChoosePaint(const QVAI_VehicleSettings& entry, size_t turn, Random& random) {
  // Drawn even if the entry has its own colours, so the random sequence advances equally in both
  // cases.
  const Color drawn = BrightColor(random);
  if (entry.randomColors || entry.VehicleColors.empty()) return drawn;
  return entry.VehicleColors[turn % entry.VehicleColors.size()];
}

void ApplyColor(Object& vehicle, const std::vector<std::string>& materials, const Color& color) {
  for (VehicleMesh* mesh : vehicle.FindAll<VehicleMesh>(Search::Children, true))
    for (const std::string& material : materials) mesh->SetColor(material, color);
}

}  // namespace

QVAI_Resources& QVAI_SceneManager::Rules() {
  // The shared asset is copied on first use, so changes made through the returned reference stay
  // within this race. If it can't be loaded, the defaults of the type apply.
  if (!rules_) {
    const auto defaults = GetWorld().Get<Resources>().Load<QVAI_Resources>(QVAI_Resources::kPath);
    rules_ = defaults ? *defaults : QVAI_Resources{};
  }
  return *rules_;
}

// Null for a slot out of range, a car that is gone or one without a driver component, so loops
// over the slots have to check the result.
QVAI_Main* QVAI_SceneManager::Driver(size_t slot) const {
  return slot < spawnedVehicles.size() && spawnedVehicles[slot] ? spawnedVehicles[slot]->Get<QVAI_Main>() : nullptr;
}

bool QVAI_SceneManager::StartGame() {
  World& world = GetWorld();
  // The automatic camera and vehicle changes count from here, so a restart doesn't inherit time
  // that ran up before.
  autoChangeVehicleCameraLastTime_ = autoChangeTVCameraLastTime_ = autoChangeVehicleLastTime_ = Now();
  changeTVCameraTimeRemain = changeVehicleCameraTimeRemain = changeVehicleTimeRemain = 0;
  autoChangeVehicleCamera = Rules().autoChangeVehicleCamera;
  autoChangeTVCamera = Rules().autoChangeTVCamera;
  autoChangeVehicle = Rules().autoChangeVehicle;
  // Looks up just what isn't set yet; references assigned beforehand are kept.
  if (!qvsCamera) qvsCamera = world.Find("QVS Camera");
  if (!qvc_CanvasSceneManager) qvc_CanvasSceneManager = world.Find<QVC_CanvasSceneManager>(true);
  if (!qvai_canvasSceneManager) qvai_canvasSceneManager = world.Find<QVAI_CanvasSceneManager>(true);
  if (!qvai_circuitCamera) qvai_circuitCamera = world.Find<QVAI_CircuitCamera>(true);
  // The lights start only with a complete grid. After a failure the cars spawned so far remain in
  // spawnedVehicles.
  if (!StartSpawn()) return false;
  StartSmaphoreSystem();
  if (qvai_canvasSceneManager) qvai_canvasSceneManager->rankingActive = Rules().rankingActive;
  return true;
}

// ---- entry list ----

/// Expands vehicleList into one Entry per car.
void QVAI_SceneManager::ListEntries() {
  entries_.clear();
  // Each Entry points to its settings inside vehicleList, so that list must not be cleared or
  // rearranged while entries_ is in use, which includes the whole of spawning.
  for (QVAI_VehicleSettings& entry : vehicleList) {
    if (!entry.isActive) continue;
    if (!entry.qvaiWaypointManager) {
      const std::string name = entry.vehiclePrefab ? entry.vehiclePrefab->GetObject().name : "nothing";
      // An entry without a path is left out and the others still race; StartSpawn fails only when
      // nothing remains.
      LogWarning("No waypoint manager selected for " + name);
      continue;
    }
    // Numbers run on across the entries: after an entry with one car, the next begins at 2.
    for (int i = 0; i < entry.numberOfVehicles; ++i)
      entries_.push_back({&entry, static_cast<int>(entries_.size()) + 1});
    for (const ExtraElement& extra : entry.extraElementsList)
      if (extra.object) extra.object->SetActive(extra.isShown);
    const size_t count = entry.qvaiWaypointManager->qvaiWaypointInstances.size();
    // One preset index per path, so that SetUpDriver can index both lists by path even if the
    // entry was filled in for fewer.
    entry.speedPresetIndexPathList.resize(count);
    entry.navigatorPresetIndexPathList.resize(count);
  }
}

void QVAI_SceneManager::NameDrivers() {
  // Names, flags and logos use the general generator; the shuffle, ranks and driver strengths use
  // raceRandom, so this decoration doesn't shift the draws that decide a race.
  Random& random = GetWorld().random;
  const auto draw = [&](const std::vector<std::string>& from) {
    return from.empty() ? std::string() : from[static_cast<size_t>(random.Range(0, static_cast<int>(from.size())))];
  };
  // These lists run parallel to the slots of the grid, not to the entry list. Each value is drawn
  // independently, so two drivers may share a name.
  for (auto* list : {&worldFlags, &teamLogos, &driverNames, &driverSurnames}) list->clear();
  driverScores.clear();
  for (size_t i = 0; i < entries_.size(); ++i) {
    worldFlags.push_back(draw(Rules().QVAI_WorldFlags));
    teamLogos.push_back(draw(Rules().QVAI_TeamLogos));
    driverScores.push_back(random.Range(0, 500));
    driverNames.push_back(draw(Rules().QVAI_CompetitorNames));
    driverSurnames.push_back(draw(Rules().QVAI_CompetitorSurnames));
  }
}

bool QVAI_SceneManager::StartSpawn() {
  spawnedVehicles.clear();
  vehicleDisplaySettingsList.clear();
  colorIndex_ = 0;
  // The start settings are applied before any car is spawned, and a race without a camera skips
  // this.
  if (RaceCamera* camera = Camera()) camera->SetCameraStatus();
  ListEntries();
  if (entries_.empty()) return false;

  const QVAI_VehicleSettings& first = *entries_[0].settings;
  const auto active =
      std::count_if(vehicleList.begin(), vehicleList.end(), [](const auto& entry) { return entry.isActive; });
  // An entry may reshape the grid only if it is the sole active one, since all cars of a path
  // share its grid.
  if (active == 1 && first.changeStartingGridRelativeDistance) {
    QVAI_WaypointInstance& path = first.qvaiWaypointManager->qvaiWaypointInstances.at(0);
    path.startingGridRelativeDistance = first.startingGridRelativeDistance;
    path.startingGridDistanceFromCenter = first.startingGridDistanceFromCenter;
    path.coreGridSize = first.coreGridSize;
    // Held in local variables, because AddStartGrid receives plain pointers to the roots inside
    // these templates.
    const Asset<Template> flag = FindTemplate(GetWorld(), Rules().QVAI_StartingFlag);
    const Asset<Template> mark = FindTemplate(GetWorld(), Rules().QVAI_CoreGrid);
    first.qvaiWaypointManager->AddStartGrid(0, flag ? &flag->Root() : nullptr, mark ? &mark->Root() : nullptr);
  }

  const int count = static_cast<int>(entries_.size());
  // The followed car is numbered from 1. An index of 7 left over for a field of 4 becomes 4, so
  // the slot lookups below stay in range.
  cameraVehicleIndex = std::clamp(cameraVehicleIndex, 1, count);
  indexShaffledList.resize(entries_.size());
  std::iota(indexShaffledList.begin(), indexShaffledList.end(), 0);
  // A Fisher-Yates shuffle: the last open place swaps with a random one up to and including
  // itself, then the open part shrinks by one. The list maps a slot to its entry.
  if (shuffleVehiclePositions)
    for (int left = count; left > 1; --left)
      std::swap(indexShaffledList[static_cast<size_t>(GetWorld().raceRandom.Range(0, left))],
                indexShaffledList[static_cast<size_t>(left - 1)]);
  // The reverse mapping, from entry to slot. If the list is {2, 0, 1}, this one is {1, 2, 0}.
  indexShaffledInvList.resize(entries_.size());
  for (int slot = 0; slot < count; ++slot)
    indexShaffledInvList[static_cast<size_t>(indexShaffledList[static_cast<size_t>(slot)])] = slot;
  // Has to come before spawning, as SpawnVehicle writes the names on the info strips.
  NameDrivers();
  for (size_t slot = 0; slot < entries_.size(); ++slot)
    if (!SpawnVehicle(slot, entries_[static_cast<size_t>(indexShaffledList[slot])])) return false;
  // Runs after the loop because it goes through all cars, and linking the camera and displays
  // needs the followed one to exist.
  SetVehicleTags(true);
  return true;
}

// ---- spawning one car ----

/// The start pose: in a garage, on the grid or at a waypoint. Returns false when it doesn't exist.
bool QVAI_SceneManager::FindStartPose(size_t slot, const QVAI_WaypointManager& paths, Pose& pose) const {
  // The status record of the slot decides where the car starts. A path index that is out of range
  // throws here instead of returning false.
  const QVAI_WaypointInstance& path = paths.qvaiWaypointInstances.at(static_cast<size_t>(instanceIndex));
  const std::string missing = "No starting grid placeholder (" + std::to_string(slot + 1) + ") present.";
  if (!path.qvaiStartGrid) return Fail("Starting grid container not present");
  if (slot >= path.vehicleWaypointStatus.size()) return Fail(missing);
  const QVAI_VehicleWaypointStatus& status = path.vehicleWaypointStatus[slot];
  const int number = static_cast<int>(slot);
  const Object* start = nullptr;
  // Path 0 is the race track, so any other number names the pit path whose garage the car starts
  // from.
  if (const int from = status.vehicleStartFromWaypointnstance; from != 0) {
    const QVAI_WaypointInstance& pit = paths.qvaiWaypointInstances.at(static_cast<size_t>(from));
    // Whether the car stands inside is read from the record of path 0, not from that of the pit
    // path.
    const bool isInside = paths.qvaiWaypointInstances[0].vehicleWaypointStatus.at(slot).isInsideGarage;
    const auto& garages = isInside ? pit.goGargesInsidePositions : pit.goGargesPitstopPositions;
    // Two cars share a garage: slots 4 and 5 both use garage 2, and Of then picks the place within
    // it by slot.
    const Object* garage = slot / 2 < garages.size() ? garages[slot / 2].Get() : nullptr;
    if (garage && isInside) {
      if (const auto* positions = garage->Get<QVAI_GarageInsidePositions>()) start = positions->Of(number);
    } else if (garage) {
      if (const auto* positions = garage->Get<QVAI_GaragePitstopPositions>()) start = positions->Of(number);
    }
  } else if (status.startFromGrid) {
    if (slot < path.qvaiStartGrid->trPositions.size()) start = path.qvaiStartGrid->trPositions[slot].Get();
  } else {
    // The index wraps, so a start at the last waypoint can look ahead to the first one.
    const auto point = [&](int index) {
      const auto& points = path.qvaiWaypointNavigator;
      return points.at(static_cast<size_t>(index) % points.size()).valuesList.at(0).originalPostion;
    };
    const Vec3 here = point(status.startWaypointNumber);
    // The car faces the next waypoint, so it starts along the path.
    pose = {here, Quat::Look(point(status.startWaypointNumber + 1) - here)};
    return true;
  }
  if (!start) return Fail(missing);
  pose = start->GetPose();
  return true;
}

bool QVAI_SceneManager::SpawnVehicle(size_t slot, Entry& entry) {
  World& world = GetWorld();
  QVAI_VehicleSettings& settings = *entry.settings;
  // This and the two checks after it come before the copy, so a car that can't be placed leaves no
  // object behind.
  if (!settings.vehiclePrefab) return Fail("No vehicles active present");
  QVAI_WaypointManager& paths = *settings.qvaiWaypointManager;
  Pose start;
  if (!FindStartPose(slot, paths, start)) return false;
  // A position exactly at the origin counts as a placeholder that was never set.
  if (start.position == Vec3{}) return Fail("No QVAI Waypoint manager selected.");

  const Object& original = settings.vehiclePrefab->GetObject();
  Object& car = world.Copy(original);
  car.name = original.name + " " + std::to_string(entry.number);
  ++settings.vehiclePositionIndex;
  spawnedVehicles.emplace_back(car);
  if (auto* game = world.FindService<RaceGame>())
    game->LogInfo("索引：" + std::to_string(slot) + ", 真实创建车辆: " + car.name);
  QVC_Main* main = car.Get<QVC_Main>();
  // Filled even for a car without QVC_Main, so that its indexes keep matching those of
  // spawnedVehicles.
  vehicleDisplaySettingsList.push_back(main ? settings : QVAI_VehicleDisplaySettings{});

  std::optional<Color> paint;
  // Chosen here but applied at the end, when the trailer exists and can get the same colour.
  if (settings.changeColors) paint = ChoosePaint(settings, colorIndex_, world.random);
  // Advances for unpainted cars as well. The turn therefore counts all cars of the race: with two
  // colours, slots 0 and 2 take the first and slot 1 the second.
  ++colorIndex_;

  QVAI_Main& driver = car.GetOrAdd<QVAI_Main>();
  // The strip is optional: without a template the car races without one, and without a text
  // component it shows no name.
  if (Object* strip = InstantiateTemplate(world, Rules().QVAI_DriverInfoStrip, &car)) {
    strip->SetLocalPosition(settings.infoStripLocalPosition);
    driver.trDriverInfoStrip = strip;
    driver.tmDriverInfo = strip->Find("Container/DriverName");
    if (auto* name = driver.tmDriverInfo ? driver.tmDriverInfo->Get<VehicleText>() : nullptr)
      name->SetText(driverNames[slot] + " " + driverSurnames[slot]);
  }
  // SetUpDriver reads the paths through the driver, so this has to be set first.
  driver.qvaiWaypointManager = paths;
  SetUpDriver(driver, slot, settings);

  float spawnQuote = 0;
  if (main) {
    // The parts are fitted before SetUpRole, which multiplies the engine power, steering helper
    // and grip for the role.
    if (settings.raceValues) main->ApplyRaceValues(*settings.raceValues);
    main->activeQVSCamera = qvsCamera;
    main->qvcCanvasSceneManager = qvc_CanvasSceneManager;
    main->qvcVS.currentWeather = currentWeather;
    main->qvcVS.useMagneticForce = settings.useMagneticForce;
    main->qvcVS.useUphillHelperForce = settings.useUphillHelperForce;
    main->qvcVS.enableVehicleDeformation = Rules().enableVehicleDeformation;
    // The negated result is the height offset, applied below along the car's own up direction.
    spawnQuote = main->spawnQuote = -main->SetSpownQuote();
    constexpr float kMaxLean = 10;  // degrees
    // Two-wheelers stand at a slight random angle. Leaning them before the position is worked out
    // makes the height offset follow the tilted axis.
    if (main->qvcVS.minNumWheels == 2)
      start.rotation = start.rotation * Quat::AxisAngle(Vec3::kForward, world.raceRandom.Range(-kMaxLean, kMaxLean));
  }
  driver.qvaiCore.vectorStartPos = start.position + start.rotation * Vec3::kUp * spawnQuote;
  // The point straight ahead that a car leaving its garage drives to, 2 short of the pit path's
  // distance: a distance of 10 gives 8.
  driver.qvaiCore.outsideGarageDestination =
      start.position + start.rotation * Vec3::kForward * (driver.Path().pitStopDistanceFromPath - 2);
  car.SetPositionAndRotation(driver.qvaiCore.vectorStartPos, start.rotation);
  // SetUpDriver has stored the values for both roles by now; this picks one of them.
  SetUpRole(driver, static_cast<int>(slot) + 1 == cameraVehicleIndex);
  SetVehicleTagRecursive(car);
  if (main) main->InstantiateTrailer();
  // Waits for InstantiateTrailer, since before that there is no trailer to paint.
  if (paint) {
    ApplyColor(car, settings.VehicleMaterials, *paint);
    if (main && main->trailer_qvc_VehicleController)
      ApplyColor(main->trailer_qvc_VehicleController->GetObject(), settings.VehicleMaterials, *paint);
  }
  return true;
}

/// Ranks are dealt by grid position: independent draws would leave some races without a fast rival and others without a
/// slow one. Fast drivers start around the player, since one who is stuck behind a slow one loses touch in the first
/// corners. The slow one behind them gets past a beginner who hesitates at the start, who then has somebody to catch.
float QVAI_SceneManager::DrawRank(size_t slot) const {
  // Indexed by the number of opponents ahead; 0 is the fastest rank and 1 the slowest.
  constexpr float kRanks[] = {0, 0, 1, 0.6f, 0.8f, 0.6f};
  constexpr float kJitter = 0.05f;
  const size_t opponents = entries_.size() - 1;
  const bool isBehindPlayer = static_cast<int>(slot) >= cameraVehicleIndex;
  // The player's slot isn't an opponent, so slots behind it count one fewer ahead.
  const size_t opponentsAhead = slot - (isBehindPlayer ? 1 : 0);
  // The last opponent is slow in any field, except when it is the only one. With the player first
  // of six cars, the others get 0, 0, 1, 0.6 and 1.
  const bool isLast = opponentsAhead > 0 && opponentsAhead + 1 == opponents;
  const float rank = isLast ? 1 : kRanks[opponentsAhead % std::size(kRanks)];
  // Clamped, because jitter would push ranks 0 and 1 out of range.
  return Clamp01(rank + GetWorld().raceRandom.Range(-kJitter, kJitter));
}

const QVAI_VehicleSettings& QVAI_SceneManager::PlayersEntry() const {
  // The followed number is a slot counted from 1, which the shuffled list turns into an entry. It
  // needs StartSpawn to have clamped the number and filled the list.
  const int player = indexShaffledList[static_cast<size_t>(cameraVehicleIndex - 1)];
  return *entries_[static_cast<size_t>(player)].settings;
}

float QVAI_SceneManager::RelativeTopSpeed(const QVAI_VehicleSettings& entry) const {
  const auto topSpeed = [](const QVAI_VehicleSettings& one) { return one.automaticSpeed[0].maxTargetSpeed; };
  const float playersTopSpeed = topSpeed(PlayersEntry());
  // A car with a top speed of 230 against the player's 200 gives 1.15; without a usable top speed
  // for the player, the cars count as equal.
  return playersTopSpeed > 0 ? topSpeed(entry) / playersTopSpeed : 1;
}

/// Opponents whose car is tuned as well have less to make up for.
float QVAI_SceneManager::TuningToMatch(const QVAI_VehicleSettings& entry) const {
  const auto tuning = [](const QVAI_VehicleSettings& one) { return one.raceValues ? one.raceValues->tuning : 1; };
  // At least 1, so an opponent with better parts than the player isn't slowed down.
  const float lead = std::max(tuning(PlayersEntry()) / tuning(entry), 1.0f);
  // With the player at 1.2, the opponent at 1 and a share of 0.5, the result is 1.1.
  return Lerp(1.0f, lead, entry.matchedPartsShare);
}

// Prepares the driver for either role. Opponent values are drawn for every slot, the player's
// included, and SetUpRole later decides which set takes effect.
void QVAI_SceneManager::SetUpDriver(QVAI_Main& driver, size_t slot, QVAI_VehicleSettings& entry) {
  QVAICore& core = driver.qvaiCore;
  QVAICore_VehicleSettings& settings = core.qvaiVS;
  Random& random = GetWorld().raceRandom;
  core.thisVehicleIndex = static_cast<int>(slot);
  if (const auto* canvas = qvai_canvasSceneManager.Get()) {
    core.wrongWayPanel = canvas->wrongWayPanel;
    core.pitstopWarningPanel = canvas->pitstopWarningPanel;
    core.warningMessagePanel = canvas->warningMessagePanel;
    core.warningMessageText = canvas->warningMessageText;
  }
  settings.activePitstopSystem = entry.activePitstopSystem;
  // Everybody starts under full AI control; SetUpRole replaces these three with the rules for the
  // followed car.
  settings.activeAIControl = settings.maximumPilotThrottleAI = settings.maximumPilotSteeringAI = true;
  settings.showHelpArrows = Rules().showHelpArrows;
  settings.waitTime = Rules().waitTime;
  settings.lapNumber = Rules().lapNumber;
  settings.steeringDrivingLevelHelp = Rules().steeringDrivingLevelHelp;
  settings.throttleBrakeDrivingLevelHelp = Rules().throttleBrakeDrivingLevelHelp;
  settings.circuitSpeed = entry.circuitSpeed;
  driver.showDriverInfoStrip = Rules().showInfoStripOnVehicles;

  const float rank = DrawRank(slot);
  constexpr float kSlowRank = 0.9f;  // such a driver stays slow in any car, so that a beginner has somebody to beat
  // The rank picks the level, the path's pace adjusts it, and InCar then fits it to the car.
  // Jitter is at most 0.05, so ranks drawn as 0.8 stay below 0.9 and take their car's speed into
  // account, while those drawn as 1 stay above.
  const RoleSettings opponent = entry.opponent.AtRank(rank)
                                    .AtPace(driver.qvaiWaypointManager->opponentPace)
                                    .InCar(rank < kSlowRank ? RelativeTopSpeed(entry) : 1, TuningToMatch(entry));
  core.opponentBehavior = opponent.behavior;
  core.playerBehavior = entry.player.behavior;
  settings.opponentAILevel = opponent.aiLevel.value;
  // All start at their full pace; slow drivers in a bad spell would hold up the grid.
  core.randomizeSpeedBehaviorNextTime =
      GetWorld().Time() + static_cast<double>(random.Range(opponent.behavior.randomizeSpeedBehaviorNextTimeAmountMin,
                                                           opponent.behavior.randomizeSpeedBehaviorNextTimeAmountMax));
  // Braces evaluate from left to right, so the three draws keep a fixed order in the random
  // sequence.
  core.opponent = {opponent.enginePower.Draw(random), opponent.steeringHelper.Draw(random), opponent.grip.Draw(random)};
  settings.playerAILevel = entry.player.aiLevel.value;
  // The player's levels are fixed values, without a draw.
  core.player = {entry.player.enginePower.value, entry.player.steeringHelper.value, entry.player.grip.value};

  settings.automaticSpeed = entry.automaticSpeed;
  settings.manualSpeed = entry.manualSpeed;
  const std::vector<QVAI_WaypointInstance>& paths = driver.qvaiWaypointManager->qvaiWaypointInstances;
  // Limited by the fixed size of the preset arrays as well as by the number of paths.
  for (size_t i = 0; i < std::min(paths.size(), kMaxPaths); ++i) {
    // A path that reports no presets still yields index 0 rather than an empty range.
    const auto choose = [&](bool isRandom, int presets, int fixed) {
      return isRandom ? random.Range(0, std::max(presets, 1)) : fixed;
    };
    settings.speedPresetIndexPathArray[i] =
        choose(entry.randomSpeedPresetArray[i], paths[i].numberOfSpeedPreset, entry.speedPresetIndexPathList[i]);
    settings.navigatorPresetIndexArray[i] = choose(
        entry.randomNavigatorPresetArray[i], paths[i].numberOfNavigatorPreset, entry.navigatorPresetIndexPathList[i]);
  }

  const int from =
      paths[static_cast<size_t>(instanceIndex)].vehicleWaypointStatus[slot].vehicleStartFromWaypointnstance;
  core.instanceIndex = from;
  core.waypointStatus = WaypointStatus::raceTrack;
  auto& instances = driver.qvaiWaypointManager->qvaiWaypointInstances;
  // Clears this slot's claim on each pit path, so none is left from an earlier race. Path 0 is the
  // track and has no pit box to claim.
  for (size_t i = 1; i < instances.size(); ++i) instances[i].vehicleWaypointStatus.at(slot).isPitstopBusy = false;
  if (from == 0) return;
  QVAI_VehicleWaypointStatus& status = instances[static_cast<size_t>(from)].vehicleWaypointStatus.at(slot);
  // A car that starts in the pits occupies its box from the beginning.
  status.isPitstopBusy = true;
  core.waypointStatus = status.isInsideGarage ? WaypointStatus::startInsideGarage : WaypointStatus::pitStopExit;
}

/// Applies the player's or the opponents' multipliers to engine power, steering helper and grip.
void QVAI_SceneManager::SetUpRole(QVAI_Main& driver, bool isFollowed) {
  QVAICore& core = driver.qvaiCore;
  QVAICore_VehicleSettings& settings = core.qvaiVS;
  core.isPlayer = isFollowed;
  // Assigns just the RandomBehavior part of the settings; the levels, presets and lap rules set up
  // before are kept.
  static_cast<RandomBehavior&>(settings) = isFollowed ? core.playerBehavior : core.opponentBehavior;
  if (isFollowed) {
    settings.activeAIControl = Rules().activeAIControl;
    settings.maximumPilotThrottleAI = Rules().maximumPilotThrottleAI;
    settings.maximumPilotSteeringAI = Rules().maximumPilotSteeringAI;
  }
  QVC_Main* car = driver.GetObject().Get<QVC_Main>();
  // A car without QVC_Main still gets its role as a driver, but has no engine, steering or grip to
  // scale.
  if (!car) return;
  const RoleLevels& levels = isFollowed ? core.player : core.opponent;
  car->isPlayer = isFollowed;
  car->enableDefaultController = core.enableDefaultController;
  // Computed from the stored torque, so the multiplier doesn't build up. The torque function is
  // reset afterwards, as it has to follow the new value.
  car->motorTorque = car->qvcVS.motorTorque * levels.enginePower;
  car->ResetMotorTorqueFunction();
  // Scaled in place, unlike the torque, so this needs a car that still has its unscaled values.
  // The same holds for the tyre stiffness below.
  car->qvcVS.linearSteeringHelper *= levels.steeringHelper;
  car->qvcVS.angularSteeringHelper *= levels.steeringHelper;
  if (levels.grip != 1) {
    for (const AxlePosition position : {AxlePosition::Front, AxlePosition::Rear}) {
      // AxleSettings refers to the car's own friction values, so changing them through this
      // constant copy changes the car.
      const AxleSettings axle = car->qvcVS.Axle(position);
      axle.forwardFriction.stiffness *= levels.grip;
      axle.sidewaysFriction.stiffness *= levels.grip;
    }
    // Passes the new stiffness on to the wheel colliders, which is needed only if the grip has
    // changed.
    car->SetQVSColliderParameters();
  }
  const int engine =
      driver.RaceTrack().vehicleWaypointStatus[static_cast<size_t>(core.thisVehicleIndex)].engineStatusAtStart;
  // 0 starts with the engine off and 1 with it running; any other value leaves it as the car has
  // it.
  if (engine == 0 || engine == 1) car->engineRunning = engine == 1;
  if (!isFollowed) return;
  // The gearbox choices in the kit's resources belong to the player, so opponents keep what their
  // car came with.
  car->qvcVS.automaticGear = car->kit->resources->automaticGear;
  car->qvcVS.logi_useHShifter = car->kit->resources->logi_useHShifter;
}

// ---- the followed car ----

void QVAI_SceneManager::ShowDisplays(size_t slot, const QVC_Main& car) {
  QVC_CanvasSceneManager* canvas = qvc_CanvasSceneManager.Get();
  // Displays are optional, and a slot without stored settings leaves the panels as they are.
  if (!canvas || slot >= vehicleDisplaySettingsList.size()) return;
  const QVAI_VehicleDisplaySettings& displays = vehicleDisplaySettingsList[slot];
  // The car decides which of the two input panels may show, so they never appear together.
  const bool hasTwoWheels = car.qvcVS.minNumWheels == 2;
  canvas->ShowPanel(QVC_CanvasSceneManager::LedDisplay, displays.showLedDisplay);
  canvas->ShowPanel(QVC_CanvasSceneManager::NeedleDisplay, displays.showNeedleDisplay);
  canvas->ShowPanel(QVC_CanvasSceneManager::WarningButtons, displays.showWarningButtonsDisplay);
  canvas->ShowPanel(QVC_CanvasSceneManager::LightButtons, displays.showLightButtonsDisplay);
  canvas->ShowPanel(QVC_CanvasSceneManager::FourWheelsInput, displays.showInputsDisplay && !hasTwoWheels);
  canvas->ShowPanel(QVC_CanvasSceneManager::TwoWheelsInput, displays.showInputsDisplay && hasTwoWheels);
  // Depends on the car's equipment, not on the display settings of its entry.
  canvas->ShowPanel(QVC_CanvasSceneManager::NOSDisplay, car.qvcVS.useNOS);
}

// Makes the car at cameraVehicleIndex the player's and all others opponents, by their flags,
// mirrors and displays. It doesn't rescale power or grip, which SetUpRole does.
void QVAI_SceneManager::SetVehicleTags(bool firstActivation) {
  for (size_t slot = 0; slot < spawnedVehicles.size(); ++slot) {
    if (!spawnedVehicles[slot]) continue;
    const bool isFollowed = static_cast<int>(slot) + 1 == cameraVehicleIndex;
    QVAI_Main* driver = Driver(slot);
    if (driver) driver->qvaiCore.isPlayer = isFollowed;
    if (isFollowed && qvai_circuitCamera) {
      qvai_circuitCamera->camVehicle = static_cast<int>(slot);
      if (driver && driver->qvaiWaypointManager) qvai_circuitCamera->InitPath(*driver->qvaiWaypointManager);
    }
    QVC_Main* car = spawnedVehicles[slot]->Get<QVC_Main>();
    if (!car) continue;
    // Set for every car and not just the followed one, so the car followed before loses its
    // mirrors and displays.
    car->isPlayer = isFollowed;
    car->SetMirrorVehicleStatus(isFollowed);
    car->SetDisplayVehicleStatus(isFollowed);
    if (!isFollowed) continue;
    ShowDisplays(slot, *car);
    car->LinkToMainSceneCamera(firstActivation);
    // Read after the camera is linked. Mirror images and the dashboard display are switched on
    // just for the view from the seat.
    const bool isFromSeat = car->kit->cameras->currentCameraType == Camera_Type::FIRST_PERSON;
    car->SetMirrorCameraStatus(isFromSeat);
    car->SetDisplayStatus(isFromSeat);
  }
}

void QVAI_SceneManager::SetVehicleTagRecursive(Object& root) {
  const KitAssets kit(GetWorld().Get<Resources>());
  // A lambda can't name itself, so it receives itself as an argument in order to recurse.
  const auto visit = [&](const auto& self, Object& object) -> void {
    const auto* collider = object.Get<Collider>();
    // The order of these tests matters: the exceptions come first, then objects without a trigger
    // collider get the vehicle layer, and triggers get their own unless they are attachment
    // points.
    if (object.Get<VehicleCameraMount>() || object.layer == kit.layers->layerHelmet) {
      // Cameras and the driver's helmet keep their layer.
    } else if (!collider || !collider->trigger) {
      object.layer = kit.layers->layerVehicle;
    } else if (object.layer != kit.layers->layerAttachmentPoint) {
      object.layer = kit.layers->layerTrigger;
    }
    // Also reached for objects that keep their layer, so whatever hangs below a camera or helmet
    // is still sorted.
    for (const auto& child : object.Children()) self(self, *child);
  };
  // Begins with the children, so the root itself keeps the layer it came with.
  for (const auto& child : root.Children()) visit(visit, *child);
}

}  // namespace vehicle_sim
