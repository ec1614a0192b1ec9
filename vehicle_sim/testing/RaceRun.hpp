#pragma once
#include <functional>
#include <optional>

#include "vehicle_sim/controller/RaceValues.hpp"
#include "vehicle_sim/race/PlayerBot.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace vehicle_sim {

/// Runs a whole race headless and as fast as possible, for tests, measurements and plots.
class RaceRun : private RaceGame {
 public:
  /// One car of the field. The first is the player's.
  struct Entrant {
    const Object* car = nullptr;  ///< a template with a QVAI_Main, or an inactive object
    float maximumSpeed_kph = 250;
    std::optional<RaceValues> values = {};  ///< values from the tables
    float matchedPartsShare = 0;            ///< see QVAI_VehicleSettings
  };
  struct Options {
    int laps = 3;
    uint64_t seed = 1;
    float frameTime = 0.02f;         ///< s
    float timeLimit = 1800;          ///< s
    float traceInterval = 0;         ///< s between trace samples; 0 records none
    std::optional<float> rank = {};  ///< of all drivers, from 0 (the best opponent) to 1; default: by grid position
    /// A bot drives the first car with the game's driving assist. Without a style that car is the best opponent.
    const PlayerBot::Style* player = nullptr;
  };
  static void AddTypes(ComponentTypes& types);  ///< registers the runner's own components
  /// `types` must also include the physics and vehicle components. `track` instantiates the level map.
  RaceRun(Resources& resources, const ComponentTypes& types, const std::function<void(World&)>& track,
          const std::vector<Entrant>& field, const Options& options);

  /// The statistics of one car.
  struct Result {
    std::string name;
    int place = 0;            ///< 0 when it didn't finish
    float time = 0;           ///< s
    float bestLap = 0;        ///< s
    std::vector<float> laps;  ///< lap times in s, from the first line crossing on
    int overtakes = 0;        ///< not counting the start phase
    int overtaken = 0;
    int contacts = 0;  ///< with other cars
    int wallHits = 0;  ///< barrier contacts
    int resets = 0;
    float longestStop = 0;         ///< longest time below 5 km/h, s
    float offRoadTime = 0;         ///< s
    float maxLateralFraction = 0;  ///< largest lateral offset, as a fraction of the half road width
    float duelTime = 0;            ///< s with another car within 30 m
    float longestOutOfBounds = 0;  ///< s outside the barriers, under the road or on its roof
    float largestResetGain = 0;    ///< m by which a reset put it ahead of where it last was on the track
  };
  /// An incident, for plots and logs.
  struct Event {
    enum Kind { overtake, contact, wallHit, offRoad, reset } kind;
    size_t slot;
    float seconds;  ///< since the start
    Vec3 position;
    float impactSpeed = 0;  ///< closing speed along the contact normal, km/h
  };
  /// One sample of a car's motion.
  struct Trace {
    Vec3 position;
    float distance = 0;       ///< m from the start line
    float lateralOffset = 0;  ///< m to the right of the centre line
    float speed = 0;          ///< km/h
  };

  Controls controls;  ///< player input for the first car; used when its autopilot is off

  bool Step();  ///< runs one frame; false when all cars have finished or the time limit is reached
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
  bool OpponentsFinished() const { return finished_.size() + (results_[0].place == 0 ? 1 : 0) == results_.size(); }
  const std::vector<int>& Finished() const { return finished_; }             ///< slots in finishing order
  const std::vector<Result>& Results() const { return results_; }            ///< by slot
  const std::vector<std::vector<Trace>>& Traces() const { return traces_; }  ///< indexed by sample, then slot
  const std::vector<Event>& Events() const { return events_; }

 private:
  class CollisionCounter;

  Controls VehicleControls() const override { return controls; }
  void OneQVAIFinishRace(QVAI_Main& driver) override;
  void Observe();
  void ObserveCar(size_t slot);
  void ObserveBounds(size_t slot);
  void PressKeys();
  void CountOvertakes();
  void Record(Event::Kind kind, size_t slot, float impactSpeed = 0);

  World world_;
  const Options options_;
  QVAI_SceneManager* control_ = nullptr;
  std::vector<Result> results_;
  std::vector<int> finished_;
  struct CarTracking {
    float slow = 0;  ///< s spent below 5 km/h without a break
    bool isOffRoad = false;
    TrackPosition position = {};
    TrackPosition lastInBounds = {};
    float outOfBounds = 0;    ///< s
    std::vector<bool> leads;  ///< by slot: this car was the last of the two to be clear ahead
  };
  std::vector<CarTracking> tracking_;
  std::vector<Event> events_;
  std::vector<std::vector<Trace>> traces_;
  float seconds_ = 0;
  std::optional<PlayerBot> bot_;
};

}  // namespace vehicle_sim
