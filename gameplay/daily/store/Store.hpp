/*
 * Declares the store screen and the module that decides when it may open. The panel owns its
 * promotion cards and its group list, while the offers themselves stay in StoreModel.
 */
#pragma once
#include "framework/screens/CellList.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/daily/store/StoreCards.hpp"

namespace gameplay {

/// Today's offers on the left, and a list of offer groups on the right.
class StorePanel : public framework::PanelBase {
 public:
  explicit StorePanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}) {}
  void Awake() override;
  void UpdatePerSecond() override;

 private:
  // Filled once in Awake, in the order of PromotingConfigList, and ticked every second for the
  // countdowns.
  std::vector<framework::EntityRef<StorePromotingItem>> promotingItems_;
  framework::CellList<StoreGroupItem> groups_;
  Bound<engine::Object> promotingContent{
      this, "BottomWindow/LeftInfo_Root/Promoting_ScrollView/Viewport/PromotingContent_Transform"};
  Bound<engine::LoopVerticalScrollRect> groupList{this, "BottomWindow/RightInfo_Root/GroupItem_LoopVerticalScrollRect"};
};

class StoreModule : public framework::PanelModule<StorePanel> {
 public:
  // Also guards OpenPanel, so a closed store entry blocks direct opening as well as the popup
  // queue.
  bool CanOpenInPopupQueue() override;
  void OpenPanel(const framework::MessageParams& parameters) override;
  void ClosePanel(const framework::MessageParams& parameters) override;
};

}  // namespace gameplay
