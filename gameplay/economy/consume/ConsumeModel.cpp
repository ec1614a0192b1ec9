#include "gameplay/economy/consume/ConsumeModel.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PropertyManager.hpp"
#include "records/OrderedMap.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

namespace {

template <class Row, class ToCost>
std::optional<ConsumeCost> CostFromRow(int id, ToCost toCost) {
  const Row* row = framework::ConfigTables().Of<Row>().GetConfigByID(id);
  if (!row) return std::nullopt;
  return toCost(*row);
}

}  // namespace

void ConsumeModel::OnConfigLoaded() {
  typeConfigDic_.clear();
  for (const records::ConsumeModuleConfig& row : framework::ConsumeModuleConfigModel::Instance().List())
    if (!typeConfigDic_.emplace(static_cast<records::ConsumeModuleType>(row.consumemoduletype()), &row).second)
      framework::LogUtils::Error("duplicate consume module type", row.consumemoduletype(), "in row", row.id());
}

const records::ConsumeModuleConfig* ConsumeModel::GetConsumeModuleConfigByType(records::ConsumeModuleType type) const {
  const auto found = typeConfigDic_.find(type);
  return found == typeConfigDic_.end() ? nullptr : found->second;
}

std::optional<ConsumeCost> ConsumeModel::GetConsumeItemIDAndAmount(records::ConsumeModuleType type, int id) const {
  const auto goods = [](const auto& row) {
    return ConsumeCost{row.consumeitemid(), row.consumeitemcount(), row.rewarddic(), row.maxconsumeperday()};
  };
  const auto stage = [](const records::AdsMissionConfig& row) {
    return ConsumeCost{row.consumeitemid(), row.consumeitemcount(), row.rewarddic()};
  };
  const auto service = [](const auto& row) { return ConsumeCost{row.consumeitemid(), row.consumeitemamount(), {}}; };
  const auto doubledTier = [](const records::AchievementConfig& row) {
    ConsumeCost cost{kWatchAdsItemID, 1, row.rewardinfo()};
    for (records::ItemAmount& reward : cost.rewards) reward.set_value(reward.value() * 2);
    return cost;
  };
  const RewardDic rowItself = MakeRewardDic({{id, 1}});
  const auto part = [&](const auto& row) {
    return ConsumeCost{row.consumeitemid(), row.consumeitemcount(), rowItself};
  };
  const auto partForTickets = [&](const auto& row) {
    return ConsumeCost{row.consumetuningticketid(), row.consumetuningticketcount(), rowItself};
  };
  const auto car = [&](const auto& row) {
    return ConsumeCost{row.consumeitemid(), row.consumeitemamount(), rowItself};
  };

  switch (type) {
    case Type::OutOfProperty: return CostFromRow<records::OutOfPropertyConfig>(id, goods);
    case Type::StoreItem: return CostFromRow<records::StoreConfig>(id, goods);
    case Type::RaceEndAd: return ConsumeCost{kWatchAdsItemID, 1, {}};
    case Type::AchievementItemAd: return CostFromRow<records::AchievementConfig>(id, doubledTier);
    case Type::LoginGift: return CostFromRow<records::LoginGiftConfig>(id, goods);
    case Type::AdsMissionAd: return CostFromRow<records::AdsMissionConfig>(id, stage);
    case Type::VehicleCustom: return CostFromRow<records::VehicleCustomConfig>(id, service);
    case Type::VehicleUpgrade: return CostFromRow<records::VehicleUpgradeConfig>(id, part);
    case Type::VehicleUpgradeWithTicket: return CostFromRow<records::VehicleUpgradeConfig>(id, partForTickets);
    case Type::VehiclePainting: return CostFromRow<records::PaintingConfig>(id, service);
    case Type::VehiclePurchase: return CostFromRow<records::VehicleConfig>(id, car);
  }
  return std::nullopt;
}

int64_t ConsumeModel::GetShortfall(int itemID, int64_t amount) const {
  const PropertyManager& properties = PropertyManager::Instance();
  int64_t owned = amount;
  if (properties.IsPropertyItem(itemID))
    owned = properties.GetLatestPropertyAmount(static_cast<records::PropertyType>(itemID));
  else if (ItemModel::Instance().IsInItemBag(itemID))
    owned = ItemModel::Instance().GetItemAmount(itemID);
  return std::max<int64_t>(amount - owned, 0);
}

bool ConsumeModel::IsUsedUpToday(Type type, int id) const {
  namespace TimeUtils = framework::TimeUtils;
  const int limit = GetConsumeItemIDAndAmount(type, id).value_or(ConsumeCost{}).limitPerDay;
  const records::AdsData& today = CurrentPlayer().adsdata();
  const bool isCurrent = TimeUtils::GetDayQuotient(today.lastresetadcounttimestamp()) ==
                         TimeUtils::GetDayQuotient(TimeUtils::GetNowTimestamp());
  const records::AdsInfo& bought = records::ValueOf(today.mapadsinfo().infomap(), tables::OfferKey(type, id));
  return limit > 0 && isCurrent && bought.todaywatchedcount() >= limit;
}

}  // namespace gameplay
