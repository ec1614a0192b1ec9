#include "gameplay/daily/achievements/Achievement.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/CommonConsumeManager.hpp"
#include "framework/utils/ColorUtils.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerInfoModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/daily/achievements/AchievementProxy.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"

namespace gameplay {
namespace {

constexpr auto kAdType = records::ConsumeModuleType::AchievementItemAd;

void ShowRewardAndRefresh() {
  CommonRewardManager::Instance().StartShowReward(
      [] { framework::Send(framework::PanelMessageID::AchievementPanel_Refresh); });
}

}  // namespace

// ---- the cell ----

void AchievementItem::Awake() {
  constexpr float kRewardScale = 0.7f;
  constexpr float kRewardSpacing = 16;
  OnClick(claimButton, [this] { OnClaimButtonClick(); });
  OnClick(grayClaimButton,
          [] { framework::PopupMessageManager::Instance().ShowTip("Finish Achievement To Claim Rewards"); });
  rewards_ = framework::MakeEntity<CommonRewardItemGroup>(*rewardRoot);
  rewards_->Init(*rewardRoot, true, kRewardScale, kRewardSpacing);
  adButton_ = framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(adsRoot.Get(), kAdType, 0,
                                                                                    Callback(ShowRewardAndRefresh));
  adButton_->SetBGColor(framework::ColorUtils::HexToColor("2BB248"));
  adButton_->SetResizeTextMaxSize(claimText->style.size);
}

void AchievementItem::RefreshDisplay(const records::AchievementConfig& tier) {
  const AchievementModel& model = AchievementModel::Instance();
  const records::AchievementInfo& info = model.InfoOf(static_cast<records::AchievementType>(tier.achievementtype()));
  tier_ = &tier;
  gameObject->name = "AchievementItem_" + std::to_string(tier.id());
  icon->icon.sprite = model.GetAchievementIconSprite(tier.achievementtype());
  titleText->text = tier.title();
  contentText->text = tier.subtitle();
  progressText->text = std::to_string(info.currentcondition()) + "/" + std::to_string(tier.achievementpoint());
  rewards_->ChangeItemInfo(tier.rewardinfo());
  rewards_->ApplyPreset(RewardPreset::Stacked);

  const bool canClaim = model.IsAchievementRewardAvailable(tier, info.currentcondition(), info.claimedcondition());
  claimButton->GetObject().SetActive(canClaim);
  grayClaimButton->GetObject().SetActive(!canClaim);
  adButton_->UpdateAssociatedConfigID(tier.id());
  adsRoot->SetActive(canClaim && VideoAdsManager::Instance().IsAdOpenByType(kAdType));
  ShowProgress(std::min(1.0f, model.GetAchievementProgress(tier, info.currentcondition())));
}

void AchievementItem::ShowProgress(float fraction) {
  constexpr float kDelay = 0.3f;
  constexpr float kDuration = 0.5f;
  AchievementModel& model = AchievementModel::Instance();
  KillAllTweens();  // a recycled cell may still be filling for its previous row
  if (model.IsAnimated(tier_->id())) return SetRingFill(fraction);
  model.SetAnimated(tier_->id());
  SetRingFill(0);
  const auto fill = [this](float value) { SetRingFill(value); };
  Play(engine::Count(0.0f, fraction, kDuration, fill, engine::Ease::OutSine).Delay(kDelay));
}

void AchievementItem::SetRingFill(float fraction) {
  constexpr float kMinVisibleFill = 0.02f;
  ringFill->fillAmount = fraction;
  ringFill->GetObject().SetActive(fraction > kMinVisibleFill);
}

void AchievementItem::OnClaimButtonClick() {
  AchievementProxy::Instance().SendClaimRequest(tier_->achievementtype(), ShowRewardAndRefresh);
}

// ---- the panel ----

void AchievementPanel::Awake() {
  CommonBackButton::Create(*gameObject, "ACHIEVEMENT", [this] { Module.OnCloseClick(); });
  framework::Listen<&AchievementPanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
  RefreshPanel({});
  UpdatePerSecond();
}

void AchievementPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  RefreshList();
  RefreshStatistics();
}

void AchievementPanel::RefreshList() {
  AchievementModel& model = AchievementModel::Instance();
  model.UpdateInProgressAchievementConfigList();
  allCompleted->SetActive(model.IsAllAchievementCompleted());
  list->GetObject().SetActive(!model.IsAllAchievementCompleted());
  const size_t previousCount = tiers_.size();
  tiers_ = model.InitedInProgressAchievementConfigList;
  if (tiers_.size() == previousCount) return cells_.Refresh();
  cells_.Show(*list, tiers_.size(), [this](AchievementItem& cell, int index) { cell.RefreshDisplay(*tiers_[index]); });
}

void AchievementPanel::RefreshStatistics() {
  const records::PlayerData& player = CurrentPlayer();
  goldText->text = std::to_string(PlayerInfoModel::GetGoldMedalCount(player));
  silverText->text = std::to_string(PlayerInfoModel::GetSilverMedalCount(player));
  bronzeText->text = std::to_string(PlayerInfoModel::GetBronzeMedalCount(player));
  carsText->text = std::to_string(PlayerInfoModel::GetOwnedVehicleCount(player));
  mileageText->text = PlayerInfoModel::GetMileageDisplay(player);
}

void AchievementPanel::UpdatePerSecond() {
  const int64_t seconds = PlayerInfoModel::Instance().GetTotalGamePlayTime();
  playTimeText->text = framework::TimeDisplayUtils::GetTimeDiffShowAll(seconds, "");
}

}  // namespace gameplay
