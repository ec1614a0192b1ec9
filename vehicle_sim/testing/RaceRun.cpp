#include "vehicle_sim/testing/RaceRun.hpp"

#include "engine/physics/Collider.hpp"
#include "engine/physics/ContactListener.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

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
    const bool isNew = now > std::exchange(last_[isCar], now) + kPause;
    Result& result = race->results_[slot];
    if (!isNew || result.place != 0 || contact.points.empty()) return;
    ++(isCar ? result.contacts : result.wallHits);
    race->Record(isCar ? Event::contact : Event::wallHit, slot,
                 std::abs(Dot(contact.relativeVelocity, contact.points[0].normal)) * QVS_Utility::ms_to_kph);
  }

 private:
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
  control_->shuffleVehiclePositions = false;
  control_->Rules().lapNumber = options.laps;
  for (const Entrant& entrant : field) {
    QVAI_VehicleSettings& entry = control_->vehicleList.emplace_back();
    entry.DefaultSettingsValues(entrant.maximumSpeed_kph);
    if (options.skill > 0) entry.opponent.aiLevel.value = options.skill;
    entry.player = entry.opponent;
    entry.raceValues = entrant.values;
    entry.vehiclePrefab = entrant.car->Get<QVAI_Main>();
    entry.qvaiWaypointManager = world_.Find<QVAI_WaypointManager>();
  }
  if (!control_->StartGame()) return;
  results_.resize(field.size());
  tracking_.assign(field.size(), {.leads = std::vector<bool>(field.size())});
  for (size_t slot = 0; slot < field.size(); ++slot) {
    Object& car = *control_->spawnedVehicles[slot];
    CollisionCounter& counter = car.Add<CollisionCounter>();
    counter.race = this;
    counter.slot = slot;
    results_[slot].name = field[slot].car->name;
    QVAICore_VehicleSettings& settings = Driver(slot).qvaiCore.qvaiVS;
    settings.maximumPilotSteeringAI = settings.maximumPilotThrottleAI = true;
  }
}

void RaceRun::OneQVAIFinishRace(QVAI_Main& driver) {
  const int slot = driver.qvaiCore.thisVehicleIndex;
  finished_.push_back(slot);
  Result& result = results_[static_cast<size_t>(slot)];
  result.place = static_cast<int>(finished_.size());
  result.time = driver.qvaiCore.totalPassedLapTime;
  result.bestLap = driver.qvaiCore.lapBestTime;
}

bool RaceRun::Step() {
  if (results_.empty() || AllFinished() || seconds_ > options_.timeLimit) return false;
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
      if (tracking_[slot].leads[other] || meters[slot] < meters[other] + kClear) continue;
      tracking_[slot].leads[other] = true;
      tracking_[other].leads[slot] = false;
      if (seconds_ < kStart || results_[slot].place != 0 || results_[other].place != 0) continue;
      ++results_[slot].overtakes;
      Record(Event::overtake, slot);
    }
}

void RaceRun::ObserveCar(size_t slot) {
  const QVAI_Main& driver = Driver(slot);
  const QVAICore& core = driver.qvaiCore;
  Result& result = results_[slot];
  CarTracking& tracking = tracking_[slot];
  const Vec3& position = driver.GetObject().Position();
  const auto& points = driver.RaceTrack().qvaiWaypointSpeed;
  auto nearest = static_cast<size_t>(core.waypointRaceIndex);
  const auto before = [&] { return (nearest + points.size() - 1) % points.size(); };
  while (Distance(points[before()].transform.position, position) <
         Distance(points[nearest].transform.position, position))
    nearest = before();
  const float lateralOffset = Dot(position - points[nearest].transform.position, points[nearest].transform.Right());
  if (!traces_.empty() && traces_.back().size() == slot)
    traces_.back().push_back({position, control_->listTotalMeter[slot], lateralOffset, core.rigidSpeed_kph});
  if (core.lap > static_cast<int>(result.laps.size())) result.laps.push_back(core.lastLapTime);
  if (core.raceEnded) return;

  if (std::exchange(result.resets, core.resets) != core.resets) Record(Event::reset, slot);
  tracking.slow = core.rigidSpeed_kph < 5 ? tracking.slow + options_.frameTime : 0;
  result.longestStop = std::max(result.longestStop, tracking.slow);
  const float fraction = std::abs(lateralOffset) / (driver.RaceTrack().raceWidths[nearest] / 2);
  result.maxLateralFraction = std::max(result.maxLateralFraction, fraction);
  if (fraction > 1) result.offRoadTime += options_.frameTime;
  if (!std::exchange(tracking.isOffRoad, fraction > 1) && fraction > 1) Record(Event::offRoad, slot);
}

}  // namespace vehicle_sim
