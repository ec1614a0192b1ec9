#pragma once
#include <span>

#include "gameplay/developer/economy_tool/RewardSheets.hpp"
#include "tables/TableSet.hpp"

namespace gameplay {

/// Spreads the item budgets over the rows of the designers' tables, and suggests upgrade costs.
class RewardPlanner {
 public:
  RewardPlanner(const tables::TableSet& tables, uint64_t seed);
  RewardSheets::Files Run();

 private:
  using Budget = ItemOutputModuleInfo;
  struct SpinPrize {
    int amount = 0;
    int weight = 0;
  };

  void PlanAchievements();
  void PlanAchievementType(records::ItemType type, records::AchievementType achievement, int64_t total);
  void PlanAdsMissions();
  void PlanAdsMissionItem(const Budget& budget, float perDay, float perWatch);
  void PlanCheckIn();
  void PlanCheckInGroup(const Budget& budget, float perWeek, std::span<const int> rowIDs);
  void PlanGrades(const Budget& budget);
  void PlanRaceEvents(size_t medalIndex);
  void PlanChapter(const Budget& budget, std::span<const int> rowIDs, size_t medalIndex);
  void PlanSpins();
  void PlanSpinSlot(records::ItemType type, int rowID);
  SpinPrize DrawSpinPrize(records::ItemType type);
  void PlanUpgradeCosts(ResourceOutputModuleType module);
  std::optional<int64_t> UpgradeCost(const records::VehicleUpgradeConfig& part, records::ItemType currency);

  /// Logs a row's share and returns it; a share of 0 becomes a small random amount if `mayFill`.
  int64_t FillIfZero(const char* logStart, int rowID, const Budget& budget, int64_t amount, bool mayFill, float share,
                     std::optional<float> exactAmount = {});
  std::vector<float> RandomShares(size_t count, int spread);  ///< they sum to 1
  bool FlipCoin() { return random_.Range(0, 2) == 1; }
  template <class Row>
  const auto& RowsOf() const {
    return tables_.Of<Row>().List();
  }

  const tables::TableSet& tables_;
  engine::Random random_;
  RewardSheets sheets_;
};

}  // namespace gameplay
