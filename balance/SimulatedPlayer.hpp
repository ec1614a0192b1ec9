#pragma once
#include <filesystem>
#include <memory>
#include <optional>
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

/// A Monte Carlo simulation of a player's progression, for balancing the economy. It plays the story through the real
/// server commands and buys the sensible next thing. No race is simulated: medals are drawn at random from the skill
/// and the car's rating within its class.
class SimulatedPlayer {
 public:
  static constexpr int kMaxRaces = 5000;

  struct Style {
    double skill = 0.35;        ///< probability of gold with an average car
    double minutesPerDay = 60;  ///< including the time between races
    uint64_t seed = 1;
    bool watchesVideos = false;  ///< every rewarded video that a day offers
  };
  /// A progression event and the play time up to it.
  struct Milestone {
    int races;
    int day;
    double hours;
    std::string text;
  };

  SimulatedPlayer(std::shared_ptr<const tables::TableSet> tables, Style style);
  ~SimulatedPlayer();

  /// Plays until every event is completed and every car is owned. Returns false if the player gets stuck or takes too
  /// long; the last milestone says why.
  bool Play(int maxRaces = kMaxRaces);
  const records::PlayerData& Record() const { return player_; }
  const std::vector<Milestone>& Milestones() const { return milestones_; }
  /// When the last event of the story was completed; none if it wasn't.
  const std::optional<Milestone>& StoryEnd() const { return storyEnd_; }
  int LongestDrySpell() const { return longestDrySpell_; }  ///< most consecutive races without anything new
  int LongestGrind() const { return longestGrind_; }        ///< most consecutive replays before the story continued

 private:
  enum Medal { kNone, kGold, kSilver, kBronze };

  void StartDay();
  void Claim();
  void SpinWheel();
  void WatchOffers();
  bool DoubleAchievement(records::AchievementType type);
  bool Watch(records::ConsumeModuleType kind, int id);
  void Race(const records::RaceEventConfig& event, const records::VehicleConfig& car);
  Medal DrawMedal(const records::RaceEventConfig& event, const records::VehicleConfig& car);

  /// The first unlocked event that isn't completed, or else a recent one, to grind cash and experience.
  const records::RaceEventConfig* ChooseEvent();
  bool IsChapterOpen(int chapter) const;
  bool IsStoryDone() const;
  bool IsCompleted(const records::RaceEventConfig& event) const;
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

  void AddMilestone(const std::string& text);

  /// Runs one server command. Returns false if it is rejected.
  template <class Request, class Response, class Command>
  bool Execute(Command command, const Request& request, Response& response);

  const std::shared_ptr<const tables::TableSet> tables_;
  const Style style_;
  std::vector<const records::RaceEventConfig*> story_;
  engine::Random random_;
  engine::Clock clock_;
  std::filesystem::path folder_;  ///< of the server's database
  std::unique_ptr<server::Game> game_;
  records::PlayerData player_;  ///< copy of the server's record
  int races_ = 0;
  int day_ = 0;
  int drySpell_ = 0;
  int longestDrySpell_ = 0;
  int grind_ = 0;
  int longestGrind_ = 0;
  int level_ = 1;
  double minutes_ = 0;
  double minutesToday_ = 0;
  std::vector<Milestone> milestones_;
  std::optional<Milestone> storyEnd_;
};

}  // namespace balance
