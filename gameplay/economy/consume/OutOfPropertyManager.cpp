#include "gameplay/economy/consume/OutOfPropertyManager.hpp"

#include <algorithm>

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/items/ItemModel.hpp"
#include "gameplay/economy/consume/ConsumeModel.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"

namespace gameplay {

namespace {

using Offer = records::OutOfPropertyConfig;

bool CanBeHad(const Offer& offer) {
  constexpr auto kType = records::ConsumeModuleType::OutOfProperty;
  const ConsumeModel& prices = ConsumeModel::Instance();
  if (prices.IsUsedUpToday(kType, offer.id())) return false;
  if (offer.consumeitemid() == kWatchAdsItemID) return VideoAdsManager::Instance().IsAdOpenByType(kType);
  // For the price of another offer only what the player can pay: cash for coins for cash would go round in circles.
  const bool isForOffer = framework::UIModuleManager::Instance().IsUIModuleOpened<OutOfPropertyModule>();
  return !isForOffer || prices.GetShortfall(offer.consumeitemid(), offer.consumeitemcount()) == 0;
}

/// The next offer of the rotation, or if it can't be had now, the first other one that covers the need.
const Offer* ChooseOffer(int itemID, int64_t requireAmount) {
  const Offer* next = OutOfPropertyModel::Instance().GetAvailableConfigForRequireAmount(itemID, requireAmount);
  if (!next || CanBeHad(*next)) return next;
  const auto& offers = framework::OutOfPropertyConfigModel::Instance().List();
  const auto other = std::ranges::find_if(offers, [&](const Offer& offer) {
    return offer.outofitemid() == itemID && offer.packid() == 0 && offer.outofitemcount() >= requireAmount &&
           CanBeHad(offer);
  });
  return other == offers.end() ? nullptr : &*other;
}

}  // namespace

void OutOfPropertyManager::ShowOutOfProperty(int itemID, int64_t requireAmount, framework::Callback finishCallback) {
  const records::ItemConfig* item = framework::ItemConfigModel::Instance().GetConfigByID(itemID);
  const Offer* offer = item ? ChooseOffer(itemID, requireAmount) : nullptr;
  if (!offer) {
    const bool hasName = item && !item->displayname().empty();
    framework::PopupMessageManager::Instance().ShowTip(hasName ? "Not enough " + item->displayname() : "Not enough");
    if (finishCallback) finishCallback();
    return;
  }
  CurrentConfig = offer;
  CurrentConfigList = OutOfPropertyModel::Instance().GetAvailablePackConfigListForRequireAmount(itemID, requireAmount);
  CurrentItemType = static_cast<records::ItemType>(item->itemtype());
  CurrentRequireItemCount = requireAmount;
  framework::Send(framework::PanelMessageID::OutOfPropertyPanel_OpenWithCloseCallback, std::move(finishCallback));
}

}  // namespace gameplay
