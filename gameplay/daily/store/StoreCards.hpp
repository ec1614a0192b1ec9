#pragma once
#include "gameplay/daily/store/StoreModel.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"

namespace gameplay {

/// What both kinds of store card share: one row's rewards and its pay button. A tap anywhere on the card pays.
class StoreCard : public framework::EntityBase {
 protected:
  void ShowOffer(const records::StoreConfig& offer, bool isHorizontal);
  void ShowAmountsBesideIcons();

  framework::EntityRef<CommonRewardItemGroup> rewardGroup_;
  framework::EntityRef<CommonConsumeButton> consumeButton_;
  Bound<engine::Object> rewardRoot{this, "Purchase_Button/RewardRoot_Transform"};
  Bound<engine::Object> consumeRoot{this, "Purchase_Button/ConsumeItemRoot_Transform"};

 private:
  Bound<engine::Button> purchaseButton{this, "Purchase_Button"};
};

/// A card of an offer group.
class StoreItem : public StoreCard {
 public:
  void Awake() override;
  void Refresh(const records::StoreConfig& offer);

 private:
  void RefreshVideoFooter();

  Bound<engine::Text> titleText{this, "Purchase_Button/TopDisplay/Title_Text"};
  Bound<engine::Object> backgrounds{this, "Purchase_Button/Background"};
  Bound<engine::Object> videoFooter{this, "Purchase_Button/AdsBottomDisplay_Transform"};
  Bound<engine::Text> videoText{
      this, "Purchase_Button/AdsBottomDisplay_Transform/AdsBottomLayout_HorizontalLayoutGroup/Ads_Text"};
};

/// One of today's offers, with a countdown to the end of the day.
class StorePromotingItem : public StoreCard {
 public:
  void Refresh(size_t index);
  void UpdatePerSecond();

 private:
  Bound<engine::Object> videoBackground{this, "Purchase_Button/VideoBG_Image"};
  Bound<engine::Text> titleText{this, "Purchase_Button/TopDisplay/PromotingTitle_Text"};
  Bound<engine::Text> pageText{this, "Purchase_Button/TopDisplay/Page_Text"};
  Bound<engine::Text> timerText{this, "Purchase_Button/BottomDisplay/Timer/Timer_Text"};
};

/// A cell of the store's list: a title and a row of cards that share its width.
class StoreGroupItem : public framework::EntityBase {
 public:
  void Refresh(const StoreGroupInfo& group);

 private:
  std::vector<framework::EntityRef<StoreItem>> storeItemList_;
  Bound<engine::Text> titleText{this, "GroupTitle_Text"};
  Bound<engine::Element> cardRow{this, "StoreItemRoot_RectTransform_LayoutElement"};
};

}  // namespace gameplay
