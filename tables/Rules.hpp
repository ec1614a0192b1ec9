#pragma once
#include <string>
#include <vector>

#include "engine/core/Random.hpp"
#include "records/Enumerations.hpp"
#include "records/PBData.pb.h"
#include "tables/TableSet.hpp"

// Game rules, shared by client and server. Most are derived from the tables. Downloaded ones may not have passed this
// build's validation, so every function copes with missing rows.
namespace tables {

/// Whether a car's camber, ride height or rim size can be set so far from its own: a fraction of the range in the
/// table.
bool IsAdjustment(float offset);

/// A licence plate has 1 to 8 of these characters.
constexpr int kMaxPlateLength = 8;
constexpr std::string_view kPlateCharacters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890";

struct LevelProgress {
  int level = 1;
  int64_t gained = 0;  ///< experience within the level
  int64_t size = 0;    ///< experience from this level to the next; 0 at the last one
};
LevelProgress LevelAt(const TableSet& tables, int64_t experience);
/// The level that the player's experience has reached, from 1.
int LevelOf(const TableSet& tables, const records::PlayerData& player);
/// How far an amount in a random box varies up and down; a round figure, more so for larger amounts.
int64_t BoxOffset(int64_t amount, int percent);

/// The lengths of the two check-in series in days, always above 0.
int MaxContinuousCheckInDays(const TableSet& tables);
int MaxTotalCheckInDays(const TableSet& tables);

/// Distinct random names for one race's drivers. If the table runs out, names repeat with a number: "Turbo Nan 2".
std::vector<std::string> DrawNickNames(const TableSet& tables, int count, engine::Random& random);

/// The refusal of a purchase beyond its daily limit.
constexpr const char* kOfferIsUsedUp = "This offer is used up for today.";

/// The player's record counts the day's videos by kind of pay button. The same map counts the purchases of each offer
/// with a daily limit, under this key.
constexpr int OfferKey(records::ConsumeModuleType kind, int row) {
  constexpr int kRoomForKinds = 100;
  return row * kRoomForKinds + static_cast<int>(kind);
}

/// The appearance and limits of a type of pay button; null without a row.
const records::ConsumeModuleConfig* FindPayButton(const TableSet& tables, records::ConsumeModuleType type);

/// The first active tier whose goal is above `claimed`. Null once the last tier is claimed: the achievement is
/// complete.
const records::AchievementConfig* TierInProgress(const TableSet& tables, records::AchievementType type,
                                                 int64_t claimed);

/// The medal that a run earns: 1 gold, 2 silver, 3 bronze, 0 none. Reaching a limit exactly counts.
int MedalOf(const records::RaceEventConfig& event, const records::RaceEventInfo& run);

}  // namespace tables
