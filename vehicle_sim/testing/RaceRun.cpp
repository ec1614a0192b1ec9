#include "vehicle_sim/testing/RaceRun.hpp"

#include "engine/physics/ContactListener.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

/// Counts what a car hits. A car that leans on something hits it once.
class RaceRun::Bumps : public Component, public ContactListener {
 public:
  FIELDS(Bumps)
  Result* result = nullptr;

  void ContactBegin(const Contact& contact) override {
    constexpr double kPause = 0.5;  // s
    const Body* other = contact.other ? contact.other->GetBody() : nullptr;
    const bool isCar = other && other->GetObject().Get<QVAI_Main>();
    const double now = GetWorld().Time();
    if (now > last_[isCar] + kPause) ++(isCar ? result->contacts : result->touches);
    last_[isCar] = now;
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
    entry.player = entry.opponent;
    entry.vehiclePrefab = entrant.car->Get<QVAI_Main>();
    entry.qvaiWaypointManager = world_.Find<QVAI_WaypointManager>();
  }
  if (!control_->StartGame()) return;
  results_.resize(field.size());
  places_.resize(field.size());
  laps_.assign(field.size(), 0);
  slow_.resize(field.size());
  for (size_t slot = 0; slot < field.size(); ++slot) {
    Object& car = *control_->spawnedVehicles[slot];
    car.Add<Bumps>().result = &results_[slot];
    results_[slot].name = field[slot].car->name;
    QVAICore& core = Driver(slot).qvaiCore;
    if (QVC_Main* main = car.Get<QVC_Main>(); main && field[slot].values) {
      RaceValues values = *field[slot].values;
      values.powerFactor = (core.isPlayer ? core.player : core.opponent).enginePower;
      main->ApplyRaceValues(values);
    }
    QVAICore_VehicleSettings& settings = core.qvaiVS;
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
  if (results_.empty() || AllFinished() || seconds_ > options_.longest) return false;
  world_.Frame(options_.frame);
  if (!control_->semaphoreActive) Watch();
  return true;
}

void RaceRun::Watch() {
  const float step = options_.frame;
  seconds_ += step;
  const bool traces = options_.trace > 0 && seconds_ >= nextTrace_;
  if (traces) {
    nextTrace_ += options_.trace;
    traces_.emplace_back();
  }
  control_->GetRanking();
  for (size_t place = 0; place < results_.size(); ++place) {
    const auto slot = static_cast<size_t>(control_->listVehiclePosition[place]);
    int& before = places_[slot];
    if (seconds_ > 10 && !Driver(slot).qvaiCore.raceEnded)
      results_[slot].overtakes += std::max(0, before - static_cast<int>(place));
    before = static_cast<int>(place);
  }
  for (size_t slot = 0; slot < results_.size(); ++slot) {
    const QVAI_Main& driver = Driver(slot);
    const QVAICore& core = driver.qvaiCore;
    Result& result = results_[slot];
    result.resets = core.resets;
    if (core.lap > laps_[slot]) {
      laps_[slot] = core.lap;
      result.laps.push_back(core.lastLapTime);
    }
    if (traces)
      traces_.back().push_back({driver.GetObject().Position(), control_->listTotalMeter[slot], core.rigidSpeed_kph,
                                core.finalTargetSpeed, core.steeringInput, core.throttleInput, core.brakeInput});
    if (core.raceEnded) continue;
    slow_[slot] = core.rigidSpeed_kph < 5 ? slow_[slot] + step : 0;
    result.slowest = std::max(result.slowest, slow_[slot]);
    const QVAI_WaypointInstance& path = driver.RaceTrack();
    const auto next = static_cast<size_t>(core.waypointRaceIndex);
    const PathPoint& point = path.qvaiWaypointSpeed[next].transform;
    const float aside = std::abs(Dot(driver.GetObject().Position() - point.position, point.Right()));
    const float share = aside / (path.raceWidths[next] / 2);
    result.offPath = std::max(result.offPath, share);
    if (share > 1) result.offRoad += step;
  }
}

}  // namespace vehicle_sim
