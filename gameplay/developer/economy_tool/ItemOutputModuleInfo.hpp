#pragma once
#include <array>
#include <cstdint>
#include <numeric>

#include "records/Enumerations.hpp"

namespace gameplay {

/// The features whose rewards are budgeted. Their names are the names of the output files.
enum class ResourceOutputModuleType {
  Achievement = 0,
  AdsMission,
  Activity,
  CheckIn,
  Grade,
  RaceEvent,
  RandomBox,
  Share,
  Spin,
  Reserved,  ///< has no output, but its weight lowers the others' shares
  VehicleUpgradeCostItem,
  VehicleUpgradeCostTuningTicket
};
constexpr auto NamesOf(ResourceOutputModuleType) {
  return std::to_array<const char*>({"Achievement", "AdsMission", "Activity", "CheckIn", "Grade", "RaceEvent",
                                     "RandomBox", "Share", "Spin", "Reserved", "VehicleUpgradeCostItem",
                                     "VehicleUpgradeCostTuningTicket"});
}

/// The yearly budget of one item type.
struct ItemOutputModuleInfo {
  records::ItemType itemType;
  int64_t yearlyTotal;
  int fillLimit;                ///< exclusive bound of the random amount for a row whose share rounds to 0
  int suggestedMaximum;         ///< for one row; a note for designers, which the planner doesn't enforce
  std::array<int, 10> weights;  ///< by module, from Achievement to Reserved

  int64_t YearlyAmount(ResourceOutputModuleType module) const {
    const auto totalWeight = static_cast<float>(std::accumulate(weights.begin(), weights.end(), 0));
    const auto weight = static_cast<float>(weights.at(static_cast<size_t>(module)));
    return static_cast<int64_t>(weight / totalWeight * static_cast<float>(yearlyTotal));
  }
};

/// In the order in which rows receive their entries.
inline constexpr ItemOutputModuleInfo kItemBudgets[] = {
    {records::ItemType::Experience, 40'000, 3, 10, {50, 0, 50, 0, 0, 2000, 0, 0, 0, 0}},
    {records::ItemType::Cash, 10'000'000, 10'000, 50'000, {50, 2000, 200, 500, 200, 200, 150, 20, 150, 1000}},
    {records::ItemType::Coin, 10'000, 3, 10, {50, 500, 50, 20, 50, 200, 100, 10, 150, 1000}},
    {records::ItemType::Spin, 2'000, 2, 10, {50, 200, 50, 50, 50, 200, 100, 10, 150, 1000}},
    {records::ItemType::TuningTicket, 50'000, 5, 10, {50, 200, 50, 50, 50, 200, 100, 10, 150, 1000}},
    {records::ItemType::RandomBox, 1'500, 1, 1, {50, 500, 50, 50, 50, 200, 100, 10, 150, 1000}},
};

}  // namespace gameplay
