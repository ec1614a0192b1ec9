#pragma once
#include "records/Enumerations.hpp"
#include "tests/Paddock.hpp"

namespace workshop {

/// Headless races between the game's own tables, cars and tracks, driven by PlayerBot: the measurements behind
/// `./lab medals` and `./lab targets`.
class RaceTrials {
 public:
  using Car = records::VehicleConfig;
  using Track = records::LevelMapConfig;
  using Event = records::RaceEventConfig;
  using RaceRun = vehicle_sim::RaceRun;

  struct Setup {
    const Track* track;
    std::vector<RaceRun::Entrant> field;
    const char* style = nullptr;  ///< of the bot in the first car; null leaves that car to the AI
    int laps = 1;
    uint64_t seed = 1;
    std::optional<float> rank = {};  ///< see RaceRun::Options
  };
  /// What the first car achieved. One that gives up or gets stuck is scored at the time limit.
  struct Score {
    float time = 0;             ///< s
    float averageSpeed = 0;     ///< km/h
    float finishLineSpeed = 0;  ///< km/h
    int place = 0;              ///< last when it didn't finish
    RaceRun::Result result;
  };
  /// Runs until the first car has finished.
  Score Run(const Setup& setup);
  /// `event` as the game sets it up, with the player in its reference car.
  Score RunEvent(const Event& event, const char* style, int partLevel, uint64_t seed, bool withOpponents);

  /// Puts the player on pole, and matches the opponents to that car as the game does in this chapter.
  static void Enter(const RaceRun::Entrant& player, std::vector<RaceRun::Entrant>& field, int chapter);

  /// The car that an event's medals are set for: the prescribed one, or the cheapest that it admits.
  const Car& ReferenceCar(const Event& event) const;
  std::vector<const Car*> CarsByClassAndPrice() const;
  /// Those whose level map has been built and whose name contains `filter`.
  std::vector<const Track*> Tracks(const std::string& filter = {});
  const auto& Events() const { return paddock.Tables().Of<Event>().List(); }

  tests::Paddock paddock;
};

inline records::RaceMode ModeOf(const records::RaceEventConfig& event) {
  return static_cast<records::RaceMode>(event.racemode());
}

}  // namespace workshop
