#pragma once
#include <functional>
#include <optional>

#include "vehicle_sim/controller/RaceValues.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace vehicle_sim {

/// A whole race without a picture, as fast as the machine allows: for tests, measurements and plots.
class RaceRun : private RaceGame {
 public:
  /// One car of the field; the first is the player's, whom a driver stands in for.
  struct Entrant {
    const Object* car = nullptr;  ///< a template with a QVAI_Main, or an inactive object
    float maximumSpeed_kph = 250;
    std::optional<RaceValues> values = {};  ///< what the race's tables say about it
  };
  struct Options {
    int laps = 3;
    uint64_t seed = 1;
    float frame = 0.02f;   ///< s
    float longest = 1800;  ///< s
    float trace = 0;       ///< s between two traces; 0: none
  };
  static void AddTypes(ComponentTypes& types);  ///< its own
  /// `types` must have those of physics and cars, too; `track` puts the level map into the world.
  RaceRun(Resources& resources, const ComponentTypes& types, const std::function<void(World&)>& track,
          const std::vector<Entrant>& field, const Options& options);

  /// What one car did.
  struct Result {
    std::string name;
    int place = 0;                ///< 0: it didn't finish
    float time = 0, bestLap = 0;  ///< s
    std::vector<float> laps;      ///< s, from the first crossing of the line on
    int overtakes = 0;            ///< places won between the start and the finish
    int contacts = 0;             ///< with other cars
    int touches = 0;              ///< of barriers
    int resets = 0;
    float slowest = 0;  ///< s that it stayed below 5 km/h at most
    float offRoad = 0;  ///< s beside the road
    float offPath = 0;  ///< of half the road's width, at most
  };
  /// Where a car was.
  struct Trace {
    Vec3 place;
    float metres = 0, speed = 0, target = 0, steer = 0, throttle = 0, brake = 0;  ///< km/h
  };

  bool Step();  ///< one frame; false when all have finished, or the time is over
  void Run() {
    while (Step()) {
    }
  }
  World& GetWorld() { return world_; }
  QVAI_SceneManager& Control() { return *control_; }
  QVAI_Main& Driver(size_t slot) { return *control_->Driver(slot); }
  size_t Count() const { return results_.size(); }
  float Seconds() const { return seconds_; }  ///< since the start
  bool AllFinished() const { return finished_.size() == results_.size(); }
  const std::vector<int>& Finished() const { return finished_; }   ///< slots in the order in which they came in
  const std::vector<Result>& Results() const { return results_; }  ///< by slot
  const std::vector<std::vector<Trace>>& Traces() const { return traces_; }  ///< for each moment, by slot

 private:
  class Bumps;

  void OneQVAIFinishRace(QVAI_Main& driver) override;
  void Watch();

  World world_;
  const Options options_;
  QVAI_SceneManager* control_ = nullptr;
  std::vector<Result> results_;
  std::vector<int> finished_, places_;
  std::vector<int> laps_;
  std::vector<float> slow_;
  std::vector<std::vector<Trace>> traces_;
  float seconds_ = 0, nextTrace_ = 0;
};

}  // namespace vehicle_sim
