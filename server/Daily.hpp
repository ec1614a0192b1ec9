#pragma once
#include "server/CommandContext.hpp"

namespace server {

/// Resets the daily counters if the player's last command was on another UTC day.
void StartDay(CommandContext& context);
/// Selects the reward groups that the check-in screen shows. A missed day or a completed streak starts the next group.
/// Until the player checks in, the streak goes on if the server's date proves to have been wrong.
void AssignCheckInGroups(CommandContext& context);

/// The achievement's first unclaimed tier, or null.
const records::AchievementConfig* TierInProgress(CommandContext& context, int achievementType);
/// Grants the reward of a tier that has been reached, `times` over, and marks it as claimed.
Outcome ClaimTier(CommandContext& context, const records::AchievementConfig& tier, records::AddPropertyReason reason,
                  int times);

}  // namespace server
