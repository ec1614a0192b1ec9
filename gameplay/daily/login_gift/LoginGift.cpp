/*
 * Runs the login gift popup from choosing the offer to showing what was bought. The module has the
 * model pick the current offer and opens the panel only if there is one; the panel then keeps that
 * offer and counts down to midnight. A purchase comes back to the module, which closes the popup
 * before the rewards appear.
 */
#include "gameplay/daily/login_gift/LoginGift.hpp"

#include "framework/screens/CommonConsumeManager.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/items/LoginGiftModel.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"

namespace gameplay {

LoginGiftPanel::LoginGiftPanel(LoginGiftModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer,
                         .animationType = framework::PanelAnimationType::ZoomOut,
                         .needBlackMask = true,
                         .needBlurMask = true}),
      module_(module) {}

void LoginGiftPanel::Awake() {
  constexpr float kRewardSpacing = 64;
  // Relies on OpenPanel having ruled out a null offer, as the lines below read it unchecked.
  offer_ = LoginGiftModel::Instance().CurrentConfig;
  deadline_ = framework::TimeUtils::GetTomorrowZeroOClockTimestamp();
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  rewards_ = framework::MakeEntity<CommonRewardItemGroup>(*rewardRoot);
  rewards_->Init(*rewardRoot, true, 1, kRewardSpacing);
  // The callback captures the module and not the panel, so it does not depend on the panel still
  // being there when the payment succeeds.
  framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
      buttonRoot.Get(), records::ConsumeModuleType::LoginGift, offer_->id(),
      [&module = module_] { module.OnConsumeSuccess(); });
  // Needs rewards_, which is why the reward group is made first.
  RefreshPanel({});
  UpdatePerSecond();
}

void LoginGiftPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  titleText->text = offer_->title();
  subTitleText->text = offer_->subtitle();
  descriptionText->text = offer_->description();
  discountText->text = std::to_string(offer_->discountpercent()) + "% OFF";
  rewards_->ChangeItemInfo(offer_->rewarddic());
  rewards_->ApplyPreset(RewardPreset::Offer);
}

void LoginGiftPanel::UpdatePerSecond() {
  const int64_t left = deadline_ - framework::TimeUtils::GetNowTimestamp();
  if (left <= 0) return Module.OnCloseClick();
  timerText->text = "Ends In: " + framework::TimeDisplayUtils::GetActivityEndDisplay(left);
}

void LoginGiftModule::OpenPanel(const framework::MessageParams& parameters) {
  // Chosen anew at each opening, so an offer from an earlier day is not shown again.
  LoginGiftModel::Instance().InitCurrentConfig();
  if (!LoginGiftModel::Instance().CurrentConfig) return OnCloseClick();
  PanelModule::OpenPanel(parameters);
}

void LoginGiftModule::OnConsumeSuccess() {
  OnCloseClick();
  CommonRewardManager::Instance().StartShowReward();
}

}  // namespace gameplay
