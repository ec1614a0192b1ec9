/*
 * Counts down to the start time held by ServerMaintenanceProxy. The text is worked out from the
 * clock in each frame, while the bar runs down by real frame time from the span that
 * BeginCountdown measured. The panel may open long before it is visible; it stays transparent and
 * lets input through until 300 s are left.
 */
#include "gameplay/account/maintenance/ServerMaintenanceProgress.hpp"

#include <algorithm>

#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/account/session/SystemProxy.hpp"

namespace gameplay {

static int64_t SecondsUntilMaintenance() {
  return ServerMaintenanceProxy::Instance().ServerMaintenanceStartTime - framework::TimeUtils::GetNowTimestamp();
}

void ServerMaintenanceProgressPanel::Awake() {
  OnClick(confirmButton, [this] { ShowDialog(false); });
  // Must be read before BeginCountdown moves the dialog, as it is the place where each slide ends.
  dialogPosition_ = dialog->AnchoredPosition();
  BeginCountdown();
  ShowTimeLeft();
}

void ServerMaintenanceProgressPanel::ShowDialog(bool shown) {
  dialog->GetObject().SetActive(shown);
  timerSmallText->GetObject().SetActive(!shown);
}

void ServerMaintenanceProgressPanel::BeginCountdown() {
  using engine::Element;
  constexpr engine::Vec2 kSlideOffset{0, 300};
  constexpr float kSlideTime = 0.3f;
  KillAllTweens();
  ShowDialog(true);
  dialog->SetAnchoredPosition(dialogPosition_ + kSlideOffset);
  Play(engine::Change<&Element::AnchoredPosition, &Element::SetAnchoredPosition>(*dialog, dialogPosition_, kSlideTime));
  startRemainTimeGap_ = static_cast<float>(SecondsUntilMaintenance());
  remainTimer_ = startRemainTimeGap_;
}

void ServerMaintenanceProgressPanel::ShowTimeLeft() {
  constexpr int64_t kVisibleSeconds = 300;
  const int64_t secondsLeft = SecondsUntilMaintenance();
  // At 0 the panel still shows; below that it closes. A start time of 0 also lands here, far below
  // zero.
  if (secondsLeft < 0) return Module.OnCloseClick();
  const bool isVisible = secondsLeft <= kVisibleSeconds;
  // hitTest still holds the previous state, so this must come before it is set. Opened 420 s
  // ahead, the panel begins again at 300, and the bar starts full instead of at 300/420.
  if (isVisible && !root->hitTest) BeginCountdown();
  root->alpha = isVisible ? 1 : 0;
  root->hitTest = isVisible;
  timerBigText->text = "Server Maintenance In " + framework::TimeDisplayUtils::GetActivityEndDisplay(secondsLeft);
  timerSmallText->text = timerBigText->text;
}

void ServerMaintenanceProgressPanel::Update(float /*deltaTime*/) {
  remainTimer_ = std::max(remainTimer_ - framework::GameWorld().RealDelta(), 0.0f);
  // The check avoids a division by zero when the countdown begins with no time left.
  fillImage->fillAmount = startRemainTimeGap_ > 0 ? remainTimer_ / startRemainTimeGap_ : 0;
  ShowTimeLeft();
}

void ServerMaintenanceProgressModule::OpenPanel(const framework::MessageParams& parameters) {
  framework::Send(framework::PanelMessageID::EarlyAccessPanel_Close);
  PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
