/*
 * Builds the store panel from StoreModel and controls when it opens and closes. The module picks
 * the day's promotions before a panel exists; the panel's Awake then creates one card per
 * promotion and hands the offer groups to a reusable cell list. Both opening and closing ask the
 * property panel to refresh.
 */
#include "gameplay/daily/store/Store.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"

namespace gameplay {

void StorePanel::Awake() {
  CommonBackButton::Create(*gameObject, "STORE", [this] { Module.OnCloseClick(); });
  const StoreModel& model = StoreModel::Instance();
  for (size_t i = 0; i < model.PromotingConfigList.size(); ++i)
    promotingItems_.emplace_back(framework::MakeEntity<StorePromotingItem>(*promotingContent))->Refresh(i);
  // The lambda outlives Awake, which is fine because its reference is bound to the StoreModel
  // singleton and not to a local object.
  groups_.Show(*groupList, model.StoreGroupInfoList.size(), [&model](StoreGroupItem& cell, int index) {
    cell.Refresh(model.StoreGroupInfoList.at(static_cast<size_t>(index)));
  });
}

void StorePanel::UpdatePerSecond() {
  for (const auto& item : promotingItems_) item->UpdatePerSecond();
}

bool StoreModule::CanOpenInPopupQueue() {
  return ModuleEntryModel::Instance().IsModuleEntryOpen(records::ModuleEntryType::Store);
}

void StoreModule::OpenPanel(const framework::MessageParams& parameters) {
  if (!CanOpenInPopupQueue() || IsPanelOpen()) return;
  // Picking again under an existing panel would change the list that its cards were built from by
  // index.
  if (!HasPanel()) StoreModel::Instance().PickPromotions();  // the game may have been open since yesterday
  PanelModule::OpenPanel(parameters);
  framework::Send(framework::PanelMessageID::PropertyPanel_Refresh);
}

void StoreModule::ClosePanel(const framework::MessageParams& parameters) {
  if (!HasPanel()) return;
  PanelModule::ClosePanel(parameters);
  framework::Send(framework::PanelMessageID::PropertyPanel_Refresh);
}

}  // namespace gameplay
