#pragma once
#include <initializer_list>

#include "framework/registry/Feature.hpp"
#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "records/PBData.pb.h"
#include "records/Tables.pb.h"

namespace gameplay {

/// Item ID to amount, in insertion order. This is the type of the tables' reward columns.
using RewardDic = records::OrderedMap<records::ItemAmount>;

RewardDic MakeRewardDic(std::initializer_list<std::pair<int, int64_t>> entries);
void AddReward(RewardDic& rewards, int itemID, int64_t amount);

/// The cost item that stands for watching one rewarded video.
constexpr int kWatchAdsItemID = static_cast<int>(records::ItemType::WatchAdsOnce);

/// The item table joined with the player's item bag.
class ItemModel : public framework::ModelSingleton<ItemModel> {
 public:
  const records::ItemBagData& ItemBagData() const;
  int64_t GetItemAmount(int itemID) const;  ///< in the bag; currencies are PropertyManager's
  bool IsInItemBag(int itemID) const;       ///< whether items of this kind are kept in the bag

  bool IsOfType(int itemID, records::ItemType type) const;
  int GetRarity(int itemID) const;  ///< 1 (common) to 4; picks the colour behind the icon
};

}  // namespace gameplay
