#include <cstdio>
#include <cstdlib>

#include "engine/physics/Body.hpp"
#include "tests/Paddock.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

namespace {

using vehicle_sim::RaceRun;

/// What one driver is doing and why.
void Tell(RaceRun& race, size_t slot) {
  const vehicle_sim::QVAI_Main& driver = race.Driver(slot);
  const vehicle_sim::QVAICore& core = driver.qvaiCore;
  const auto point = static_cast<size_t>(core.waypointRaceIndex);
  const vehicle_sim::QVAI_WaypointInstance& path = driver.RaceTrack();
  const vehicle_sim::PathPoint& middle = path.qvaiWaypointSpeed[point].transform;
  const auto aside = [&](const engine::Vec3& place) {
    return static_cast<double>(Dot(place - middle.position, middle.Right()));
  };
  const auto& line =
      path.qvaiWaypointNavigator[point].valuesList[static_cast<size_t>(core.used_navigatorPresetIndexPath)];
  const auto d = [](float value) { return static_cast<double>(value); };
  std::printf(
      "%6.1f s, point %3d, %5.1f m aside (line %5.1f), %3.0f of %3.0f km/h in gear %d, steers %5.2f (path %5.2f, "
      "sensors "
      "%5.2f, %5.2f), throttle %.2f, brake %.2f, sensors allow %5.2f, car at %4.1f m\n",
      d(race.Seconds()), core.waypointRaceIndex, aside(driver.GetObject().Position()), aside(line.originalPostion),
      d(core.rigidSpeed_kph), d(core.finalTargetSpeed), core.currentGear, d(core.steeringInput),
      d(core.navigatorSteeringInput), d(core.raycastSteeringInput), d(core.currentRaycastBrakeToSteering),
      d(core.throttleInput), d(core.brakeInput), d(core.rayCastParameter),
      core.hitVehicle ? d(core.hitVehicleDistance) : 0);
}

void PrintResults(const RaceRun& race) {
  std::vector<size_t> order;
  for (const int slot : race.Finished()) order.push_back(static_cast<size_t>(slot));
  for (size_t slot = 0; slot < race.Results().size(); ++slot)
    if (race.Results()[slot].place == 0) order.push_back(slot);
  std::printf("%5s %4s  %-17s %8s %7s %9s %8s %7s %6s %6s %5s  %s\n", "place", "grid", "car", "time", "best",
              "overtakes", "contacts", "touches", "resets", "stood", "off", "laps");
  for (const size_t slot : order) {
    const RaceRun::Result& r = race.Results()[slot];
    const auto d = [](float value) { return static_cast<double>(value); };
    std::printf("%5d %4zu  %-17s %8.2f %7.2f %9d %8d %7d %6d %6.1f %5.1f ", r.place, slot + 1, r.name.c_str(),
                d(r.time), d(r.bestLap), r.overtakes, r.contacts, r.touches, r.resets, d(r.slowest), d(r.offRoad));
    for (const float lap : r.laps) std::printf(" %.2f", d(lap));
    std::puts("");
  }
}

/// The ways of all cars on the map, and how the field spreads.
bool Plot(RaceRun& race, float seconds, const std::string& file) {
  const std::string road = file + ".road.csv", samples = file + ".csv";
  const auto d = [](float value) { return static_cast<double>(value); };
  std::FILE* out = std::fopen(road.c_str(), "w");
  if (!out) return false;
  std::fputs("left_x,left_z,right_x,right_z\n", out);
  const vehicle_sim::QVAI_WaypointInstance& path = race.Driver(0).RaceTrack();
  for (size_t i = 0; i < path.qvaiWaypointSpeed.size(); ++i) {
    const vehicle_sim::PathPoint& point = path.qvaiWaypointSpeed[i].transform;
    const engine::Vec3 half = point.Right() * (path.raceWidths[i] / 2), left = point.position - half,
                       right = point.position + half;
    std::fprintf(out, "%.2f,%.2f,%.2f,%.2f\n", d(left.x), d(left.z), d(right.x), d(right.z));
  }
  std::fclose(out);
  out = std::fopen(samples.c_str(), "w");
  if (!out) return false;
  std::fputs("time,car,x,z,metres,speed\n", out);
  float time = 0;
  for (const auto& moment : race.Traces()) {
    for (size_t slot = 0; slot < moment.size(); ++slot) {
      const RaceRun::Trace& car = moment[slot];
      std::fprintf(out, "%.1f,%zu,%.2f,%.2f,%.1f,%.1f\n", d(time), slot + 1, d(car.place.x), d(car.place.z),
                   d(car.metres), d(car.speed));
    }
    time += seconds;
  }
  std::fclose(out);
  const bool drawn = std::system(("tools/plot_race.py '" + road + "' '" + samples + "' '" + file + "'").c_str()) == 0;
  std::remove(road.c_str());
  std::remove(samples.c_str());
  return drawn;
}

}  // namespace

int RunRace(Words words) {
  std::string track = "LevelMap_GreenLands", car, plot;
  int cars = 8, vehicleClass = 2, told = 0;
  RaceRun::Options options;
  for (size_t i = 0; i < words.size(); ++i) {
    const bool isOption = words[i].starts_with("--");
    if (!isOption) track = words[i];
    if (!isOption || i + 1 == words.size()) continue;
    const std::string &name = words[i], &value = words[++i];
    if (name == "--cars") cars = std::atoi(value.c_str());
    if (name == "--class") vehicleClass = std::atoi(value.c_str());
    if (name == "--car") car = value;
    if (name == "--laps") options.laps = std::atoi(value.c_str());
    if (name == "--seed") options.seed = static_cast<uint64_t>(std::atoll(value.c_str()));
    if (name == "--frames") options.frame = 1 / std::strtof(value.c_str(), nullptr);
    if (name == "--plot") plot = value;
    if (name == "--driver") told = std::atoi(value.c_str());
  }
  if (!plot.empty()) options.trace = 0.2f;
  tests::Paddock paddock;
  const auto place = paddock.Track(track);
  const std::vector<RaceRun::Entrant> field = paddock.Field(cars, vehicleClass, options.seed, car);
  if (!place || field.empty()) return std::fputs("There is no such track or car.\n", stderr), 1;
  RaceRun race(paddock.Resources(), paddock.Types(), place, field, options);
  if (race.Count() == 0) return 1;
  float next = 0;
  while (race.Step()) {
    if (told <= 0 || race.Seconds() < next) continue;
    next += 0.5f;
    Tell(race, static_cast<size_t>(told - 1));
  }
  PrintResults(race);
  if (!plot.empty() && !Plot(race, options.trace, plot))
    return std::fprintf(stderr, "%s can't be drawn\n", plot.c_str()), 1;
  return race.AllFinished() ? 0 : 1;
}

}  // namespace workshop
