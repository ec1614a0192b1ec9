#include "gameplay/economy/consume/OutOfPropertyManager.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/items/ItemModel.hpp"
#include "gameplay/economy/consume/ConsumeModel.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"

namespace gameplay {

namespace {

bool CanPay(const records::OutOfPropertyConfig& offer) {
  return ConsumeModel::Instance().GetShortfall(offer.consumeitemid(), offer.consumeitemcount()) == 0;
}

/// Skips video offers while videos aren't available.
const records::OutOfPropertyConfig* ChooseOffer(int itemID, int64_t requireAmount) {
  const bool canWatch = VideoAdsManager::Instance().IsAdOpenByType(records::ConsumeModuleType::OutOfProperty);
  // For the price of another offer only what the player can pay: cash for coins for cash would go round in circles.
  const bool isForOffer = framework::UIModuleManager::Instance().IsUIModuleOpened<OutOfPropertyModule>();
  for (int tries = framework::OutOfPropertyConfigModel::Instance().Count(); tries > 0; --tries) {
    const auto* offer = OutOfPropertyModel::Instance().GetAvailableConfigForRequireAmount(itemID, requireAmount);
    if (!offer) return nullptr;
    const bool isVideo = offer->consumeitemid() == kWatchAdsItemID;
    if (isVideo ? canWatch : !isForOffer || CanPay(*offer)) return offer;
  }
  return nullptr;
}

}  // namespace

void OutOfPropertyManager::ShowOutOfProperty(int itemID, int64_t requireAmount, framework::Callback finishCallback) {
  const records::ItemConfig* item = framework::ItemConfigModel::Instance().GetConfigByID(itemID);
  const records::OutOfPropertyConfig* offer = item ? ChooseOffer(itemID, requireAmount) : nullptr;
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
