/*
 * Declares the results screen and the row it repeats for each car. The panel creates the rows
 * below resultContent and calls Init on each of them with the event and its place in the finishing
 * order. After that neither panel nor rows update themselves.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/screens/PanelModule.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// One car's row on the board of results.
class SettlementResultItem : public framework::EntityBase {
 public:
  void Init(const records::RaceEventConfig& event, size_t index);  ///< 0 is the winner

 private:
  Bound<engine::Text> rankText{this, "InfoLayout_HorizontalLayoutGroup/Rank/Rank_Text"};
  Bound<engine::Text> nickNameText{this, "InfoLayout_HorizontalLayoutGroup/NickName/NickName_Text"};
  Bound<engine::Text> resultText{this, "InfoLayout_HorizontalLayoutGroup/Result/Result_Text"};
  // At most one of these three is active, as Init compares each with a different medal number.
  Bound<engine::Object> goldMedalBGImage{this, "Background/GoldMedalBG_Image"};
  Bound<engine::Object> silverMedalBGImage{this, "Background/SilverMedalBG_Image"};
  Bound<engine::Object> bronzeMedalBGImage{this, "Background/BronzeMedalBG_Image"};
  Bound<engine::Object> selfIndicatorImage{this, "Background/SelfIndicator_Image"};
};

/// The results of a race and what it paid. Continue shows the rewards and returns to the world; retry races again.
class SettlementPanel : public framework::PanelBase {
 public:
  explicit SettlementPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  // Fills the whole panel, so RaceManager must have the results before the panel opens.
  void Awake() override;

 private:
  // Awake calls these helpers only after it has checked that there is an event, hence the
  // references.
  void ShowEvent(const records::RaceEventConfig& event);
  void ShowMedal(const records::RaceEventConfig& event);
  void ShowRewards();

// Adjacent string literals are joined by the compiler, so INFO "Chapter_Text" becomes
// "RightWindow/RewardInfoRoot_VerticalLayoutGroup/Chapter_Text". The macro is undefined again
// below, so that such a common name doesn't reach the files that include this header.
#define INFO "RightWindow/RewardInfoRoot_VerticalLayoutGroup/"
  Bound<engine::Button> continueButton{this, "BottomWindow/BottomButton_HorizontalLayoutGroup/Continue_Button"};
  Bound<engine::Button> retryButton{this, "BottomWindow/BottomButton_HorizontalLayoutGroup/Retry_Button"};
  Bound<engine::Object> resultContent{
      this, "LeftWindow/SpeedBoardRoot_Transform/ResultItem_ScrollView/Viewport/ResultItemContent_Transform"};
  Bound<engine::Image> trackImage{this, "Track_Image"};
  Bound<engine::Text> chapterText{this, INFO "Chapter_Text"};
  Bound<engine::Image> raceModeImage{this, INFO "TrackTitle_HorizontalLayoutGroup/RaceMode_Image"};
  Bound<engine::Text> trackTitleText{this, INFO "TrackTitle_HorizontalLayoutGroup/TrackTitle_Text"};
  Bound<engine::Text> finishRankText{this, INFO "FinishRank_Text"};
  Bound<engine::Image> medalImage{this, INFO "Medal/Medal_Image"};
  Bound<engine::Text> medalText{this, INFO "Medal/Medal_Text"};
  Bound<engine::Object> rewardRoot{this, INFO "RewardRoot_Transform"};
#undef INFO
};

class SettlementModule : public framework::PanelModule<SettlementPanel> {};

}  // namespace gameplay
