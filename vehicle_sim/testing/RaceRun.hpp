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
    float frameTime = 0.02f;  ///< s
    float timeLimit = 1800;   ///< s
    float traceInterval = 0;  ///< s between two traces; 0: none
    float skill = 0;          ///< of all drivers, 1 as the autopilot; 0: as opponents have it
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
    int overtakes = 0;            ///< cars that it got clear ahead of, once the start is over
    int contacts = 0;             ///< with other cars
    int wallHits = 0;             ///< of barriers
    int resets = 0;
    float longestStop = 0;         ///< s that it stayed below 5 km/h at most
    float offRoadTime = 0;         ///< s beside the road
    float maxLateralFraction = 0;  ///< of half the road's width, at most
  };
  /// What is worth a closer look.
  struct Event {
    enum Kind { overtake, contact, wallHit, offRoad, reset } kind;
    size_t slot;
    float seconds;  ///< since the start
    Vec3 position;
    float impactSpeed = 0;  ///< of a contact: km/h at which the two met
  };
  /// Where a car was.
  struct Trace {
    Vec3 position;
    float distance = 0;       ///< since the line
    float lateralOffset = 0;  ///< m to the right of the road's middle
    float speed = 0;          ///< km/h
  };

  Controls controls;  ///< of the first car's player, once its driver is told to leave the car to one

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
  const std::vector<Event>& Events() const { return events_; }

 private:
  class Bumps;

  Controls VehicleControls() const override { return controls; }
  void OneQVAIFinishRace(QVAI_Main& driver) override;
  void Watch();
  void WatchCar(size_t slot);
  void WatchDuels();
  void Note(Event::Kind kind, size_t slot, float force = 0);

  World world_;
  const Options options_;
  QVAI_SceneManager* control_ = nullptr;
  std::vector<Result> results_;
  std::vector<int> finished_;
  struct Watched {
    float slow = 0;  ///< s that it has been below 5 km/h
    bool isOffRoad = false;
    std::vector<bool> leads;  ///< by slot: it was the last of the two to be clear ahead
  };
  std::vector<Watched> watched_;
  std::vector<Event> events_;
  std::vector<std::vector<Trace>> traces_;
  float seconds_ = 0;
};

}  // namespace vehicle_sim
