#include "vehicle_sim/testing/RaceRun.hpp"

#include "engine/physics/Collider.hpp"
#include "engine/physics/ContactListener.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

/// Counts what a car hits. A car that leans on something hits it once.
class RaceRun::Bumps : public Component, public ContactListener {
 public:
  FIELDS(Bumps)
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
    race->Note(isCar ? Event::contact : Event::wallHit, slot,
               std::abs(Dot(contact.relativeVelocity, contact.points[0].normal)) * QVS_Utility::ms_to_kph);
  }

 private:
  double last_[2] = {-1, -1};
};

void RaceRun::AddTypes(ComponentTypes& types) {
  types.Add<Bumps>();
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
  const auto shared = resources.Load<QVAI_Resources>(QVAI_Resources::kPath);
  if (shared) shared->lapNumber = options.laps;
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
  watched_.assign(field.size(), {.leads = std::vector<bool>(field.size())});
  for (size_t slot = 0; slot < field.size(); ++slot) {
    Object& car = *control_->spawnedVehicles[slot];
    Bumps& bumps = car.Add<Bumps>();
    bumps.race = this;
    bumps.slot = slot;
    results_[slot].name = field[slot].car->name;
    QVAICore_VehicleSettings& settings = Driver(slot).qvaiCore.qvaiVS;
    settings.lapNumber = options.laps;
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
  if (!control_->semaphoreActive) Watch();
  return true;
}

void RaceRun::Note(Event::Kind kind, size_t slot, float force) {
  events_.push_back({kind, slot, seconds_, Driver(slot).GetObject().Position(), force});
}

void RaceRun::Watch() {
  seconds_ += options_.frameTime;
  control_->GetRanking();
  if (options_.traceInterval > 0 && seconds_ >= static_cast<float>(traces_.size()) * options_.traceInterval)
    traces_.emplace_back();
  WatchDuels();
  for (size_t slot = 0; slot < results_.size(); ++slot) WatchCar(slot);
}

/// Two that run side by side change places many times, but neither has overtaken yet.
void RaceRun::WatchDuels() {
  constexpr float kClear = 5, kStart = 10;  // m, s
  const std::vector<float>& metres = control_->listTotalMeter;
  for (size_t slot = 0; slot < results_.size(); ++slot)
    for (size_t other = 0; other < results_.size(); ++other) {
      if (watched_[slot].leads[other] || metres[slot] < metres[other] + kClear) continue;
      watched_[slot].leads[other] = true;
      watched_[other].leads[slot] = false;
      if (seconds_ < kStart || results_[slot].place != 0 || results_[other].place != 0) continue;
      ++results_[slot].overtakes;
      Note(Event::overtake, slot);
    }
}

void RaceRun::WatchCar(size_t slot) {
  const QVAI_Main& driver = Driver(slot);
  const QVAICore& core = driver.qvaiCore;
  Result& result = results_[slot];
  Watched& watched = watched_[slot];
  const Vec3& place = driver.GetObject().Position();
  const auto& points = driver.RaceTrack().qvaiWaypointSpeed;
  auto nearest = static_cast<size_t>(core.waypointRaceIndex);
  const auto before = [&] { return (nearest + points.size() - 1) % points.size(); };
  while (Distance(points[before()].transform.position, place) < Distance(points[nearest].transform.position, place))
    nearest = before();
  const float aside = Dot(place - points[nearest].transform.position, points[nearest].transform.Right());
  if (!traces_.empty() && traces_.back().size() == slot)
    traces_.back().push_back({place, control_->listTotalMeter[slot], aside, core.rigidSpeed_kph});
  if (core.lap > static_cast<int>(result.laps.size())) result.laps.push_back(core.lastLapTime);
  if (core.raceEnded) return;

  if (std::exchange(result.resets, core.resets) != core.resets) Note(Event::reset, slot);
  watched.slow = core.rigidSpeed_kph < 5 ? watched.slow + options_.frameTime : 0;
  result.longestStop = std::max(result.longestStop, watched.slow);
  const float share = std::abs(aside) / (driver.RaceTrack().raceWidths[nearest] / 2);
  result.maxLateralFraction = std::max(result.maxLateralFraction, share);
  if (share > 1) result.offRoadTime += options_.frameTime;
  if (!std::exchange(watched.isOffRoad, share > 1) && share > 1) Note(Event::offRoad, slot);
}

}  // namespace vehicle_sim
