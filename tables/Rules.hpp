#pragma once
#include <string>
#include <vector>

#include "engine/core/Random.hpp"
#include "records/Enumerations.hpp"
#include "records/PBData.pb.h"
#include "tables/TableSet.hpp"

// What screens, races and the server ask of the rows beyond a look-up. Tables may come from a content server without
// having passed this build's checks, so each answer is sound also when a row is missing.
namespace tables {

/// The level that the player's experience has reached, from 1.
int LevelOf(const TableSet& tables, const records::PlayerData& player);

/// The lengths of the two check-in series in days, always above 0.
int MaxContinuousCheckInDays(const TableSet& tables);
int MaxTotalCheckInDays(const TableSet& tables);

/// Different names for the cars of one race. When the table has too few, they come again with a number: "Turbo Nan 2".
std::vector<std::string> DrawNickNames(const TableSet& tables, int count, engine::Random& random);

/// The look and the limits of a kind of pay button. Without a row this is logged, and the button stays hidden.
const records::ConsumeModuleConfig* FindPayButton(const TableSet& tables, records::ConsumeModuleType type);

/// The first tier whose goal lies above what the player has claimed. None when the last one has been claimed, even if
/// it was the only one: the achievement is then completed.
const records::AchievementConfig* TierInProgress(const TableSet& tables, records::AchievementType type,
                                                 int64_t claimed);

/// The medal that a run earns: 1 gold, 2 silver, 3 bronze, 0 none. Reaching a limit exactly counts.
int MedalOf(const records::RaceEventConfig& event, const records::RaceEventInfo& run);

}  // namespace tables
