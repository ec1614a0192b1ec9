#pragma once
#include <map>
#include <set>
#include <vector>

#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Chooses the offer for a shortfall: the first in table order that covers it. Offers rotate: none repeats until all
/// offers of that item have been shown.
class OutOfPropertyModel : public framework::ModelSingleton<OutOfPropertyModel> {
 public:
  using Offer = records::OutOfPropertyConfig;
  using Pack = std::vector<const Offer*>;

  void OnConfigLoaded() override;
  /// Falls back to the largest offer; null if the item has none.
  const Offer* GetAvailableConfigForRequireAmount(int itemID, int64_t requireAmount);
  Pack GetAvailablePackConfigListForRequireAmount(int itemID, int64_t requireAmount);  ///< may be empty

 private:
  /// Groups of rows with the same OutOfItemCount, in table order. A single offer is a group of one.
  struct Rotation {
    std::vector<Pack> groups;
    std::set<int64_t> usedAmounts;

    Pack& GroupOf(int64_t amount);  ///< appends an empty one if there is none
    const Pack* Next(int64_t requireAmount);
  };
  struct OutOfPropertyItemInfo {
    Rotation singles;
    Rotation packs;
    const Offer* MaxAmountConfig = nullptr;
  };
  void AddOneConfig(const Offer& offer);

  std::map<int, OutOfPropertyItemInfo> itemIDOutOfPropertyInfoDic_;
};

}  // namespace gameplay
