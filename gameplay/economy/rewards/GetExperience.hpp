#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/economy/rewards/RewardStageModule.hpp"

namespace gameplay {

class GetExperienceModule;

/// One line of the experience screen: what it was earned for, and how much.
class GetExperienceItem : public framework::EntityBase {
 public:
  void Init(int index, const records::ItemInfo& itemInfo);
  void PlayMoveOutAnimation();      ///< slides in
  void PlayExplosionInAnimation();  ///< bursts away

 private:
  float delay_ = 0;  ///< s
  Bound<engine::CanvasGroup> root{this, "Root_CanvasGroup"};
  Bound<engine::Text> titleText{this, "Root_CanvasGroup/Title_Text"};
  Bound<engine::Text> amountText{this, "Root_CanvasGroup/ExpInfo_HorizontalLayoutGroup/AddExp_Text"};
};

/// Counts a stage's experience into the level ring, with a burst when a level is crossed.
class GetExperiencePanel : public framework::PanelBase {
 public:
  explicit GetExperiencePanel(GetExperienceModule& module);
  void Awake() override;

 private:
  int64_t CreateGetExperienceItem();  ///< returns the sum of the entries
  void StartAnimation(int64_t last, int64_t next);
  void StartCount(int64_t from, int64_t to, float seconds);
  void SetLevelText(int64_t experience);
  void PlayLevelUpEffect();

  GetExperienceModule& module_;
  std::vector<framework::EntityRef<GetExperienceItem>> items_;
  Bound<engine::Object> itemContent{
      this, "RightWindow/ItemRoot/GetExperienceItem_ScrollView/Viewport/GetExperienceItemContent_Transform"};
  Bound<engine::CanvasGroup> ring{this, "BottomWindow/LevelProgressCircle_CanvasGroup"};
  Bound<engine::Text> levelText{this, "BottomWindow/LevelProgressCircle_CanvasGroup/CurentLevel_Text"};
  Bound<engine::Text> levelExpText{this, "BottomWindow/LevelProgressCircle_CanvasGroup/LevelExp_Text"};
  Bound<engine::Image> ringFill{this, "BottomWindow/LevelProgressCircle_CanvasGroup/CircleFill_Image"};
  Bound<engine::CanvasGroup> levelUpHint{this, "BottomWindow/LevelUpHint_CanvasGroup"};
  Bound<engine::Object> levelUpBurst{this, "BottomWindow/LevelUpParticleEffect_Transform"};
  Bound<engine::Button> continueButton{this, "BottomWindow/BottomButton_HorizontalLayoutGroup/Continue_Button"};
};

class GetExperienceModule
    : public RewardStageModule<GetExperiencePanel, GetExperienceModule, ShowRewardPanelType::GetExperiencePanel> {};

}  // namespace gameplay
