/*
 * Shows the daily check-in screen and runs it from opening to collection. The module first asks
 * for the reward groups, then copies the matching rows into its two lists, and only then opens the
 * panel, whose Awake builds the cells from those lists. A tap goes from the panel through the
 * module to CheckInModel, whose finish callback closes the screen. Cells read today's state once,
 * in Init, and do not follow later changes.
 */
#include "gameplay/daily/check_in/CheckIn.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/daily/check_in/CheckInProxy.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"
#include "tables/Rules.hpp"

namespace gameplay {
namespace {

constexpr float kClaimedOpacity = 0.3f;

// The casts come before the division, since whole numbers would give 0 for a day short of the
// maximum. With a maximum of 30, day 15 gives 0.5.
float FractionOfTotalSeries(int days) {
  return static_cast<float>(days) / static_cast<float>(tables::MaxTotalCheckInDays(framework::ConfigTables()));
}

}  // namespace

// ---- the cells ----

void CheckInDayItem::Init(const records::CheckInConfig& row) {
  constexpr float kRewardSpacing = 20;
  const CheckInModel& model = CheckInModel::Instance();
  // If today is day 3 and still uncollected, days 1 and 2 are claimed, day 3 is available and day
  // 4 is neither. Once collected, day 3 counts as claimed too.
  const bool isToday = row.days() == model.TodaysCheckInDays();
  const bool isClaimed = row.days() < model.TodaysCheckInDays() || (isToday && model.HasTodayCheckedIn());
  gameObject->name = "CheckInDayItem_" + std::to_string(row.id());
  dayText->text = "DAY " + std::to_string(row.days());
  available->SetActive(isToday && !isClaimed);
  claimed->SetActive(isClaimed);
  normal->opacity = isClaimed ? kClaimedOpacity : 1;
  const auto rewards = CommonRewardItemManager::Instance().CreateRewardItemGroup(rewardRoot.Get(), row.rewarddic(),
                                                                                 true, 1, kRewardSpacing);
  rewards->ApplyPreset(RewardPreset::Stacked);
  if (isClaimed) rewards->SetClaimedState(false, false, false, false, false);
}

void CheckInProgressItem::Init(const records::CheckInConfig& row) {
  constexpr float kRewardScale = 0.55f;
  constexpr float kRewardSpacing = 8;
  const bool isReached = CheckInModel::Instance().TotalCheckInDays() >= row.days();
  gameObject->name = "CheckInProgressItem_" + std::to_string(row.id());
  dayText->text = std::to_string(row.days());
  claimed->SetActive(isReached);
  rewardRoot->opacity = isReached ? kClaimedOpacity : 1;
  CommonRewardItemManager::Instance()
      .CreateRewardItemGroup(&rewardRoot->GetObject(), row.rewarddic(), true, kRewardScale, kRewardSpacing)
      ->ApplyPreset(RewardPreset::IconOnly);

  // Both anchors meet in one point of the bar, at the same fraction that RefreshProgress gives the
  // fill for that many days, so the fill reaches a milestone exactly when its day is reached.
  // Taking the cell out of the flow keeps the parent's layout from moving it.
  engine::Element& cell = *rectTransform();
  cell.outsideFlow = true;
  cell.anchorMin = {FractionOfTotalSeries(row.days()), 0.5f};
  cell.anchorMax = cell.anchorMin;
  cell.SetAnchoredPosition({});
}

// ---- the panel ----

CheckInPanel::CheckInPanel(CheckInModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}),
      module_(module) {}

void CheckInPanel::Awake() {
  CommonBackButton::Create(*gameObject, "DAILY CHECK-IN", [this] { Module.OnCloseClick(); });
  OnClick(collectButton, [this] { module_.OnTapToCollectClick(); });
  OnClick(fullScreenButton, [this] { module_.OnTapToCollectClick(); });
  // Needs the module's lists to be filled already; with empty lists the panel would have no cells.
  CreateCells();
  RefreshTimer();
  RefreshProgress();
}

void CheckInPanel::CreateCells() {
  constexpr int kSpecialDay = 7;
  for (const records::CheckInConfig* row : module_.ContinuousCheckInConfigList)
    framework::MakeEntity<CheckInDayItem>(row->days() == kSpecialDay ? *specialDay : *normalDays)->Init(*row);
  for (const records::CheckInConfig* row : module_.TotalCheckInConfigList)
    framework::MakeEntity<CheckInProgressItem>(*milestones)->Init(*row);
}

void CheckInPanel::RefreshTimer() {
  const bool isDone = CheckInModel::Instance().HasTodayCheckedIn();
  timer->SetActive(isDone);
  collectButton->GetObject().SetActive(!isDone);
  fullScreenButton->GetObject().SetActive(!isDone);
  // Zero switches the countdown off, so UpdatePerSecond returns at once while the reward can still
  // be collected.
  nextCheckInTime_ = isDone ? framework::TimeUtils::GetTomorrowZeroOClockTimestamp() : 0;
  // Writes the countdown now rather than at the next tick.
  UpdatePerSecond();
}

void CheckInPanel::UpdatePerSecond() {
  if (!nextCheckInTime_) return;
  const int64_t left = nextCheckInTime_ - framework::TimeUtils::GetNowTimestamp();
  // After midnight the cells describe yesterday, so the panel closes instead of refreshing.
  if (left <= 0) return Module.OnCloseClick();
  timerText->text = "NEXT REWARD: " + framework::TimeDisplayUtils::GetTimeGaphhmmss(left);
}

void CheckInPanel::RefreshProgress() {
  const int days = CheckInModel::Instance().TotalCheckInDays();
  totalText->text = std::to_string(days);
  progressFill->fillAmount = FractionOfTotalSeries(days);
  progressFill->GetObject().SetActive(days > 0);
}

// ---- the module ----

void CheckInModule::OpenPanel(const framework::MessageParams& parameters) {
  if (!PlayerDataModel::Instance().Data()) return;
  isOpening_ = true;
  // Runs when the answer arrives, after OpenPanel has returned, so it keeps its own copy of the
  // parameters.
  const auto open = [this, parameters] {
    // Taking the flag lets one answer open the panel. If a close came first, or an earlier answer
    // has used the flag, nothing opens.
    if (!std::exchange(isOpening_, false)) return;
    // Must follow the answer, which brings the group IDs, and precede the panel, which reads the
    // lists.
    InitCheckInConfigList();
    PanelModule::OpenPanel(parameters);
    framework::Send(framework::PanelMessageID::PropertyPanel_Refresh);
  };
  const auto letTheQueueGoOn = [this](const std::string& /*error*/) { OnCloseClick(); };
  CheckInProxy::Instance().GetCheckInGroupID(open, letTheQueueGoOn);
}

void CheckInModule::ClosePanel(const framework::MessageParams& parameters) {
  // Cancels an opening that still waits for its answer, which would otherwise bring the panel up
  // after the close.
  isOpening_ = false;
  PanelModule::ClosePanel(parameters);
  framework::Send(framework::PanelMessageID::PropertyPanel_Refresh);
}

void CheckInModule::InitCheckInConfigList() {
  const records::CheckInData& data = CurrentPlayer().checkindata();
  ContinuousCheckInConfigList =
      CheckInModel::Instance().GetContinuousCheckInConfigList(data.continuouscheckingroupid());
  TotalCheckInConfigList = CheckInModel::Instance().GetTotalCheckInConfigList(data.totalcheckingroupid());
}

void CheckInModule::OnTapToCollectClick() {
  if (CheckInModel::Instance().HasTodayCheckedIn()) return;
  // A second tap would only earn an error. Either answer closes the panel.
  if (HasPanel()) panel->canvasGroup->interactable = false;
  // On success the model has already sent a close message before the rewards; this callback comes
  // after them.
  CheckInModel::Instance().CheckIn([this] { OnCloseClick(); });
}

}  // namespace gameplay
