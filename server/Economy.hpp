#pragma once
#include "server/CommandContext.hpp"

/// Currency balances, the item bag, rewards, prices and achievement progress.
namespace server {

using Rewards = records::OrderedMap<records::ItemAmount>;

int64_t SaturatingAdd(int64_t a, int64_t b);  ///< clamps to INT64_MAX on overflow
int64_t SaturatingMultiply(int64_t a, int64_t b);

/// The balance of a currency (items 101 to 108), or the amount of any other item in the bag.
int64_t AmountOf(const records::PlayerData& player, int item);
void SetAmount(records::PlayerData& player, int item, int64_t amount);
bool IsCurrency(int item);
void AddItem(CommandContext& context, int item, int64_t amount);

/// Writes all eight balances into a message's map field.
template <class Entry>
void WriteBalances(const records::PlayerData& player, records::OrderedMap<Entry>& to) {
  for (int item = records::Cash; item <= records::VehicleTuningToken; ++item)
    records::EntryOf(to, item).set_value(AmountOf(player, item));
}
protocol::SyncProperty_Server2Client BalancesOf(const records::PlayerData& player);

/// Whether Grant has an effect for this item.
bool IsGrantable(const tables::TableSet& tables, int item);
/// Grants `rewards`, multiplied by `times`, and queues the push that shows them. Opens random boxes and pays level-ups.
void Grant(CommandContext& context, records::AddPropertyReason reason, const Rewards& rewards, int64_t times = 1);
/// Deducts a price. Rejects, and changes nothing, if the player can't afford it.
Outcome Spend(CommandContext& context, int item, int64_t amount);
/// Sets a balance, or adds to it, from the text arguments of an admin command: "Cash", "5000".
Outcome AdjustBalance(CommandContext& context, const std::string& currency, const std::string& number, bool add);

records::AchievementInfo& AchievementOf(CommandContext& context, records::AchievementType type);
void AddAchievementProgress(CommandContext& context, records::AchievementType type, int64_t amount = 1);
/// Recomputes the achievements that are derived from the record: level, owned, customised and upgraded cars.
void UpdateAchievements(CommandContext& context);

}  // namespace server
