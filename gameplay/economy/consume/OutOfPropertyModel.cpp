#include "gameplay/economy/consume/OutOfPropertyModel.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"

namespace gameplay {

OutOfPropertyModel::Pack& OutOfPropertyModel::Rotation::GroupOf(int64_t amount) {
  for (Pack& group : groups)
    if (group.front()->outofitemcount() == amount) return group;
  return groups.emplace_back();
}

const OutOfPropertyModel::Pack* OutOfPropertyModel::Rotation::Next(int64_t requireAmount) {
  if (usedAmounts.size() >= groups.size()) usedAmounts.clear();
  for (const Pack& group : groups) {
    const int64_t amount = group.front()->outofitemcount();
    if (amount >= requireAmount && usedAmounts.insert(amount).second) return &group;
  }
  return nullptr;
}

void OutOfPropertyModel::OnConfigLoaded() {
  itemIDOutOfPropertyInfoDic_.clear();
  for (const Offer& offer : framework::OutOfPropertyConfigModel::Instance().List()) AddOneConfig(offer);
}

void OutOfPropertyModel::AddOneConfig(const Offer& offer) {
  OutOfPropertyItemInfo& info = itemIDOutOfPropertyInfoDic_[offer.outofitemid()];
  if (!info.MaxAmountConfig) info.MaxAmountConfig = &offer;
  if (offer.packid() != 0) return info.packs.GroupOf(offer.outofitemcount()).push_back(&offer);

  Pack& single = info.singles.GroupOf(offer.outofitemcount());
  if (single.empty())
    single.push_back(&offer);
  else
    framework::LogUtils::Error("duplicate offer amount in row", offer.id());
  // A row of a pack is the fallback only for an item without single offers.
  if (info.MaxAmountConfig->packid() != 0 || info.MaxAmountConfig->outofitemcount() < offer.outofitemcount())
    info.MaxAmountConfig = &offer;
}

const OutOfPropertyModel::Offer* OutOfPropertyModel::GetAvailableConfigForRequireAmount(int itemID,
                                                                                        int64_t requireAmount) {
  const auto found = itemIDOutOfPropertyInfoDic_.find(itemID);
  if (found == itemIDOutOfPropertyInfoDic_.end()) {
    framework::LogUtils::Error("no offer for item", itemID, "amount", requireAmount);
    return nullptr;
  }
  const Pack* single = found->second.singles.Next(requireAmount);
  return single ? single->front() : found->second.MaxAmountConfig;
}

OutOfPropertyModel::Pack OutOfPropertyModel::GetAvailablePackConfigListForRequireAmount(int itemID,
                                                                                        int64_t requireAmount) {
  const auto found = itemIDOutOfPropertyInfoDic_.find(itemID);
  if (found == itemIDOutOfPropertyInfoDic_.end()) return {};
  const Pack* pack = found->second.packs.Next(requireAmount);
  return pack ? *pack : Pack{};
}

}  // namespace gameplay
