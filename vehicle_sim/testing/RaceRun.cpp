/*
 * Builds a world with a field of cars, steps it frame by frame and turns what happens into
 * results, events and traces. The constructor starts the race; Step then presses the bot's keys,
 * advances the world and, once the start semaphore is off, calls Observe. Collisions and finishes
 * arrive as callbacks, while overtakes, resets, bounds and road use are derived in Observe from
 * the cars' positions. The slot, an index into the field, ties together a car's driver, results_,
 * tracking_ and trace entries.
 */
#include "vehicle_sim/testing/RaceRun.hpp"

#include "engine/physics/Collider.hpp"
#include "engine/physics/ContactListener.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

/// Counts a car's collisions. Sustained contact counts once.
class RaceRun::CollisionCounter : public Component, public ContactListener {
 public:
  FIELDS(CollisionCounter)
  RaceRun* race = nullptr;
  size_t slot = 0;

  void ContactBegin(const Contact& contact) override {
    constexpr double kPause = 0.5;  // s
    const Body* other = contact.other ? contact.other->GetBody() : nullptr;
    const bool isCar = other && other->GetObject().Get<QVAI_Main>();
    const double now = GetWorld().Time();
    // The time is stored before the early return, so each touch restarts the pause. Wall touches
    // at 1.0, 1.4 and 1.8 s count once; one at 2.4 s counts again, since 2.4 > 1.8 + 0.5.
    const bool isNew = now > std::exchange(last_[isCar], now) + kPause;
    Result& result = race->results_[slot];
    if (!isNew || result.place != 0 || contact.points.empty()) return;
    ++(isCar ? result.contacts : result.wallHits);
    race->Record(isCar ? Event::contact : Event::wallHit, slot,
                 std::abs(Dot(contact.relativeVelocity, contact.points[0].normal)) * QVS_Utility::ms_to_kph);
  }

 private:
  // Indexed by isCar, so scraping a wall doesn't hide a hit by a car. Starting at -1 lets a
  // contact at time 0 count, since 0 > -1 + 0.5.
  double last_[2] = {-1, -1};
};

void RaceRun::AddTypes(ComponentTypes& types) {
  types.Add<CollisionCounter>();
}

RaceRun::RaceRun(Resources& resources, const ComponentTypes& types, const std::function<void(World&)>& track,
                 const std::vector<Entrant>& field, const Options& options)
    : world_(types), options_(options) {
  world_.Provide(resources);
  world_.Provide(static_cast<RaceGame&>(*this));
  world_.raceRandom = Random(options.seed);
  const std::string rules = "Assets/Physics";
  world_.AddSystem<engine::Physics>(world_,
                                    resources.Has<PhysicsRules>(rules) ? resources.Load<PhysicsRules>(rules) : nullptr);
  track(world_);
  control_ = world_.Find<QVAI_SceneManager>(true);
  if (!control_) control_ = &world_.Create("Race control").Add<QVAI_SceneManager>();
  // Slots must follow the order of `field`, because names, results and the player's slot 0 are
  // matched to cars by index.
  control_->shuffleVehiclePositions = false;
  constexpr float kPlayerAssist = 0.3f;
  QVAI_Resources& raceRules = control_->Rules();
  raceRules.lapNumber = options.laps;
  raceRules.maximumPilotSteeringAI = raceRules.maximumPilotThrottleAI = !options.player;
  raceRules.steeringDrivingLevelHelp = raceRules.throttleBrakeDrivingLevelHelp = kPlayerAssist;
  for (const Entrant& entrant : field) {
    QVAI_VehicleSettings& entry = control_->vehicleList.emplace_back();
    entry.DefaultSettingsValues(entrant.maximumSpeed_kph);
    entry.qvaiWaypointManager = world_.Find<QVAI_WaypointManager>();
    const float pace = entry.qvaiWaypointManager ? entry.qvaiWaypointManager->opponentPace : 1;
    if (options.rank) entry.opponent = entry.opponent.AtRank(*options.rank);
    // Without a bot the AI drives this car too, so it gets the opponent values of rank 0 at the
    // track's opponent pace, or at pace 1 without a waypoint manager.
    if (!options.player) entry.player = entry.opponent.AtRank(0).AtPace(pace);
    entry.raceValues = entrant.values;
    entry.matchedPartsShare = entrant.matchedPartsShare;
    entry.vehiclePrefab = entrant.car->Get<QVAI_Main>();
  }
  // On failure results_ stays empty, which makes Step return false at once.
  if (!control_->StartGame()) return;
  results_.resize(field.size());
  tracking_.assign(field.size(), {.leads = std::vector<bool>(field.size())});
  for (size_t slot = 0; slot < field.size(); ++slot) {
    Object& car = *control_->spawnedVehicles[slot];
    CollisionCounter& counter = car.Add<CollisionCounter>();
    counter.race = this;
    counter.slot = slot;
    results_[slot].name = field[slot].car->name;
    // Nobody watches, so skid marks and dust would only cost time.
    if (auto* controller = car.Get<QVC_Main>()) controller->camDistance = std::numeric_limits<float>::infinity();
  }
  if (!options.player) return;
  results_[0].name = "player";
  bot_.emplace(Driver(0), *options.player, options.seed);
}

void RaceRun::OneQVAIFinishRace(QVAI_Main& driver) {
  const int slot = driver.qvaiCore.thisVehicleIndex;
  finished_.push_back(slot);
  Result& result = results_[static_cast<size_t>(slot)];
  result.place = static_cast<int>(finished_.size());
  result.time = driver.qvaiCore.totalPassedLapTime;
  result.bestLap = driver.qvaiCore.lapBestTime;
  if (slot != 0 || !bot_) return;
  // PressKeys no longer runs from here on, so the autopilot takes over the finished car.
  bot_.reset();
  driver.qvaiCore.qvaiVS.maximumPilotSteeringAI = driver.qvaiCore.qvaiVS.maximumPilotThrottleAI = true;
}

void RaceRun::PressKeys() {
  const PlayerBot::Keys& keys = bot_->Update();
  const auto axis = [](bool isHeld) { return isHeld ? 1.0f : 0.0f; };
  controls = {axis(keys.up),    axis(keys.down),      axis(keys.left),
              axis(keys.right), axis(keys.handbrake), axis(keys.boost)};
  if (keys.reset) Driver(0).ResetQVAI(false);
}

bool RaceRun::Step() {
  // seconds_ grows only in Observe, so the time limit doesn't include the wait for the semaphore.
  if (results_.empty() || AllFinished() || seconds_ > options_.timeLimit) return false;
  if (bot_) PressKeys();
  world_.Frame(options_.frameTime);
  if (!control_->semaphoreActive) Observe();
  return true;
}

void RaceRun::Record(Event::Kind kind, size_t slot, float impactSpeed) {
  events_.push_back({kind, slot, seconds_, Driver(slot).GetObject().Position(), impactSpeed});
}

void RaceRun::Observe() {
  seconds_ += options_.frameTime;
  control_->GetRanking();
  // Comparing with the number of samples avoids drift: at an interval of 0.5 s, rows start in the
  // first observed frame, then in the first frames from 0.5 s and 1.0 s on.
  if (options_.traceInterval > 0 && seconds_ >= static_cast<float>(traces_.size()) * options_.traceInterval)
    traces_.emplace_back();
  CountOvertakes();
  for (size_t slot = 0; slot < results_.size(); ++slot) ObserveCar(slot);
}

/// Counts an overtake only once a car is clear ahead: cars side by side swap positions many times.
void RaceRun::CountOvertakes() {
  constexpr float kClear = 5;   // m
  constexpr float kStart = 10;  // s
  const std::vector<float>& meters = control_->listTotalMeter;
  for (size_t slot = 0; slot < results_.size(); ++slot)
    for (size_t other = 0; other < results_.size(); ++other) {
      // After leading by 5 m, a car must fall 5 m behind before the lead changes hands. No car is
      // 5 m ahead of itself, so this also skips slot == other.
      if (tracking_[slot].leads[other] || meters[slot] < meters[other] + kClear) continue;
      tracking_[slot].leads[other] = true;
      tracking_[other].leads[slot] = false;
      // The leads are updated before this test, so a pass during the start phase isn't counted
      // later on.
      if (seconds_ < kStart || results_[slot].place != 0 || results_[other].place != 0) continue;
      ++results_[slot].overtakes;
      ++results_[other].overtaken;
      Record(Event::overtake, slot);
    }
}

void RaceRun::ObserveCar(size_t slot) {
  const QVAI_Main& driver = Driver(slot);
  const QVAICore& core = driver.qvaiCore;
  Result& result = results_[slot];
  CarTracking& tracking = tracking_[slot];
  const Vec3& position = driver.GetObject().Position();
  const QVAI_WaypointInstance& track = driver.RaceTrack();
  constexpr float kTeleportDistance = 30;  // m from the waypoint found, at which the whole track is searched
  tracking.position = Locate(track, position, tracking.position.waypoint);
  if (Distance(track.qvaiWaypointSpeed[tracking.position.waypoint].transform.position, position) > kTeleportDistance)
    tracking.position = Locate(track, position);
  const float lateralOffset = tracking.position.lateralOffset;
  // Cars are observed in slot order, so a fresh row holds exactly `slot` entries at each car's
  // turn. A full row matches no slot and stays as it is.
  if (!traces_.empty() && traces_.back().size() == slot)
    traces_.back().push_back({position, control_->listTotalMeter[slot], lateralOffset, core.rigidSpeed_kph});
  // Stands before the raceEnded return so that the final lap can still be stored.
  if (core.lap > static_cast<int>(result.laps.size())) result.laps.push_back(core.lastLapTime);
  if (core.raceEnded) return;

  // Must run before ObserveBounds, which can replace lastInBounds with the position after the
  // reset. Last in bounds at 500 m and put back at 512 m, a car gains 12 m.
  if (std::exchange(result.resets, core.resets) != core.resets) {
    Record(Event::reset, slot);
    result.largestResetGain =
        std::max(result.largestResetGain, DistanceAhead(track, tracking.lastInBounds, tracking.position));
  }
  ObserveBounds(slot);
  constexpr float kDuelDistance = 30;  // m
  for (size_t other = 0; other < results_.size(); ++other) {
    if (other == slot || Distance(Driver(other).GetObject().Position(), position) > kDuelDistance) continue;
    result.duelTime += options_.frameTime;
    break;
  }
  tracking.slow = core.rigidSpeed_kph < 5 ? tracking.slow + options_.frameTime : 0;
  result.longestStop = std::max(result.longestStop, tracking.slow);
  // 0 is the centre line and 1 the road edge: on a 12 m road, an offset of 7.5 m gives 1.25.
  const float fraction = std::abs(lateralOffset) / (track.raceWidths[tracking.position.waypoint] / 2);
  result.maxLateralFraction = std::max(result.maxLateralFraction, fraction);
  if (fraction > 1) result.offRoadTime += options_.frameTime;
  // The exchange stands first so that the flag is stored whatever the new state; the event marks
  // only the change from on to off the road.
  if (!std::exchange(tracking.isOffRoad, fraction > 1) && fraction > 1) Record(Event::offRoad, slot);
}

/// Judges by other means than TrackRecovery, which it checks: a car is in bounds when it is upright, has ground below
/// it, and a barrier on either side.
void RaceRun::ObserveBounds(size_t slot) {
  constexpr float kRayLength = 80;  // m
  const QVAI_Main& driver = Driver(slot);
  const Object& car = driver.GetObject();
  CarTracking& tracking = tracking_[slot];
  const PathPoint& centre = driver.RaceTrack().qvaiWaypointSpeed[tracking.position.waypoint].transform;
  const float lateralOffset = tracking.position.lateralOffset;
  bool isOut = car.Up().y < 0;
  const bool isOnRoad = std::abs(lateralOffset) < driver.RaceTrack().raceWidths[tracking.position.waypoint] / 2 &&
                        tracking.position.height > -1;
  if (!isOnRoad) {
    const Vec3 origin = car.Position() + Vec3::kUp / 2;
    const Vec3 outwards = centre.Right() * std::copysign(1.0f, lateralOffset);
    // Out if no barrier stands within reach outwards, if one stands between the car and the centre
    // line, or if no ground lies below. With an offset of 9 m and a barrier at 7 m, the 9 m inward
    // ray hits it. The downward ray ignores the car's own body, which it could otherwise hit.
    isOut |= !driver.HitsObstacle(origin, outwards, kRayLength) ||
             driver.HitsObstacle(origin, -outwards, std::abs(lateralOffset)) ||
             !world_.Get<engine::Physics>().Cast({origin, -Vec3::kUp, kRayLength},
                                                 {.triggers = false, .ignore = car.Get<Body>()});
  }
  tracking.outOfBounds = isOut ? tracking.outOfBounds + options_.frameTime : 0;
  // Frozen while the car is out, so that a reset is measured from the last place in bounds.
  if (!isOut) tracking.lastInBounds = tracking.position;
  results_[slot].longestOutOfBounds = std::max(results_[slot].longestOutOfBounds, tracking.outOfBounds);
}

}  // namespace vehicle_sim
