/*
 * Runs the panel of rewarded-video missions. Awake builds the rewards, the watch button and one
 * tab per group; RefreshPanel then lets the tabs settle the selection, asks the model for the
 * group's current stage and redraws strip, progress and rewards from it. A finished video first
 * moves the bar ahead on screen, then starts the reward display, whose callback refreshes the
 * panel from the record.
 */
#include "gameplay/daily/ads_missions/AdsMission.hpp"

#include "framework/screens/CommonConsumeManager.hpp"
#include "framework/utils/TransformUtils.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/daily/ads_missions/AdsMissionModel.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"

namespace gameplay {

constexpr auto kMissionAd = records::ConsumeModuleType::AdsMissionAd;
// Also the delay before the rewards, so that they start when the bar has arrived.
constexpr float kFillDuration = 0.5f;

void AdsMissionPanel::Awake() {
  constexpr float kRewardScale = 0.7f;
  constexpr float kRewardSpacing = 30;
  CommonBackButton::Create(*gameObject, "AD BLITZ", [this] { Module.OnCloseClick(); });
  framework::Listen<&AdsMissionPanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
  rewards_ = framework::MakeEntity<CommonRewardItemGroup>(*rewardRoot);
  rewards_->Init(*rewardRoot, true, kRewardScale, kRewardSpacing);
  watchButton_ = framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
      watchButtonRoot.Get(), kMissionAd, 0, WhileAlive([this] { OnWatchAdsSuccess(); }));
  for (int i = 0; i < std::ssize(AdsMissionModel::Instance().GroupIDList); ++i) {
    tabs_.push_back(framework::MakeEntity<AdsMissionTitleItem>(*tabRoot));
    tabs_.back()->Init(i);
  }
  RefreshPanel({});
}

void AdsMissionPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  // With an empty table there are no tabs and the selected group is 0, for which the lookups below
  // would log an error.
  if (tabs_.empty()) return;
  for (const auto& tab : tabs_) tab->RefreshDisplay();  // an expired tab selects another group
  const AdsMissionModel& model = AdsMissionModel::Instance();
  const records::AdsMissionConfig* stage = model.GetCurrentClaimingStageConfig(model.CurrentGroupID);
  if (!stage) return;
  ShowStrip(model.CurrentGroupID);
  RefreshProgressDisplay(*stage);
  rewards_->ChangeItemInfo(stage->rewarddic());
  rewards_->ApplyPreset(RewardPreset::Stacked);
}

void AdsMissionPanel::UpdatePerSecond() {
  for (const auto& tab : tabs_) tab->UpdatePerSecond();
}

void AdsMissionPanel::ShowStrip(int groupID) {
  framework::TransformUtils::DisactiveAllChild(*stripRoot);
  // A strip is made when its group is first shown and kept for later. Since all children were just
  // switched off, it has to be activated again below even if it's an old one.
  auto& strip = stageScrollRectDic_[groupID];
  if (!strip) {
    strip = framework::MakeEntity<AdsMissionStageScrollRect>(*stripRoot);
    strip->Init(groupID);
  }
  strip->gameObject->SetActive(true);
  strip->RefreshDisplay();
  strip->JumpToCurrentIndex(rightRoot->Size().x);
}

void AdsMissionPanel::RefreshProgressDisplay(const records::AdsMissionConfig& stage) {
  const AdsMissionModel& model = AdsMissionModel::Instance();
  const int watched = model.GetTodayGroupAdsWatchedCount(stage.groupid());
  // The first showing of a group stores the present count, so nothing animates. If 2 was shown and
  // the record now says 3, the values differ and the bar moves. The reference stays bound to the
  // map entry, which is updated only after the comparison.
  int& lastShown = lastUIShowingWatchedCountDic_.try_emplace(stage.groupid(), watched).first->second;
  numerator_ = model.GetProgressNumerator(stage);
  // Two stages with the same target would give 0, and ShowProgress divides by this.
  denominator_ = std::max(1, model.GetProgressDenominator(stage));
  ShowProgress(watched != lastShown);
  lastShown = watched;

  const engine::Color color = model.GetThemeColor(stage.groupid());
  progressFill->color = color;
  // The button was created with ID 0 and gets the ID of the current stage here.
  watchButton_->UpdateAssociatedConfigID(stage.id());
  watchButton_->SetBGColor(color);
  // After the last stage a video would pay nothing, and still count against the limit that all groups share.
  const bool canWatch = !model.IsStageCompleted(stage) && VideoAdsManager::Instance().IsAdOpenByType(kMissionAd);
  watchButtonRoot->SetActive(canWatch);
  doneNote->SetActive(!canWatch);
}

void AdsMissionPanel::ShowProgress(bool isAnimated) {
  progressText->text = std::to_string(numerator_) + "/" + std::to_string(denominator_);
  // Only the bar is capped. A count of 5 out of 3 still reads 5/3 in the text.
  const float fraction = std::min(1.0f, static_cast<float>(numerator_) / static_cast<float>(denominator_));
  if (!isAnimated) {
    progressFill->fillAmount = fraction;
    return;
  }
  // Blocks input until the fill ends; the follow-up below is what gives it back.
  canvasGroup->interactable = false;
  Play(engine::Change<&engine::Image::fillAmount>(*progressFill, fraction, kFillDuration).Then([this] {
    canvasGroup->interactable = true;
  }));
}

void AdsMissionPanel::OnWatchAdsSuccess() {
  // Counts the video on screen without reading the record. The refresh after the rewards replaces
  // this value with the model's.
  ++numerator_;
  ShowProgress(true);
  DelayCall(kFillDuration,
            [this] { CommonRewardManager::Instance().StartShowReward(WhileAlive([this] { RefreshPanel({}); })); });
}

}  // namespace gameplay
