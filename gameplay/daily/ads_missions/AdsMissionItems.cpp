/*
 * Fills the three widgets of the video mission panel: the tab with its countdown, the stage card,
 * and the strip that holds a group's cards. All read their state from AdsMissionModel at each
 * refresh. Control flows back only from the tab, which changes the selected group when it is
 * pressed or when its time is over; the model then sends a refresh message. Each Init has to run
 * before the first refresh, because it sets the group or stage that the others look up.
 */
#include "gameplay/daily/ads_missions/AdsMissionItems.hpp"

#include "framework/utils/TimeDisplayUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "framework/utils/TransformUtils.hpp"
#include "gameplay/daily/ads_missions/AdsMissionModel.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"

namespace gameplay {
namespace {

constexpr float kDimmedOpacity = 0.3f;

engine::Color CaptionColor(bool isCurrent) {
  return {1, 1, 1, isCurrent ? 1 : kDimmedOpacity};
}

}  // namespace

// ---- the tab ----

void AdsMissionTitleItem::Init(int index) {
  const AdsMissionModel& model = AdsMissionModel::Instance();
  groupID_ = model.GroupIDList[index];
  // A group is listed only together with its first stage, so a listed group has a current stage
  // and the pointer isn't null.
  const std::string& startTime = model.GetCurrentClaimingStageConfig(groupID_)->starttime();
  activityStartTimestamp_ = framework::TimeUtils::GetTimestampFromFormatedString(startTime);
  // The countdown runs to the next midnight, not to the end time in the table.
  activityEndTimestamp_ = framework::TimeUtils::GetTomorrowZeroOClockTimestamp();
  gameObject->name = "AdsMissionTitleItem_" + std::to_string(groupID_);
  titleText->text = model.GetGroupTitle(groupID_);
  selectedImage->color = model.GetThemeColor(groupID_);
  OnClick(selectButton, [this] { AdsMissionModel::Instance().SetGroupID(groupID_); });
}

void AdsMissionTitleItem::RefreshDisplay() {
  const bool isSelected = AdsMissionModel::Instance().CurrentGroupID == groupID_;
  selectedImage->GetObject().SetActive(isSelected);
  titleText->color = CaptionColor(isSelected);
  // Also checks the time, so a refresh can hide this tab and move the selection.
  UpdatePerSecond();
}

void AdsMissionTitleItem::UpdatePerSecond() {
  // A hidden tab stays hidden. This also ends the recursion when hiding a tab triggers a refresh
  // of all tabs.
  if (!gameObject->IsActiveSelf()) return;
  const int64_t now = framework::TimeUtils::GetNowTimestamp();
  // At midnight now reaches the old end. If the group is still within its table times, the end
  // moves to the following midnight and the countdown starts again; otherwise the tab falls
  // through to hiding.
  const bool goesOnTomorrow = now >= activityEndTimestamp_ && AdsMissionModel::Instance().IsGroupActive(groupID_);
  if (goesOnTomorrow) activityEndTimestamp_ = framework::TimeUtils::GetTomorrowZeroOClockTimestamp();
  if (activityStartTimestamp_ <= now && now < activityEndTimestamp_) {
    timerText->text = "Ends In: " + framework::TimeDisplayUtils::GetActivityEndDisplay(activityEndTimestamp_ - now);
    return;
  }
  gameObject->SetActive(false);  // first, because the selection refreshes all tabs
  AdsMissionModel::Instance().SelectNextActiveGroup();
}

// ---- the card ----

void AdsMissionStageItem::Init(int index, const records::AdsMissionConfig& stage) {
  constexpr float kRewardSpacing = 16;
  index_ = index;
  // Keeps the address of the table row, so the row has to outlive the card.
  stage_ = &stage;
  gameObject->name = "AdsMissionStageItem_" + std::to_string(stage.id());
  stageText->text = "STAGE " + std::to_string(index + 1);
  rewards_ = CommonRewardItemManager::Instance().CreateRewardItemGroup(&rewardRoot->GetObject(), stage.rewarddic(),
                                                                       false, 1, kRewardSpacing);
}

void AdsMissionStageItem::RefreshDisplay() {
  const AdsMissionModel& model = AdsMissionModel::Instance();
  const bool isCompleted = model.IsStageCompleted(*stage_);
  // After the last stage the model keeps returning the last index. With three stages completed,
  // the third card still has the bright caption, and the extra test below is what removes its
  // mark.
  const bool isCurrent = index_ == model.GetCurrentClaimingStageIndex(stage_->groupid());
  stageText->color = CaptionColor(isCurrent);
  currentMark->SetActive(isCurrent && !isCompleted);
  checkMark->SetActive(isCompleted);
  rewardRoot->opacity = isCompleted ? kDimmedOpacity : 1;
  rewards_->ApplyPreset(RewardPreset::Stacked);
  rewards_->SetClaimedState(!isCompleted, false, false, false, false);
}

// ---- the strip ----

void AdsMissionStageScrollRect::Init(int groupID) {
  groupID_ = groupID;
  for (const records::AdsMissionConfig* stage : AdsMissionModel::Instance().GetGroupConfig(groupID)) {
    const auto card = framework::MakeEntity<AdsMissionStageItem>(grid->GetObject());
    // The size before the push is the card's own index, starting at 0.
    card->Init(static_cast<int>(cards_.size()), *stage);
    cards_.push_back(card);
  }
}

void AdsMissionStageScrollRect::RefreshDisplay() {
  for (const auto& card : cards_) card->RefreshDisplay();
}

void AdsMissionStageScrollRect::JumpToCurrentIndex(float windowWidth) {
  constexpr float kDuration = 0.7f;
  const int index = AdsMissionModel::Instance().GetCurrentClaimingStageIndex(groupID_);
  // The strip doesn't know the visible width, so the panel passes it in.
  framework::TransformUtils::HorizontalJumpToCurrentIndex(*scrollView, *grid, kDuration, index,
                                                          static_cast<int>(cards_.size()), windowWidth);
}

}  // namespace gameplay
