/*
 * Answers questions about items by combining the configuration tables with the current player's
 * bag, and builds reward lists. The queries read the tables and player data afresh on each call
 * and keep no copy, so results follow changes in either.
 */
#include "gameplay/base/items/ItemModel.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"

namespace gameplay {

RewardDic MakeRewardDic(std::initializer_list<std::pair<int, int64_t>> entries) {
  RewardDic rewards;
  // Repeated IDs are summed: {7, 50} and {7, 20} give a single entry of 70.
  for (const auto& [itemID, amount] : entries) AddReward(rewards, itemID, amount);
  return rewards;
}

void AddReward(RewardDic& rewards, int itemID, int64_t amount) {
  records::ItemAmount& entry = records::EntryOf(rewards, itemID);
  entry.set_value(entry.value() + amount);
}

const records::ItemBagData& ItemModel::ItemBagData() const {
  return CurrentPlayer().itembagdata();
}

int64_t ItemModel::GetItemAmount(int itemID) const {
  return records::ValueOf(ItemBagData().mapiteminfo().infomap(), itemID).amount();
}

bool ItemModel::IsInItemBag(int itemID) const {
  const records::ItemConfig* item = framework::ItemConfigModel::Instance().GetConfigByID(itemID);
  // An ID without a row counts as not kept in the bag.
  return item && item->isrewardaddtoitembag();
}

bool ItemModel::IsOfType(int itemID, records::ItemType type) const {
  const records::ItemConfig* item = framework::ItemConfigModel::Instance().GetConfigByID(itemID);
  return item && item->itemtype() == static_cast<int>(type);
}

int ItemModel::GetRarity(int itemID) const {
  // The box table goes first: an ID with a row there is rated by the look of the box, and its item
  // type is not consulted.
  if (const records::RandomBoxConfig* box = framework::RandomBoxConfigModel::Instance().GetConfigByID(itemID)) {
    switch (static_cast<records::Appearance>(box->appearance())) {
      case records::Appearance::Gold:
      case records::Appearance::Crystal: return 4;
      case records::Appearance::Silver: return 3;
      default: return 1;
    }
  }
  const records::ItemConfig* item = framework::ItemConfigModel::Instance().GetConfigByID(itemID);
  // An unknown ID is treated as type 0 instead of failing.
  switch (static_cast<records::ItemType>(item ? item->itemtype() : 0)) {
    case records::ItemType::Coin: return 4;
    case records::ItemType::Experience: return 3;
    case records::ItemType::Cash:
    case records::ItemType::TuningTicket:
    case records::ItemType::RaceTicket: return 2;
    default: return 1;
  }
}

}  // namespace gameplay
