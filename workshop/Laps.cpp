/*
 * Lets every car of the tables drive two laps alone on each track that has a level map. Results go
 * to standard output as comma-separated lines, failures to standard error, so the table stays
 * intact when it is redirected.
 */
#include <cstdio>

#include "tests/Paddock.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

/// One line for two laps that the car drives alone, as an average opponent would; false when it doesn't get round.
static bool DriveAlone(tests::Paddock& paddock, const std::string& track, const std::string& car) {
  using vehicle_sim::RaceRun;
  RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track(track), paddock.Field(1, 0, 1, car), {.laps = 2});
  std::vector<double> times, speeds;
  while (race.Step()) {
    // Goes on stepping until the lap count has grown, so each lap adds one time and one speed.
    if (race.Results()[0].laps.size() == times.size()) continue;
    times.push_back(race.Seconds());
    speeds.push_back(race.Driver(0).qvaiCore.rigidSpeed_kph);
  }
  if (times.size() != 2 || race.Results()[0].resets > 0) return false;
  // The times count from the start of the race: 95.2 and 183.0 s are printed as laps of 95.2 and
  // 87.8 s. The speed is the one at the end of the first lap.
  std::printf("%s,%s,%.1f,%.1f,%.0f\n", track.c_str(), car.c_str(), times[0], times[1] - times[0], speeds[0]);
  return true;
}

int DriveLaps(Words /*words*/) {
  tests::Paddock paddock;
  int failures = 0;
  std::puts("Track,Car,FirstLap,NextLap,LineSpeed");
  for (const records::LevelMapConfig& track : paddock.Tables().Of<records::LevelMapConfig>().List()) {
    if (!paddock.Resources().Has<engine::Template>("Prefabs/GameSystem/LevelMap/" + track.prefabname())) continue;
    for (const records::VehicleConfig& car : paddock.Tables().Of<records::VehicleConfig>().List()) {
      if (DriveAlone(paddock, track.prefabname(), car.prefabname())) continue;
      std::fprintf(stderr, "%s doesn't get round %s by itself\n", car.prefabname().c_str(), track.prefabname().c_str());
      ++failures;
    }
  }
  return failures > 0;
}

}  // namespace workshop
