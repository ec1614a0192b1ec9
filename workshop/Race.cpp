// ./lab race: simulates races headless, and prints or plots the results.
#include <cstdio>

#include "engine/core/RunProgram.hpp"
#include "engine/physics/Body.hpp"
#include "tests/Paddock.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

namespace {

using vehicle_sim::RaceRun;

// Three laps thus give a limit of 900 s.
constexpr float kBotTimePerLap = 300;  // s; the bad styles may never finish

/// Prints one line with a driver's state and decisions.
void LogDriver(RaceRun& race, size_t slot) {
  // Reads the driver's state without changing it, so logging doesn't alter the race.
  const vehicle_sim::QVAI_Main& driver = race.Driver(slot);
  const vehicle_sim::QVAICore& core = driver.qvaiCore;
  const auto point = static_cast<size_t>(core.waypointRaceIndex);
  const vehicle_sim::QVAI_WaypointInstance& path = driver.RaceTrack();
  const vehicle_sim::PathPoint& centre = path.qvaiWaypointSpeed[point].transform;
  // Projects the distance from the centre of the road onto its right-hand direction: positive is
  // right, negative is left. With the centre at x = 10 and right along x, a car at x = 8 is at -2.
  const auto offset = [&](const engine::Vec3& position) {
    return static_cast<double>(Dot(position - centre.position, centre.Right()));
  };
  // The line that the driver follows at this waypoint; its index picks one of several that are
  // stored for each point.
  const auto& line =
      path.qvaiWaypointNavigator[point].valuesList[static_cast<size_t>(core.used_navigatorPresetIndexPath)];
  std::printf(
      "%6.1f s, point %3d, %5.1f m right (line %5.1f), %3.0f of %3.0f km/h in gear %d, steers %5.2f (path %5.2f, "
      "sensors "
      "%5.2f, %5.2f), throttle %.2f, brake %.2f, sensors allow %5.2f, car at %4.1f m\n",
      race.Seconds(), core.waypointRaceIndex, offset(driver.GetObject().Position()), offset(line.originalPostion),
      core.rigidSpeed_kph, core.finalTargetSpeed, core.currentGear, core.steeringInput, core.navigatorSteeringInput,
      core.raycastSteeringInput, core.currentRaycastBrakeToSteering, core.throttleInput, core.brakeInput,
      core.rayCastParameter, core.hitVehicle ? core.hitVehicleDistance : 0);
}

/// Turns a car across the road, as if it had been hit.
void Spin(RaceRun& race, size_t slot) {
  engine::Object& car = race.Driver(slot).GetObject();
  // Odd slots turn by 100 degrees and even ones by 140 the other way, so successive spins leave
  // cars facing differently. Only the rotation is set here, not the position.
  car.SetRotation(car.Rotation() * engine::Quat::Euler(0, slot % 2 ? 100 : -140, 0));
}

// Lists the finishers in the order of Finished, then the cars with place 0, which have not
// finished, in the order of the grid. If slots 2 and 0 finish out of three, the rows show grid 3,
// 1 and 2.
void PrintResults(const RaceRun& race) {
  std::vector<size_t> order;
  for (const int slot : race.Finished()) order.push_back(static_cast<size_t>(slot));
  for (size_t slot = 0; slot < race.Results().size(); ++slot)
    if (race.Results()[slot].place == 0) order.push_back(slot);
  std::printf("%5s %4s  %-17s %8s %7s %9s %8s %7s %6s %6s %5s  %s\n", "place", "grid", "car", "time", "best",
              "overtakes", "contacts", "walls", "resets", "stood", "off", "laps");
  for (const size_t slot : order) {
    const RaceRun::Result& r = race.Results()[slot];
    std::printf("%5d %4zu  %-17s %8.2f %7.2f %9d %8d %7d %6d %6.1f %5.1f ", r.place, slot + 1, r.name.c_str(), r.time,
                r.bestLap, r.overtakes, r.contacts, r.wallHits, r.resets, r.longestStop, r.offRoadTime);
    for (const float lap : r.laps) std::printf(" %.2f", lap);
    std::puts("");
  }
}

// Indexed by the kind of an event, so the order must match that enumeration. Plot also writes
// these words into its records, where they tell the rows apart.
constexpr const char* kEvents[] = {"overtake", "contact", "touch", "off road", "reset"};

void PrintEvents(const RaceRun& race) {
  for (const RaceRun::Event& event : race.Events()) {
    std::printf("%6.1f s, car %zu: %s", event.seconds, event.slot + 1, kEvents[event.kind]);
    // Events without an impact speed use the short format, and printf ignores the surplus
    // argument.
    std::printf(event.impactSpeed > 0 ? " at %.0f km/h\n" : "\n", event.impactSpeed);
  }
}

/// Sums up several races in one line.
class Summary {
 public:
  // Takes in one race that has ended. The totals cover all cars, but the lap and finishing times
  // only those that finished.
  void Add(const RaceRun& race) {
    ++races_;
    // Starts above any real time, so that the first finisher replaces it.
    float first = 1e9f;
    float last = 0;
    for (const RaceRun::Result& car : race.Results()) {
      ++cars_;
      overtakes_ += car.overtakes;
      contacts_ += car.contacts;
      wallHits_ += car.wallHits;
      resets_ += car.resets;
      longestStop_ = std::max(longestStop_, car.longestStop);
      offRoad_ += car.offRoadTime;
      // Without a place there is no finishing time, and a best lap added here would make
      // AllFinished count the car as finished.
      if (car.place == 0) continue;
      bestLaps_.push_back(car.bestLap);
      first = std::min(first, car.time);
      last = std::max(last, car.time);
    }
    // Finishers at 95 s and 103.5 s add 8.5 s. With no finisher the difference is hugely negative,
    // and max turns it into 0.
    spread_ += std::max(0.0f, last - first);
    for (const RaceRun::Event& event : race.Events())
      hardContacts_ += event.kind == RaceRun::Event::contact && event.impactSpeed > kHardContact;
  }
  // Works because Add stores exactly one best lap for each finisher.
  bool AllFinished() const { return bestLaps_.size() == cars_; }
  void Print() {
    // Sorted for the median, which is why Print can't be const. With eight laps it takes index 4,
    // the upper of the two middle ones.
    std::ranges::sort(bestLaps_);
    // An average per race, so Add must have been called at least once. The contact figures are
    // halved on top of this, so that a contact that both cars have counted shows up once.
    const auto each = [&](auto sum) { return static_cast<double>(sum) / races_; };
    std::printf(
        "%zu of %zu finished, median best lap %.2f s, stood %.1f s at most; in a race: %.1f overtakes, %.1f contacts "
        "(%.1f hard), %.1f wall hits, %.1f resets, %.1f s off the road, %.1f s from first to last\n",
        bestLaps_.size(), cars_, bestLaps_.empty() ? 0 : bestLaps_[bestLaps_.size() / 2], longestStop_,
        each(overtakes_), each(contacts_) / 2, each(hardContacts_) / 2, each(wallHits_), each(resets_), each(offRoad_),
        each(spread_));
  }

 private:
  static constexpr float kHardContact = 15;  // km/h

  int races_ = 0;
  int overtakes_ = 0;
  int contacts_ = 0;
  int hardContacts_ = 0;
  int wallHits_ = 0;
  int resets_ = 0;
  size_t cars_ = 0;
  float longestStop_ = 0;  ///< s
  float offRoad_ = 0;      ///< s
  float spread_ = 0;       ///< s
  std::vector<float> bestLaps_;
};

/// Plots the cars' paths, the incidents and the gaps in the field.
bool Plot(RaceRun& race, float seconds, const std::string& file) {
  // The records lie beside the picture while the script draws it, and are deleted afterwards
  // whether or not that worked.
  const std::string records = file + ".csv";
  std::FILE* out = std::fopen(records.c_str(), "w");
  if (!out) return false;
  const vehicle_sim::QVAI_WaypointInstance& path = race.Driver(0).RaceTrack();
  for (size_t i = 0; i < path.qvaiWaypointSpeed.size(); ++i) {
    const vehicle_sim::PathPoint& point = path.qvaiWaypointSpeed[i].transform;
    // One row for each waypoint: its position on the ground, the direction to the right and half
    // the width, from which both edges of the road follow.
    std::fprintf(out, "road,%.2f,%.2f,%.3f,%.3f,%.2f\n", point.position.x, point.position.z, point.Right().x,
                 point.Right().z, path.raceWidths[i] / 2);
  }
  // The traces carry no time here, so it is counted up. The seconds passed in must therefore be
  // the interval at which the race recorded them.
  float time = 0;
  for (const auto& moment : race.Traces()) {
    for (size_t slot = 0; slot < moment.size(); ++slot) {
      const RaceRun::Trace& car = moment[slot];
      std::fprintf(out, "car,%.1f,%zu,%.2f,%.2f,%.1f,%.2f,%.1f\n", time, slot + 1, car.position.x, car.position.z,
                   car.distance, car.lateralOffset, car.speed);
    }
    time += seconds;
  }
  for (const RaceRun::Event& event : race.Events())
    std::fprintf(out, "%s,%.2f,%.2f\n", kEvents[event.kind], event.position.x, event.position.z);
  std::fclose(out);
  // Gives up after a minute, so a plotting script that hangs can't block the command.
  const bool isDrawn =
      engine::RunProgram({"tools/plot_race.py", records, file}, "", std::chrono::minutes(1)).has_value();
  std::remove(records.c_str());
  return isDrawn;
}

struct RaceOptions {
  std::string track = "LevelMap_GreenLands";
  std::string car;
  std::string plot;
  int cars = 8;
  int vehicleClass = 2;
  int loggedDriver = 0;  ///< 0: none
  int seeds = 1;
  int partLevel = 0;
  int spinInterval = 0;  ///< s; 0: never
  RaceRun::Options run;
};

// Options that depend on others are worked out after the parsing, because the arguments may come
// in any order.
RaceOptions ReadRaceOptions(Words words) {
  RaceOptions options;
  // Zero and, for the rank, -1 stand for "not given". The rank can't use 0 for this, since 0 is a
  // valid value.
  float frameRate = 0;
  float rank = -1;
  CommandLine line("./lab race");
  line.AddArgument("TRACK", "default: " + options.track, CommandLine::Text(options.track));
  line.Add({"--cars", "N", "size of the field", CommandLine::Number(options.cars, 1)});
  line.Add({"--class", "1..5", "vehicle class of the field", CommandLine::Number(options.vehicleClass, 1, 5)});
  line.Add({"--car", "NAME", "everybody drives this car", CommandLine::Text(options.car)});
  line.Add({"--laps", "N", "race length", CommandLine::Number(options.run.laps, 1)});
  line.Add({"--seed", "N", "random seed of the first race", CommandLine::Number(options.run.seed, 0)});
  line.Add({"--seeds", "N", "summarises this many races", CommandLine::Number(options.seeds, 1)});
  line.Add(
      {"--rank", "0..1", "all drivers are the best (0) or the slowest opponent (1)", CommandLine::Number(rank, 0, 1)});
  line.Add({"--player", "STYLE", "a bot drives the car on pole: clean, beginner, nobrake, throttle or wild",
            [&](const std::string& style) {
              // An unknown style leaves a null pointer, and the callback then returns false to
              // reject the argument.
              options.run.player = vehicle_sim::PlayerBot::FindStyle(style);
              return options.run.player != nullptr;
            }});
  line.Add({"--parts", "0..3", "upgrade level of all cars", CommandLine::Number(options.partLevel, 0, 3)});
  line.Add({"--frames", "N", "frames per second", CommandLine::Number(frameRate, 1)});
  line.Add({"--spin", "SECONDS", "spins a car at this interval", CommandLine::Number(options.spinInterval, 1)});
  line.Add({"--driver", "N", "logs this driver's decisions", CommandLine::Number(options.loggedDriver, 1)});
  line.Add({"--plot", "FILE.png", "plots the cars' paths and incidents", CommandLine::Text(options.plot)});
  line.ParseOrExit(words);
  if (rank >= 0) options.run.rank = rank;
  // 50 frames per second become steps of 0.02 s.
  if (frameRate > 0) options.run.frameTime = 1 / frameRate;
  // Traces are only asked for when there is something to plot.
  if (!options.plot.empty()) options.run.traceInterval = 0.2f;
  // The prefix may be left out: GreenLands becomes LevelMap_GreenLands.
  if (!options.track.starts_with("LevelMap_")) options.track = "LevelMap_" + options.track;
  // Needs the final number of laps, which may have followed --player on the command line.
  if (options.run.player) options.run.timeLimit = kBotTimePerLap * static_cast<float>(options.run.laps);
  return options;
}

/// Runs a race to its end, with the spins and the log that the options ask for.
void Finish(RaceRun& race, const RaceOptions& options) {
  // Counts the spins so far, which gives both the time of the next one and the car that it hits.
  int spins = 0;
  for (float next = 0; race.Step();) {
    // With an interval of 10 s, slot 0 spins just after 10 s and slot 1 after 20 s. In a field of
    // eight the ninth spin is slot 0's again.
    if (options.spinInterval > 0 && race.Seconds() > static_cast<float>(options.spinInterval * (spins + 1)))
      Spin(race, static_cast<size_t>(spins++ % options.cars));
    // The race steps far more often than it is logged: a line is due at the first step and then
    // every quarter of a second.
    if (options.loggedDriver == 0 || race.Seconds() < next) continue;
    next += 0.25f;
    // Drivers are numbered from 1 on the command line, slots from 0.
    LogDriver(race, static_cast<size_t>(options.loggedDriver - 1));
  }
}

}  // namespace

int RunRace(Words words) {
  RaceOptions options = ReadRaceOptions(words);
  tests::Paddock paddock;
  const auto levelMap = paddock.Track(options.track);
  // LogDriver would otherwise ask for a slot beyond the field.
  if (options.loggedDriver > options.cars) throw std::runtime_error("There is no such driver.");
  Summary summary;
  // Each race takes the next seed for both its field and its run, so race i can be repeated alone
  // with --seed set to the first seed plus i.
  for (int i = 0; i < options.seeds; ++i, ++options.run.seed) {
    const std::vector<RaceRun::Entrant> field = paddock.Field(options.cars, options.vehicleClass, options.run.seed,
                                                              options.car, tests::Paddock::AllParts(options.partLevel));
    RaceRun race(paddock.Resources(), paddock.Types(), levelMap, field, options.run);
    if (race.Count() == 0) return 1;
    Finish(race, options);
    summary.Add(race);
    if (options.loggedDriver > 0) PrintEvents(race);
    // The full table is for a single race; with several seeds the summary speaks for them.
    if (options.seeds == 1) PrintResults(race);
    if (!options.plot.empty() && !Plot(race, options.run.traceInterval, options.plot))
      throw std::runtime_error(options.plot + " can't be drawn");
  }
  summary.Print();
  // A car that runs out of time makes the command fail, so scripts can use the result.
  return summary.AllFinished() ? 0 : 1;
}

}  // namespace workshop
