#pragma once
#include "server/Turn.hpp"

namespace server {

/// Begins the counts of a new day when the player's last command was on another one.
void StartDay(Turn& turn);
/// Gives the player the rows that the check-in screen shows: a new series after a missed day or a full one.
void AssignCheckInGroups(Turn& turn);

/// The first step of an achievement that isn't claimed yet, or null.
const records::AchievementConfig* TierInProgress(Turn& turn, int achievementType);
/// Pays a step that has been reached, and goes on to the next.
Outcome ClaimTier(Turn& turn, const records::AchievementConfig& tier, records::AddPropertyReason reason, int times);

}  // namespace server
