/*
 * Turns yearly item budgets into suggested amounts for single table rows and records them, module
 * by module, in sheets_. Most modules take their part of the budget, split it by normalized
 * weights, round the results and may replace a zero with a small random amount. The prize wheel
 * draws from a fixed prize list instead, and upgrade costs derive from car prices. The methods
 * share random_ and sheets_, so the order of calls affects both the random draws and the entry
 * counts that later steps consult. BeginModule has to come before a module's records.
 */
#include "gameplay/developer/economy_tool/RewardPlanner.hpp"

#include <algorithm>
#include <cmath>

#include "framework/utils/LogUtils.hpp"
#include "framework/utils/NumberUtils.hpp"

namespace gameplay {

namespace LogUtils = framework::LogUtils;
using records::ItemType;
using records::NameOf;

namespace {

using OutputModule = ResourceOutputModuleType;

// Achievements and levels spread this many yearly budgets over their rows, while the other modules
// work with a year or less.
constexpr int64_t kGameLifeYears = 5;
constexpr float kDaysPerYear = 365;
constexpr float kWeeksPerYear = 52.142857f;

/// Gold, silver, bronze, and the reward without a medal.
struct MedalReward {
  // A row that already has this many entries is passed over for further item types.
  int maxEntries;
  float factor;
};
// The factor scales a row's amount before rounding: 1000 becomes 650 for silver and 200 without a
// medal.
constexpr MedalReward kMedalRewards[] = {{6, 1}, {4, 0.65f}, {3, 0.35f}, {2, 0.2f}};

/// Rounds half to even, then down to a tidy value.
int64_t DisplayRounded(float amount) {
  return framework::NumberUtils::EraseRemainder(std::llrint(amount));
}

/// Rare items go to only about every second row.
bool IsRareItem(ItemType type) {
  return type == ItemType::RandomBox || type == ItemType::TuningTicket;
}

// Weights 100 and 300 become 0.25 and 0.75. The weights must add up to more than 0; an empty list
// returns empty without a division.
std::vector<float> Normalized(std::vector<float> weights) {
  const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f);
  for (float& weight : weights) weight /= sum;
  return weights;
}

/// Row IDs by group; the groups are in the order of their first rows.
class RowGroups {
 public:
  // Rows 1, 2 and 3 of groups 7, 3 and 7 become {1, 3} and {2}.
  void Add(int groupID, int rowID) {
    // The size is read before the new group is appended, so it is the index that group will have.
    // For a known group the stored index is kept.
    const auto [index, isNew] = indices_.try_emplace(groupID, groups_.size());
    if (isNew) groups_.emplace_back();
    groups_[index->second].push_back(rowID);
  }
  const std::vector<std::vector<int>>& All() const { return groups_; }

 private:
  std::map<int, size_t> indices_;
  std::vector<std::vector<int>> groups_;
};

std::vector<int> BoxItemIDs(const tables::TableSet& tables) {
  std::vector<int> ids;
  for (const records::ItemConfig& item : tables.Of<records::ItemConfig>().List())
    if (item.itemtype() == static_cast<int>(ItemType::RandomBox)) ids.push_back(item.id());
  return ids;
}

/// How much cash one unit of a currency is worth; 0 if the item table doesn't say.
int ExchangeRate(const tables::TableSet& tables, ItemType currency) {
  // The first item of the type decides, even if later ones have another rate.
  for (const records::ItemConfig& item : tables.Of<records::ItemConfig>().List())
    if (item.itemtype() == static_cast<int>(currency)) return item.rate();
  return 0;
}

}  // namespace

RewardPlanner::RewardPlanner(const tables::TableSet& tables, uint64_t seed)
    : tables_(tables), random_(seed), sheets_(BoxItemIDs(tables), random_) {}

// The order is part of the result: moving a step shifts the random draws of those after it, so the
// same seed would give other sheets. Activity and Share begin a module without recording anything.
RewardSheets::Files RewardPlanner::Run() {
  PlanAchievements();
  sheets_.BeginModule(OutputModule::Activity);
  LogUtils::Lime("【ActivityConfig】活动表应该要这么配置奖励：");
  PlanAdsMissions();
  PlanCheckIn();
  sheets_.BeginModule(OutputModule::Grade);
  LogUtils::Lime("【GradeConfig】开始计算等级表奖励");
  for (const Budget& budget : kItemBudgets) PlanGrades(budget);
  // RaceEvent is begun anew for each of the four medal ranks, from gold down to no medal.
  for (size_t medal = 0; medal < std::size(kMedalRewards); ++medal) PlanRaceEvents(medal);
  sheets_.BeginModule(OutputModule::Share);
  LogUtils::Lime("【Share】分享表应该要这么配置奖励：");
  PlanSpins();
  PlanUpgradeCosts(OutputModule::VehicleUpgradeCostItem);
  PlanUpgradeCosts(OutputModule::VehicleUpgradeCostTuningTicket);
  return sheets_.Finish();
}

// Returns the amount to record, which the caller then subtracts from what remains. A zero is
// replaced only if mayFill is true; for cash the substitute is 1 to 9,999. The share and the exact
// amount only go to the log.
int64_t RewardPlanner::FillIfZero(const char* logStart, int rowID, const Budget& budget, int64_t amount, bool mayFill,
                                  float share, std::optional<float> exactAmount) {
  const bool isFilled = amount == 0 && mayFill;
  if (isFilled) amount = random_.Range(1, budget.fillLimit);
  // Captures by reference after the replacement, so the log shows the final amount.
  const auto log = [&](const auto&... ending) {
    LogUtils::Info(logStart, rowID, ", 产出", NameOf(budget.itemType), "的数量为：", amount, ending...);
  };
  if (isFilled)
    log(",计算结果为0但是还有剩余产出 weightPercent: ", share);
  else if (exactAmount)
    log(", weightPercent: ", share, ", resourceTotalAmount * weightPercent: ", *exactAmount);
  else
    log(", weightPercent: ", share);
  return amount;
}

// With a spread of 200 the weights run from 110 to 299, so no row gets three times as much as
// another. The spread must exceed the minimum extra weight.
std::vector<float> RewardPlanner::RandomShares(size_t count, int spread) {
  constexpr int kBaseWeight = 100;
  constexpr int kMinExtraWeight = 10;
  std::vector<float> weights(count);
  for (float& weight : weights) weight = static_cast<float>(kBaseWeight + random_.Range(kMinExtraWeight, spread));
  return Normalized(std::move(weights));
}

// ---- achievements ----

void RewardPlanner::PlanAchievements() {
  using enum records::AchievementType;
  constexpr std::pair<records::AchievementType, float> kWeights[] = {
      {GoldMedalCount, 50},      {CheckInDays, 10},   {SpinCount, 20},       {FinishRaceCount, 50},
      {TotalMileage, 5},         {ReachLevel, 5},     {OwnVehicleCount, 30}, {CustomVehicleCount, 20},
      {UpgradeVehicleCount, 15}, {NoCollideInRace, 5}};
  // The weights add up to 210, so GoldMedalCount gets 50/210 of an item's total: 133,161 of
  // 559,280 cash.
  float totalWeight = 0;
  for (const auto& [achievement, weight] : kWeights) totalWeight += weight;

  sheets_.BeginModule(OutputModule::Achievement);
  LogUtils::Lime("【AvhievementConfig】开始计算成就表奖励");
  for (const Budget& budget : kItemBudgets) {
    // Achievements give neither experience nor boxes, even though both have a weight for this
    // module.
    if (budget.itemType == ItemType::Experience || budget.itemType == ItemType::RandomBox) continue;
    // The yearly amount is already cut to a whole number, so cash yields 111,856 x 5 = 559,280.
    const int64_t total = budget.YearlyAmount(OutputModule::Achievement) * kGameLifeYears;
    LogUtils::Blue("【AvhievementConfig】道具类型：", NameOf(budget.itemType), "的成就总产出: ", total);
    for (const auto& [achievement, weight] : kWeights)
      PlanAchievementType(budget.itemType, achievement,
                          static_cast<int64_t>(weight / totalWeight * static_cast<float>(total)));
  }
}

void RewardPlanner::PlanAchievementType(ItemType type, records::AchievementType achievement, int64_t total) {
  constexpr float kFirstWeight = 50;
  constexpr float kWeightPerTier = 2.5f;
  std::vector<int> rowIDs;
  std::vector<float> weights;
  for (const records::AchievementConfig& row : RowsOf<records::AchievementConfig>()) {
    if (row.achievementtype() != static_cast<int>(achievement)) continue;
    // Later tiers weigh slightly more: the first four get 50, 53, 55 and 58.
    weights.push_back(kFirstWeight + std::ceil(static_cast<float>(rowIDs.size()) * kWeightPerTier));
    rowIDs.push_back(row.id());
  }
  const std::vector<float> shares = Normalized(std::move(weights));
  // If the type has no rows, nothing is recorded and its part isn't passed on to other types.
  for (size_t i = 0; i < rowIDs.size(); ++i)
    sheets_.Record(type, rowIDs[i], DisplayRounded(shares[i] * static_cast<float>(total)));
}

// ---- ad missions ----

void RewardPlanner::PlanAdsMissions() {
  constexpr float kCashFactor = 5;
  sheets_.BeginModule(OutputModule::AdsMission);
  int adsPerDay = 0;
  for (const records::AdsMissionConfig& row : RowsOf<records::AdsMissionConfig>()) adsPerDay += row.consumeitemcount();
  LogUtils::Lime("【AvhievementConfig】开始计算广告表奖励，每天观看次数， totalAdsCountPerDay： ", adsPerDay);
  // Without ads the amount per watch would be a division by zero.
  if (adsPerDay == 0) return LogUtils::Warning("no ad mission asks for an ad");
  for (const Budget& budget : kItemBudgets) {
    const int64_t perYear = budget.YearlyAmount(OutputModule::AdsMission);
    const float perDay = static_cast<float>(perYear) / kDaysPerYear;
    float perWatch = perDay / static_cast<float>(adsPerDay);
    // Cash exceeds its budget on purpose of this factor: with 10 ads a day, 12,258 per day is
    // about 1,226 per watch, raised to about 6,129. perDay stays unscaled.
    if (budget.itemType == ItemType::Cash) perWatch *= kCashFactor;
    LogUtils::Blue("道具类型：", NameOf(budget.itemType), "的广告任务模块中每年总产出：", perYear,
                   ", 每天总产出: ", perDay, ", 看一次产出：", perWatch);
    PlanAdsMissionItem(budget, perDay, perWatch);
  }
}

void RewardPlanner::PlanAdsMissionItem(const Budget& budget, float perDay, float perWatch) {
  constexpr float kMinRisePerIndex = 0.05f;
  constexpr float kMaxRisePerIndex = 0.2f;
  // Drawn before the loop reseeds random_, so that the planner's own seed still decides what comes
  // after this method.
  const uint32_t nextSeed = random_.Next();
  int64_t remaining = std::llrint(perDay);
  for (const records::AdsMissionConfig& row : RowsOf<records::AdsMissionConfig>()) {
    // Index 3 gives a factor between 1.15 and 1.6. From the second row on, this draw comes from
    // the generator seeded with the previous row's ID.
    const float factor = 1 + random_.Range(kMinRisePerIndex, kMaxRisePerIndex) * static_cast<float>(row.index());
    int64_t amount = DisplayRounded(static_cast<float>(row.consumeitemcount()) * perWatch * factor);
    const auto log = [&](const char* label, auto value) {
      LogUtils::Info("广告任务配置ID: ", row.id(), ", 产出", NameOf(budget.itemType), "的数量为：", amount, label,
                     value);
    };
    random_ = engine::Random(static_cast<uint64_t>(row.id()));  // the same rows are filled in every run
    // The coin is tossed first so that each row uses up a draw, whatever its amount.
    if (FlipCoin() && remaining >= 1 && amount == 0) {
      amount = random_.Range(1, budget.fillLimit);
      log(", 计算结果为0但是还有剩余产出，remainOutputPerDay: ", remaining);
      // Only filled amounts reduce the remainder; computed ones leave it unchanged.
      remaining -= amount;
    } else {
      log(", tempConfigWeight: ", factor);
    }
    sheets_.Record(budget.itemType, row.id(), amount);
  }
  // Without this, later modules would continue from the last row's ID and no longer depend on the
  // planner's seed.
  random_ = engine::Random(nextSeed);
}

// ---- check-in ----

void RewardPlanner::PlanCheckIn() {
  sheets_.BeginModule(OutputModule::CheckIn);
  LogUtils::Lime("【CheckInConfig】开始计算签到表奖励");
  // Rows of the Total type are left out and get no suggestion here.
  RowGroups weeks;
  for (const records::CheckInConfig& row : RowsOf<records::CheckInConfig>())
    if (row.checkintype() != static_cast<int>(records::CheckInType::Total)) weeks.Add(row.groupid(), row.id());
  for (const Budget& budget : kItemBudgets) {
    if (budget.itemType == ItemType::RandomBox) continue;
    const int64_t perYear = budget.YearlyAmount(OutputModule::CheckIn);
    const float perWeek = static_cast<float>(perYear) / kWeeksPerYear;
    LogUtils::Blue("道具类型：", NameOf(budget.itemType), "的签到模块中每年总产出：", perYear,
                   ", 每周总产出: ", perWeek);
    // Each group stands for a full week and gets the whole weekly amount, not a part of it.
    for (const std::vector<int>& week : weeks.All()) PlanCheckInGroup(budget, perWeek, week);
  }
}

void RewardPlanner::PlanCheckInGroup(const Budget& budget, float perWeek, std::span<const int> rowIDs) {
  constexpr int kWeightSpread = 200;
  constexpr size_t kMidweek = 3;
  const std::vector<float> shares = RandomShares(rowIDs.size(), kWeightSpread);
  // Limits only the filling of zeros. It may turn negative, which stops further filling but
  // doesn't reduce computed amounts.
  int64_t remaining = std::llrint(perWeek);
  for (size_t day = 0; day < rowIDs.size(); ++day) {
    int64_t amount = DisplayRounded(shares[day] * perWeek);
    // Coins are dropped on a lost toss, but from the fourth row on the zero may be filled again
    // below.
    if (budget.itemType == ItemType::Coin && !FlipCoin()) amount = 0;
    // Indices start at 0, so the first three rows keep their zeros.
    amount = FillIfZero("签到配置ID: ", rowIDs[day], budget, amount, day >= kMidweek && remaining >= 1, shares[day]);
    const bool takesOneItem = day == 0 || day == kMidweek;
    // The first and fourth rows accept an item only while they have no entry, so the order of
    // kItemBudgets decides which one they get.
    if (!takesOneItem || sheets_.EntryCount(rowIDs[day]) == 0) sheets_.Record(budget.itemType, rowIDs[day], amount);
    // The amount counts as spent even if the row didn't accept it.
    remaining -= amount;
  }
}

// ---- levels ----

void RewardPlanner::PlanGrades(const Budget& budget) {
  constexpr int kFirstWeight = 100;
  constexpr int kWeightPerLevel = 10;
  constexpr int kMinExtraWeight = 10;
  constexpr int kMaxExtraWeight = 50;
  const int64_t total = budget.YearlyAmount(OutputModule::Grade) * kGameLifeYears;
  LogUtils::Blue("【GradeConfig】道具类型：", NameOf(budget.itemType), "的等级表总产出: ", total);
  std::vector<int> rowIDs;
  std::vector<float> weights;
  for (const records::GradeConfig& row : RowsOf<records::GradeConfig>()) {
    // The first level weighs 110 to 149 and the eleventh 210 to 249, so rewards tend to rise with
    // the level, though neighbours may swap.
    const int baseWeight = kFirstWeight + kWeightPerLevel * static_cast<int>(rowIDs.size());
    weights.push_back(static_cast<float>(baseWeight + random_.Range(kMinExtraWeight, kMaxExtraWeight)));
    rowIDs.push_back(row.id());
  }
  const std::vector<float> shares = Normalized(std::move(weights));
  int64_t remaining = total;
  for (size_t i = 0; i < rowIDs.size(); ++i) {
    // The share of a skipped row isn't passed on to the others.
    if (IsRareItem(budget.itemType) && !FlipCoin()) continue;
    const float exactAmount = shares[i] * static_cast<float>(total);
    int64_t amount = DisplayRounded(exactAmount);
    // Caps spins at 2 per level, because the fill limit serves as a maximum here.
    if (budget.itemType == ItemType::Spin) amount = std::min<int64_t>(amount, budget.fillLimit);
    // Filling stops once the rounded amounts have used up the total.
    amount = FillIfZero("等级提升配置ID: ", rowIDs[i], budget, amount, remaining >= 1, shares[i], exactAmount);
    sheets_.Record(budget.itemType, rowIDs[i], amount);
    remaining -= amount;
  }
}

// ---- race events ----

void RewardPlanner::PlanRaceEvents(size_t medalIndex) {
  sheets_.BeginModule(OutputModule::RaceEvent);
  LogUtils::Lime("【RaceEventConfig】开始计算赛事表奖励");
  RowGroups chapters;
  for (const records::RaceEventConfig& row : RowsOf<records::RaceEventConfig>())
    chapters.Add(row.chapterid(), row.id());
  // Items are the outer loop, so the earlier ones in kItemBudgets claim a row's limited entries
  // first.
  for (const Budget& budget : kItemBudgets)
    for (const std::vector<int>& chapter : chapters.All()) PlanChapter(budget, chapter, medalIndex);
}

void RewardPlanner::PlanChapter(const Budget& budget, std::span<const int> rowIDs, size_t medalIndex) {
  constexpr float kChaptersPerYear = 10;
  constexpr int kWeightSpread = 250;
  const MedalReward& medal = kMedalRewards[medalIndex];
  // The year's cash of 447,427 makes 44,743 per chapter, which is doubled to 89,486 below.
  int64_t total = std::llrint(static_cast<float>(budget.YearlyAmount(OutputModule::RaceEvent)) / kChaptersPerYear);
  if (budget.itemType == ItemType::Cash) total *= 2;
  LogUtils::Blue("【RaceEventConfig】道具类型：", NameOf(budget.itemType), "的赛事表单个章节总产出: ", total);
  // Drawn anew for each medal and item, so a row's silver amount isn't a fixed fraction of its
  // gold amount.
  const std::vector<float> shares = RandomShares(rowIDs.size(), kWeightSpread);
  int64_t remaining = total;
  for (size_t i = 0; i < rowIDs.size(); ++i) {
    if (IsRareItem(budget.itemType) && !FlipCoin()) continue;
    if (sheets_.EntryCount(rowIDs[i]) >= medal.maxEntries) continue;
    // A share of 0.1 of 89,486 cash gives about 5,817 for silver before it is rounded down.
    int64_t amount = DisplayRounded(medal.factor * (shares[i] * static_cast<float>(total)));
    amount = FillIfZero("赛事配置ID: ", rowIDs[i], budget, amount, remaining >= 1, shares[i]);
    sheets_.Record(budget.itemType, rowIDs[i], amount);
    remaining -= amount;
  }
}

// ---- the prize wheel ----

void RewardPlanner::PlanSpins() {
  constexpr int kGroupCount = 20;
  constexpr int kSlotsPerGroup = 30;
  // Groups count from 1, so the IDs run from 10101 (group 1, slot 0) to 12030 (group 20, slot 29).
  constexpr int kFirstRowID = 10'001;
  constexpr int kRowIDsPerGroup = 100;
  sheets_.BeginModule(OutputModule::Spin);
  LogUtils::Lime("【RaceEventConfig】开始计算转盘表奖励");
  for (const Budget& budget : kItemBudgets) {
    // The yearly amount is only logged; the prizes themselves come from DrawSpinPrize.
    const int64_t perYear = budget.YearlyAmount(OutputModule::Spin);
    for (int group = 1; group <= kGroupCount; ++group) {
      LogUtils::Blue("【SpinConfig】道具类型：", NameOf(budget.itemType), "的转盘表单个组全年总产出: ", perYear,
                     ", 每日总产出: ", std::llrint(static_cast<float>(perYear) / kDaysPerYear) * kSlotsPerGroup);
      for (int slot = 0; slot < kSlotsPerGroup; ++slot)
        PlanSpinSlot(budget.itemType, kFirstRowID + kRowIDsPerGroup * group + slot);
    }
  }
}

void RewardPlanner::PlanSpinSlot(ItemType type, int rowID) {
  // Drawn before the checks, so a slot that ends up without this item still uses up the draw.
  const SpinPrize prize = DrawSpinPrize(type);
  // Coins may already be there, because the cash pass, which runs earlier, sometimes leaves coins
  // instead.
  if (type == ItemType::Coin && sheets_.HasEntry(rowID, ItemType::Coin)) return;
  if (type == ItemType::Cash && FlipCoin()) {
    const SpinPrize coins = DrawSpinPrize(ItemType::Coin);
    // Returns before the limit of two entries below is checked.
    return sheets_.Record(ItemType::Coin, rowID, coins.amount, coins.weight);
  }
  const int entryCount = sheets_.EntryCount(rowID);
  if (entryCount >= 2) return;
  // A rare item or coins join an existing entry only if the toss succeeds; other items join
  // without one.
  if (entryCount == 1 && (IsRareItem(type) || type == ItemType::Coin) && !FlipCoin()) return;
  LogUtils::Info("转盘配置ID: ", rowID, ", 产出", NameOf(type), "的数量为：", prize.amount,
                 ", weightPercent: ", prize.weight);
  sheets_.Record(type, rowID, prize.amount, prize.weight);
}

RewardPlanner::SpinPrize RewardPlanner::DrawSpinPrize(ItemType type) {
  // clang-format off
  static const std::map<ItemType, std::vector<SpinPrize>> kPrizes = {
      {ItemType::RandomBox, {{0, 500}, {1, 50}}},
      {ItemType::Cash, {{100, 100}, {500, 50}, {1000, 150}, {2000, 300}, {2500, 500}, {5000, 200}, {7500, 300},
                        {8000, 100}, {9500, 50}, {10000, 30}, {12500, 20}, {15000, 20}, {17500, 10}, {20000, 10},
                        {25000, 5}, {30000, 5}, {50000, 2}}},
      {ItemType::Coin, {{1, 500}, {2, 500}, {5, 150}, {10, 100}, {20, 50}, {50, 1}}},
      {ItemType::Spin, {{0, 4000}, {1, 200}, {2, 150}}},
      {ItemType::TuningTicket, {{0, 700}, {1, 50}, {2, 500}, {5, 150}, {10, 20}, {20, 5}}}};
  // clang-format on
  const auto prizes = kPrizes.find(type);
  // Experience isn't on the list and gets a default prize.
  if (prizes == kPrizes.end()) return {};
  int totalWeight = 0;
  for (const SpinPrize& prize : prizes->second) totalWeight += prize.weight;
  // The upper bound is excluded. For boxes the weights add up to 550: tickets 0 to 499 draw amount
  // 0, and 500 to 549 draw 1.
  int ticket = random_.Range(0, totalWeight);
  for (const SpinPrize& prize : prizes->second) {
    ticket -= prize.weight;
    // The ticket turns negative within the prize whose range of weights contains it.
    if (ticket < 0) return prize;
  }
  return {};
}

// ---- upgrade costs ----

void RewardPlanner::PlanUpgradeCosts(OutputModule module) {
  // The cost itself is passed to Record as the weight.
  constexpr int64_t kCostInWeightFile = -1;  // the entry only names the currency
  const bool isTicketCost = module == OutputModule::VehicleUpgradeCostTuningTicket;
  sheets_.BeginModule(module);
  for (const records::VehicleUpgradeConfig& part : RowsOf<records::VehicleUpgradeConfig>()) {
    // The two files differ in what is free: stock parts in the ticket file, parts without a cost
    // item in the other. Free parts are entered as cash with a weight of 0.
    if (isTicketCost ? part.isstock() : part.consumeitemid() == 0) {
      LogUtils::Info("原厂改装道具，tempConfig.ID: ", part.id());
      sheets_.Record(ItemType::Cash, part.id(), kCostInWeightFile, 0);
      continue;
    }
    const auto currency = static_cast<ItemType>(isTicketCost ? part.consumetuningticketid() : part.consumeitemid());
    // An empty cost means that it can't be computed; the part gets a warning and no entry, unlike
    // a cost of 0.
    if (const std::optional<int64_t> cost = UpgradeCost(part, currency))
      sheets_.Record(currency, part.id(), kCostInWeightFile, cost);
    else
      LogUtils::Warning("skipping upgrade", part.id(), "for lack of a stage, a vehicle or an exchange rate");
  }
}

std::optional<int64_t> RewardPlanner::UpgradeCost(const records::VehicleUpgradeConfig& part, ItemType currency) {
  // Fractions of the car's price, by stage: the last digit of the part's ID, from 1.
  constexpr std::pair<float, float> kPriceShares[] = {{0.01f, 0.02f}, {0.025f, 0.035f}, {0.04f, 0.05f},
                                                      {0.06f, 0.08f}, {0.1f, 0.15f},    {0.15f, 0.3f}};
  constexpr int64_t kFineStep = 500;
  constexpr int64_t kCoarseStep = 10'000;
  constexpr int64_t kHighestFineCost = 100'000;
  // Part 20314 is stage 4 and costs 6 to 8% of its car's price: 60,000 to 80,000 for a car of
  // 1,000,000.
  const int stage = part.id() % 10;
  const records::VehicleConfig* car = tables_.Of<records::VehicleConfig>().GetConfigByID(part.vehicleid());
  // Must precede the table access below: last digits 0 and 7 to 9 have no price share.
  if (stage < 1 || stage > std::ssize(kPriceShares) || !car) return {};
  const auto [minShare, maxShare] = kPriceShares[stage - 1];
  const float price = random_.Range(minShare, maxShare) * static_cast<float>(car->consumeitemamount());

  if (currency == ItemType::Cash) {
    const auto cost = static_cast<int64_t>(std::ceil(price));
    const int64_t fineCost = cost / kFineStep * kFineStep;
    // 73,210 becomes 73,000. 123,456 would be 123,000, which is above the limit, so the coarse
    // step makes it 120,000.
    return fineCost <= kHighestFineCost ? fineCost : cost / kCoarseStep * kCoarseStep;
  }
  // Other currencies count as free instead of being skipped.
  if (currency != ItemType::Coin && currency != ItemType::TuningTicket) return 0;
  const int rate = ExchangeRate(tables_, currency);
  // Covers a currency missing from the item table and keeps the division below valid.
  if (rate <= 0) return {};
  // A price of 60,000 at a rate of 500 gives 120 units before the tidy rounding.
  return DisplayRounded(std::ceil(price / static_cast<float>(rate)));
}

}  // namespace gameplay
