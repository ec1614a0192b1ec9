/*
 * Declares the login gift popup and the module that opens it. The module decides whether there is
 * an offer and handles the purchase; the panel displays one offer and its remaining time until it
 * closes.
 */
#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"

namespace gameplay {

// The panel needs only a reference to the module, whose base class in turn needs the panel.
class LoginGiftModule;

/// A popup with the discounted offer of the weekday. It closes itself at midnight UTC.
class LoginGiftPanel : public framework::PanelBase {
 public:
  explicit LoginGiftPanel(LoginGiftModule& module);
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;
  void UpdatePerSecond() override;

 private:
  LoginGiftModule& module_;
  const records::LoginGiftConfig* offer_ = nullptr;  ///< fixed, so that the texts always match the pay button
  // The next midnight as a timestamp, taken once in Awake; the remaining time is worked out from
  // it at each tick.
  int64_t deadline_ = 0;
  // Made once in Awake; later refreshes only change its contents.
  framework::EntityRef<CommonRewardItemGroup> rewards_;

  Bound<engine::Button> closeButton{this, "Window/RightRoot_Transform/Title/Close_Button"};
  Bound<engine::Text> titleText{this, "Window/RightRoot_Transform/Title/Title_Text"};
  Bound<engine::Text> descriptionText{this, "Window/RightRoot_Transform/Description/Description_Text"};
  Bound<engine::Text> discountText{this, "Window/RightRoot_Transform/Description/DiscountInfo_Transform/Discount_Text"};
  Bound<engine::Object> rewardRoot{this, "Window/RightRoot_Transform/RewardRoot_Transform"};
  // Empty until Awake creates the pay button for the offer under it.
  Bound<engine::Object> buttonRoot{this, "Window/RightRoot_Transform/BottomButtonRoot/ConsumeButtonRoot_Transform"};
  Bound<engine::Text> subTitleText{this, "Window/LeftRoot_Transform/BottomInfo/SubTitle_Text"};
  Bound<engine::Text> timerText{this, "Window/LeftRoot_Transform/BottomInfo/Timer_Text"};
};

class LoginGiftModule : public framework::PanelModule<LoginGiftPanel, LoginGiftModule> {
 public:
  // Closes instead of opening when the model has no current offer.
  void OpenPanel(const framework::MessageParams& parameters) override;
  void OnConsumeSuccess();
};

}  // namespace gameplay
