#include "server/Economy.hpp"

#include <limits>
#include <set>

#include "engine/core/Text.hpp"
#include "tables/Rules.hpp"

namespace server {

using records::EntryOf;
using records::PlayerData;

int64_t SaturatingAdd(int64_t a, int64_t b) {
  int64_t sum = 0;
  return __builtin_add_overflow(a, b, &sum) ? std::numeric_limits<int64_t>::max() : sum;
}

int64_t SaturatingMultiply(int64_t a, int64_t b) {
  int64_t product = 0;
  return __builtin_mul_overflow(a, b, &product) ? std::numeric_limits<int64_t>::max() : product;
}

/// A currency's item ID is also its field number in BasicData.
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

void AddItem(CommandContext& context, int item, int64_t amount) {
  SetAmount(context.Player(), item, SaturatingAdd(AmountOf(context.Player(), item), amount));
  if (IsCurrency(item)) return;
  auto& bag = *context.Player().mutable_itembagdata()->mutable_mapiteminfo()->mutable_infomap();
  records::ItemInfo& held = *EntryOf(bag, item).mutable_value();
  if (!held.firstgettimestamp()) held.set_firstgettimestamp(context.now);
}

protocol::SyncProperty_Server2Client BalancesOf(const PlayerData& player) {
  protocol::SyncProperty_Server2Client push;
  push.set_userid(player.id());
  WriteBalances(player, *push.mutable_propertyvalue());
  *push.mutable_latestbasicdata() = player.basicdata();
  return push;
}

/// A random amount in the range that the game shows for this content of a box.
static int64_t RandomizeAmount(engine::Random& random, int64_t amount, int percent) {
  const int64_t offset = tables::BoxOffset(amount, std::clamp(percent, 0, 100));
  const uint64_t number = static_cast<uint64_t>(random.Next()) << 31 ^ random.Next();
  return amount - offset + static_cast<int64_t>(number % (2 * static_cast<uint64_t>(offset) + 1));
}

namespace {

bool IsStorable(const tables::TableSet& tables, int item) {
  if (IsCurrency(item) || tables.Of<records::VehicleUpgradeConfig>().GetConfigByID(item)) return true;
  const records::ItemConfig* row = tables.Of<records::ItemConfig>().GetConfigByID(item);
  return row && row->isrewardaddtoitembag();
}

/// Applies one reward to the player's record.
struct RewardGranter {
  CommandContext& context;
  records::AddPropertyReason reason;
  const records::RandomBoxConfig* box = nullptr;  ///< set when the reward is the content of this random box

  void Apply(const Rewards& rewards, int64_t times) {
    // The client's experience screen counts every line of a push as experience, so experience gets a push of its own.
    // The content of a box stays together.
    const bool splitsExperience = !box;
    if (splitsExperience) Apply(rewards, times, [](int item) { return item != records::Experience; });
    const int level = tables::LevelOf(*context.tables, context.Player());
    Apply(rewards, times, [&](int item) { return item == records::Experience || !splitsExperience; });
    const int newLevel = tables::LevelOf(*context.tables, context.Player());
    for (const records::GradeConfig& row : context.Table<records::GradeConfig>().List())
      if (row.id() > level && row.id() <= newLevel) Grant(context, records::ELevelUp, row.rewarddic());
  }

 private:
  void Apply(const Rewards& rewards, int64_t times, const std::function<bool(int item)>& filter) {
    std::vector<records::ItemInfo> lines;
    for (const records::ItemAmount& reward : rewards) {
      if (!filter(reward.key()) || reward.value() <= 0) continue;
      records::ItemInfo& line = lines.emplace_back();
      line.set_itemid(reward.key());
      line.set_amount(SaturatingMultiply(Amount(reward), times));
      line.set_getreason(reason);
      line.set_showinggroup(box ? 1 : 0);
      line.set_sourceitemid(box ? box->id() : 0);
      if (IsStorable(*context.tables, reward.key())) AddItem(context, reward.key(), line.amount());
    }
    if (lines.empty()) return;
    context.ShowReward(reason, lines);
    if (box) return;  // nested boxes aren't opened
    for (const records::ItemInfo& line : lines)
      if (const auto* found = context.Find<records::RandomBoxConfig>(line.itemid()))
        RewardGranter{context, records::ERandomBox, found}.Apply(found->rewarddic(), line.amount());
  }

  int64_t Amount(const records::ItemAmount& reward) const {
    if (!box) return reward.value();
    return RandomizeAmount(context.game.random, reward.value(),
                           records::ValueOf(box->offsetpercentdic(), reward.key()));
  }
};

}  // namespace

bool IsGrantable(const tables::TableSet& tables, int item) {
  return IsStorable(tables, item) || tables.Of<records::RandomBoxConfig>().GetConfigByID(item);
}

void Grant(CommandContext& context, records::AddPropertyReason reason, const Rewards& rewards, int64_t times) {
  RewardGranter{context, reason}.Apply(rewards, times);
}

static records::CommandResult ShortageResultOf(int item) {
  switch (item) {
    case records::Cash: return records::CashNoEnough;
    case records::Coin: return records::CoinNoEnought;
    default: return records::Error;
  }
}

Outcome Spend(CommandContext& context, int item, int64_t amount) {
  const int64_t held = AmountOf(context.Player(), item);
  if (amount < 0) return Reject("This isn't for sale.");
  if (held < amount) return Reject("You don't have enough for this.", ShortageResultOf(item));
  if (amount > 0) SetAmount(context.Player(), item, held - amount);
  return {};
}

Outcome AdjustBalance(CommandContext& context, const std::string& currency, const std::string& number, bool add) {
  records::PropertyType item = records::None;
  const std::optional<int64_t> amount = engine::ParseNumber<int64_t>(number);
  if (!records::PropertyType_Parse(currency, &item) || !IsCurrency(item) || !amount)
    return Reject("Expected the name of a balance and a whole number.");
  const int64_t balance = add ? SaturatingAdd(AmountOf(context.Player(), item), *amount) : *amount;
  if (balance < 0) return Reject("A balance can't be below 0.");
  SetAmount(context.Player(), item, balance);
  return {};
}

records::AchievementInfo& AchievementOf(CommandContext& context, records::AchievementType type) {
  const int number = static_cast<int>(type);
  auto& achievements = *context.Player().mutable_achievementdata()->mutable_mapachievementinfo()->mutable_infomap();
  records::AchievementInfo& achievement = *EntryOf(achievements, number).mutable_value();
  achievement.set_achievementtype(number);
  return achievement;
}

void AddAchievementProgress(CommandContext& context, records::AchievementType type, int64_t amount) {
  records::AchievementInfo& achievement = AchievementOf(context, type);
  achievement.set_currentcondition(SaturatingAdd(achievement.currentcondition(), amount));
}

static bool IsCustomised(const CommandContext& context, const records::VehicleInfo& car) {
  const auto* paint = context.Find<records::PaintingConfig>(car.inusingpaintingid());
  const bool isRepainted = paint ? !paint->isdefault() : car.inusingpaintingid() != 0;
  return isRepainted || car.frontcamberstartangle() || car.rearcamberstartangle() || car.frontspringdistance() ||
         car.rearspringdistance() || car.frontwheelscale() || car.rearwheelscale();
}

void UpdateAchievements(CommandContext& context) {
  using records::AchievementType;
  const records::PlayerVehicleData& garage = context.Player().playervehicledata();
  const auto& cars = garage.ownedvehicleinfomap().infomap();
  int64_t customised = 0;
  for (const auto& car : cars) customised += IsCustomised(context, car.value());
  if (customised == 0 && !garage.inusinglicenseplate().empty()) customised = 1;  // the plate is shared by all cars
  std::set<int> upgraded;
  for (const auto& item : context.Player().itembagdata().mapiteminfo().infomap())
    if (const auto* part = context.Find<records::VehicleUpgradeConfig>(item.key())) upgraded.insert(part->vehicleid());

  const auto setProgress = [&](AchievementType type, int64_t progress) {
    AchievementOf(context, type).set_currentcondition(progress);
  };
  setProgress(AchievementType::ReachLevel, tables::LevelOf(*context.tables, context.Player()));
  setProgress(AchievementType::OwnVehicleCount, cars.size());
  setProgress(AchievementType::CustomVehicleCount, customised);
  setProgress(AchievementType::UpgradeVehicleCount, static_cast<int64_t>(upgraded.size()));
}

}  // namespace server
