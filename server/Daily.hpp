#pragma once
#include "server/CommandContext.hpp"

namespace server {

/// Resets the daily counters if the player's last command was on another UTC day.
void StartDay(CommandContext& context);
/// Brings streak and reward groups up to date: a missed day or a completed streak starts the next group. Until the
/// player checks in, only the client's view of his record gets this, so that a start with a wrong date ends no streak.
void UpdateCheckIn(const tables::TableSet& tables, records::CheckInData& days, int64_t now);

/// The achievement's first unclaimed tier, or null.
const records::AchievementConfig* TierInProgress(CommandContext& context, int achievementType);
/// Grants the reward of a tier that has been reached, `times` over, and marks it as claimed.
Outcome ClaimTier(CommandContext& context, const records::AchievementConfig& tier, records::AddPropertyReason reason,
                  int times);

}  // namespace server
