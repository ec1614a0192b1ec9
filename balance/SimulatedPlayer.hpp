#pragma once
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Clock.hpp"
#include "engine/core/Random.hpp"
#include "records/Enumerations.hpp"
#include "records/PBData.pb.h"
#include "tables/TableSet.hpp"

namespace server {
struct Game;
}

namespace balance {

/// Plays the story on a game server of its own, spends money on the sensible next thing, and never watches a video. The
/// road that is left behind shows how long each car, chapter and level takes with the present tables. Nothing is
/// driven: medals are drawn, by skill and by how good the car is among those of its class.
class SimulatedPlayer {
 public:
  struct Style {
    double skill = 0.35;      ///< share of gold medals with an average car
    double minutesADay = 60;  ///< in races and between them
    uint64_t seed = 1;
  };
  /// Something reached, and what had been played by then.
  struct Milestone {
    int races, day;
    double hours;
    std::string text;
  };

  SimulatedPlayer(std::shared_ptr<const tables::TableSet> tables, Style style);
  ~SimulatedPlayer();

  /// Plays until every event has been driven and every car is owned. False when the road ends before, or goes on and
  /// on; the last milestone then tells where.
  bool Play();
  const std::vector<Milestone>& Road() const { return road_; }
  int LongestWait() const { return longestWait_; }  ///< races in a row that brought nothing new
  int MostRepeats() const { return mostRepeats_; }  ///< races in a row on known events, until the story went on

 private:
  enum Medal { kNone, kGold, kSilver, kBronze };

  void StartDay();
  void Claim();
  void SpinWheel();
  void Race(const records::RaceEventConfig& event, const records::VehicleConfig& car);
  Medal DrawMedal(const records::RaceEventConfig& event, const records::VehicleConfig& car);

  /// What a player does next: the first open event that was never driven, else any, in the hope of money or experience.
  const records::RaceEventConfig* ChooseEvent();
  bool IsChapterOpen(int chapter) const;
  bool IsStoryDone() const;
  bool IsDriven(const records::RaceEventConfig& event) const;
  const records::VehicleConfig* CarFor(const records::RaceEventConfig& event) const;

  void Spend();
  bool Buy(records::ConsumeModuleType kind, int id);
  void BuyParts(const records::VehicleConfig& car, int64_t budget);
  void BuyCash(int64_t amount);
  const records::VehicleConfig* WantedCar() const;

  bool Owns(int car) const;
  bool HasPart(const records::VehicleUpgradeConfig& part) const;
  int Level() const;
  /// The garage's rating of a car, up to 1000.
  double Rating(const records::VehicleConfig& car, bool withBoughtParts) const;

  void Reach(const std::string& text);

  /// Sends one command as the client would. False when the server refuses.
  template <class Request, class Answer, class Command>
  bool Ask(Command command, const Request& request, Answer& answer);

  const std::shared_ptr<const tables::TableSet> tables_;
  const Style style_;
  std::vector<const records::RaceEventConfig*> story_;
  engine::Random random_;
  engine::Clock clock_;
  std::filesystem::path folder_;  ///< of the server's database
  std::unique_ptr<server::Game> game_;
  records::PlayerData player_;  ///< as the server has it
  int races_ = 0, day_ = 0, wait_ = 0, longestWait_ = 0, repeats_ = 0, mostRepeats_ = 0, level_ = 1;
  double minutes_ = 0, minutesToday_ = 0;
  std::vector<Milestone> road_;
};

}  // namespace balance
