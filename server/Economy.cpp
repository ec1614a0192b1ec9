#include "server/Economy.hpp"

#include <limits>
#include <set>

#include "server/Texts.hpp"
#include "tables/Rules.hpp"

namespace server {

using records::EntryOf;
using records::PlayerData;

int64_t AddUpTo(int64_t a, int64_t b) {
  int64_t sum = 0;
  return __builtin_add_overflow(a, b, &sum) ? std::numeric_limits<int64_t>::max() : sum;
}

int64_t MultiplyUpTo(int64_t a, int64_t b) {
  int64_t product = 0;
  return __builtin_mul_overflow(a, b, &product) ? std::numeric_limits<int64_t>::max() : product;
}

/// A currency's number is also that of its field.
static const google::protobuf::FieldDescriptor* BalanceField(int item) {
  return IsCurrency(item) ? records::BasicData::descriptor()->FindFieldByNumber(item) : nullptr;
}

bool IsCurrency(int item) {
  return item != records::None && records::PropertyType_IsValid(item);
}

int64_t AmountOf(const PlayerData& player, int item) {
  const records::BasicData& balances = player.basicdata();
  if (const auto* field = BalanceField(item)) return balances.GetReflection()->GetInt64(balances, field);
  return records::ValueOf(player.itembagdata().mapiteminfo().infomap(), item).amount();
}

void SetAmount(PlayerData& player, int item, int64_t amount) {
  if (const auto* field = BalanceField(item)) {
    records::BasicData& balances = *player.mutable_basicdata();
    return balances.GetReflection()->SetInt64(&balances, field, amount);
  }
  auto& bag = *player.mutable_itembagdata()->mutable_mapiteminfo()->mutable_infomap();
  if (amount == 0) {
    records::Erase(bag, item);
    return;
  }
  records::ItemInfo& held = *EntryOf(bag, item).mutable_value();
  held.set_itemid(item);
  held.set_amount(amount);
}

void Add(Turn& turn, int item, int64_t amount) {
  SetAmount(turn.Player(), item, AddUpTo(AmountOf(turn.Player(), item), amount));
  if (IsCurrency(item)) return;
  auto& bag = *turn.Player().mutable_itembagdata()->mutable_mapiteminfo()->mutable_infomap();
  records::ItemInfo& held = *EntryOf(bag, item).mutable_value();
  if (!held.firstgettimestamp()) held.set_firstgettimestamp(turn.now);
}

protocol::SyncProperty_Server2Client BalancesOf(const PlayerData& player) {
  protocol::SyncProperty_Server2Client push;
  push.set_userid(player.id());
  WriteBalances(player, *push.mutable_propertyvalue());
  *push.mutable_latestbasicdata() = player.basicdata();
  return push;
}

/// An amount in a random box lies anywhere between `percent` less and `percent` more.
static int64_t Vary(engine::Random& random, int64_t amount, int percent) {
  percent = std::clamp(percent, 0, 100);
  const int64_t offset = amount / 100 * percent + amount % 100 * percent / 100;
  const uint64_t number = static_cast<uint64_t>(random.Next()) << 31 ^ random.Next();
  return amount - offset + static_cast<int64_t>(number % (2 * static_cast<uint64_t>(offset) + 1));
}

namespace {

/// One reward on its way into the record.
struct Delivery {
  Turn& turn;
  records::AddPropertyReason reason;
  const records::RandomBoxConfig* box = nullptr;  ///< the reward is what it held

  void Hand(const Rewards& rewards, int64_t times) {
    // The experience screen counts every line of its push as experience. What lies in a box is shown as one.
    const bool isApart = !box;
    if (isApart) Hand(rewards, times, [](int item) { return item != records::Experience; });
    const int level = tables::LevelOf(*turn.tables, turn.Player());
    Hand(rewards, times, [&](int item) { return item == records::Experience || !isApart; });
    const int newLevel = tables::LevelOf(*turn.tables, turn.Player());
    for (const records::GradeConfig& row : turn.Table<records::GradeConfig>().List())
      if (row.id() > level && row.id() <= newLevel) Grant(turn, records::ELevelUp, row.rewarddic());
  }

 private:
  void Hand(const Rewards& rewards, int64_t times, const std::function<bool(int item)>& belongs) {
    std::vector<records::ItemInfo> lines;
    for (const records::ItemAmount& reward : rewards) {
      if (!belongs(reward.key()) || reward.value() <= 0) continue;
      records::ItemInfo& line = lines.emplace_back();
      line.set_itemid(reward.key());
      line.set_amount(MultiplyUpTo(Amount(reward), times));
      line.set_getreason(reason);
      line.set_showinggroup(box ? 1 : 0);
      line.set_sourceitemid(box ? box->id() : 0);
      if (Keeps(reward.key())) Add(turn, reward.key(), line.amount());
    }
    if (lines.empty()) return;
    turn.Show(reason, lines);
    if (box) return;  // a box inside a box stays closed
    for (const records::ItemInfo& line : lines)
      if (const auto* found = turn.Find<records::RandomBoxConfig>(line.itemid()))
        Delivery{turn, records::ERandomBox, found}.Hand(found->rewarddic(), line.amount());
  }

  int64_t Amount(const records::ItemAmount& reward) const {
    if (!box) return reward.value();
    return Vary(turn.game.random, reward.value(), records::ValueOf(box->offsetpercentdic(), reward.key()));
  }

  bool Keeps(int item) const {
    if (IsCurrency(item) || turn.Find<records::VehicleUpgradeConfig>(item)) return true;
    const records::ItemConfig* row = turn.Find<records::ItemConfig>(item);
    return row && row->isrewardaddtoitembag();
  }
};

}  // namespace

void Grant(Turn& turn, records::AddPropertyReason reason, const Rewards& rewards, int64_t times) {
  Delivery{turn, reason}.Hand(rewards, times);
}

Outcome Spend(Turn& turn, int item, int64_t amount) {
  const int64_t held = AmountOf(turn.Player(), item);
  if (amount < 0) return Refuse("This isn't for sale.");
  if (held < amount) {
    const bool isCoin = item == records::Coin;
    return Refuse("You don't have enough for this.", item == records::Cash ? records::CashNoEnough
                                                     : isCoin              ? records::CoinNoEnought
                                                                           : records::Error);
  }
  if (amount > 0) SetAmount(turn.Player(), item, held - amount);
  return {};
}

Outcome CorrectBalance(Turn& turn, const std::string& currency, const std::string& number, bool add) {
  records::PropertyType item = records::None;
  int64_t amount = 0;
  if (!records::PropertyType_Parse(currency, &item) || !IsCurrency(item) || !ReadWhole(number, amount))
    return Refuse("Expected the name of a balance and a whole number.");
  if (add) amount = AddUpTo(AmountOf(turn.Player(), item), amount);
  if (amount < 0) return Refuse("A balance can't be below 0.");
  SetAmount(turn.Player(), item, amount);
  return {};
}

records::AchievementInfo& AchievementOf(Turn& turn, records::AchievementType type) {
  const int number = static_cast<int>(type);
  auto& all = *turn.Player().mutable_achievementdata()->mutable_mapachievementinfo()->mutable_infomap();
  records::AchievementInfo& achievement = *EntryOf(all, number).mutable_value();
  achievement.set_achievementtype(number);
  return achievement;
}

void Count(Turn& turn, records::AchievementType type, int64_t amount) {
  records::AchievementInfo& achievement = AchievementOf(turn, type);
  achievement.set_currentcondition(AddUpTo(achievement.currentcondition(), amount));
}

static bool IsCustomised(const records::VehicleInfo& car) {
  return car.inusingpaintingid() || car.frontcamberstartangle() || car.rearcamberstartangle() ||
         car.frontspringdistance() || car.rearspringdistance() || car.frontwheelscale() || car.rearwheelscale();
}

void UpdateAchievements(Turn& turn) {
  using records::AchievementType;
  const records::PlayerVehicleData& garage = turn.Player().playervehicledata();
  const auto& cars = garage.ownedvehicleinfomap().infomap();
  int64_t customised = 0;
  for (const auto& car : cars) customised += IsCustomised(car.value());
  if (customised == 0 && !garage.inusinglicenseplate().empty()) customised = 1;  // one plate for all cars
  std::set<int> upgraded;
  for (const auto& item : turn.Player().itembagdata().mapiteminfo().infomap())
    if (const auto* part = turn.Find<records::VehicleUpgradeConfig>(item.key())) upgraded.insert(part->vehicleid());

  const auto reach = [&](AchievementType type, int64_t present) {
    AchievementOf(turn, type).set_currentcondition(present);
  };
  reach(AchievementType::ReachLevel, tables::LevelOf(*turn.tables, turn.Player()));
  reach(AchievementType::OwnVehicleCount, cars.size());
  reach(AchievementType::CustomVehicleCount, customised);
  reach(AchievementType::UpgradeVehicleCount, static_cast<int64_t>(upgraded.size()));
}

}  // namespace server
