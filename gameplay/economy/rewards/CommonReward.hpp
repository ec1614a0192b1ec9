/*
 * Pages through a common reward stage: the module holds the stage while its panels come and go,
 * and a panel takes its items from there.
 */
#pragma once
#include "engine/ui/elements/Text.hpp"
#include "gameplay/economy/rewards/RewardStageModule.hpp"

namespace gameplay {

class CommonRewardModule;

/// One page of up to five reward items. Each page is a new panel.
class CommonRewardPanel : public framework::PanelBase {
 public:
  explicit CommonRewardPanel(CommonRewardModule& module);
  void Awake() override;

 private:
  void CreateAllRewardItems();
  void CreateOneItem(const records::ItemInfo& item, int index);
  void PlayCollectAnimation();

  CommonRewardModule& module_;
  Bound<engine::Element> grid{this, "MiddleWindow/Content/RewardLayoutRoot_GridLayoutGroup"};
  Bound<engine::Object> cellTemplate{
      this, "MiddleWindow/Content/RewardLayoutRoot_GridLayoutGroup/CommonRewardItem_Transform"};
  Bound<engine::Text> titleText{
      this, "TopWindow/HorizontalLayout/NotificationContent/NotificationTemplate_Button/Title_Text"};
  Bound<engine::Button> collectButton{this, "BottomWindow/TapToCollect_Button"};
};

class CommonRewardModule
    : public RewardStageModule<CommonRewardPanel, CommonRewardModule, ShowRewardPanelType::CommonRewardPanel> {
 public:
  // Also sizes the panel's spacing table, so change the two together.
  static constexpr int MaxItemCountPerPage = 5;

  void CloseAndOpenPanel() {
    // The next page opens only once the close calls back. It gets no parameters and reads the
    // remaining items from CurrentShowingStage.
    CloseAndThen([this] { OpenPanel({}); });
  }
};

}  // namespace gameplay
