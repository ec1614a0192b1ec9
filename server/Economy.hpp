#pragma once
#include "server/Turn.hpp"

/// Balances, rewards, prices and achievements: what nearly every command changes.
namespace server {

using Rewards = records::OrderedMap<records::ItemAmount>;

int64_t AddUpTo(int64_t a, int64_t b);  ///< stays at the highest number; both from 0 up
int64_t MultiplyUpTo(int64_t a, int64_t b);

/// A balance for a currency (items 101 to 108), else what the bag holds.
int64_t AmountOf(const records::PlayerData& player, int item);
void SetAmount(records::PlayerData& player, int item, int64_t amount);
bool IsCurrency(int item);
void Add(Turn& turn, int item, int64_t amount);

/// Writes all eight balances into the map of a message.
template <class Entry>
void WriteBalances(const records::PlayerData& player, records::OrderedMap<Entry>& to) {
  for (int item = records::Cash; item <= records::VehicleTuningToken; ++item)
    records::EntryOf(to, item).set_value(AmountOf(player, item));
}
protocol::SyncProperty_Server2Client BalancesOf(const records::PlayerData& player);

/// Gives the player `times` what a row of a table lists, and shows it.
void Grant(Turn& turn, records::AddPropertyReason reason, const Rewards& rewards, int64_t times = 1);
/// Takes a price, or refuses and takes nothing.
Outcome Spend(Turn& turn, int item, int64_t amount);
/// Sets a balance by hand, or adds to it: "Cash", "5000".
Outcome CorrectBalance(Turn& turn, const std::string& currency, const std::string& number, bool add);

records::AchievementInfo& AchievementOf(Turn& turn, records::AchievementType type);
void Count(Turn& turn, records::AchievementType type, int64_t amount = 1);
/// Level, cars, customised and upgraded cars are achievements that follow from the record.
void UpdateAchievements(Turn& turn);

}  // namespace server
