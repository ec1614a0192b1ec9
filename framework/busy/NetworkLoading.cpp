/*
 * Runs the busy indicator as a small state machine driven by bus messages. The manager's calls
 * become messages, the module's listeners check the lock and the command lists, and the panel
 * shows the result. The overlay has two independent properties, being visible and blocking input,
 * so a wait can begin unseen. All waiting goes through Schedule, which keeps a single pending
 * timer that ends in Show or Hide.
 */
#include "framework/busy/NetworkLoading.hpp"

#include <algorithm>

#include "framework/CoroutineManager.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using protocol::CommandID;

namespace {

constexpr float kTimeOut = 10;    // s that the spinner stays without a response
constexpr float kSpinPeriod = 1;  // s per revolution, during which the dots light up in turn
constexpr float kUnlitOpacity = 0.2f;

// With empty parameters GetData returns the zero CommandID, which is then looked up like a real
// one.
template <size_t N>
bool IsIn(const CommandID (&list)[N], const MessageParams& parameters) {
  return std::find(std::begin(list), std::end(list), parameters.GetData<CommandID>(0)) != std::end(list);
}

// Only ShowLoadingWithDelay consults this list; ShowLoadingImmediately ignores its command.
constexpr CommandID kNeverShow[] = {protocol::EHeart_Client2Server, protocol::ECloudSave_Client2Server,
                                    protocol::ESyncGameState_Client2Server, protocol::ESyncServerTime_Client2Server,
                                    protocol::ESyncFacebookFriend_Client2Server};
// These skip the invisible stage of ShowLoadingWithDelay.
constexpr CommandID kShowAtOnce[] = {protocol::ELogin_Client2Server, protocol::ERegister_Client2Server,
                                     protocol::EConfirmRegister_Client2Server,
                                     protocol::EResendCheckCode_Client2Server};
// Cloud saves don't open the indicator with a delay, so their response mustn't end the wait for
// another request either.
constexpr CommandID kNeverClose[] = {protocol::ECloudSave_Server2Client};

// The default argument is evaluated at the call, so the log entry carries the caller's location.
void LogStep(const char* operation, const char* text, std::source_location location = std::source_location::current()) {
  if (LogUtils::EnableLog())
    LogUtils::Info({std::string("[NetworkLoadingModule] ") + operation + "() " + text, location});
}

}  // namespace

// Changes only the look; input blocking is set apart by SetBlockRaycast. A spin that is already
// running isn't started again, so repeated shows don't make it jump.
void NetworkLoadingPanel::SetVisable(bool visible) {
  root->alpha = visible ? 1 : 0;
  if (!visible)
    GameWorld().Get<engine::Tweens>().Stop(spinTween_);
  else if (!spinTween_)
    spinTween_ = Play(
        engine::Tween({}, kSpinPeriod, engine::Ease::Linear, [this](float fraction) { Animate(fraction); }).Loop());
}

// With 8 dots and a fraction of 0.5, lit is 4: dots 0 to 4 are fully opaque and the other three
// are dim. Every child of the dots object must have an Element.
void NetworkLoadingPanel::Animate(float fraction) {
  circleImage->GetObject().SetLocalRotation(engine::Quat::Euler(0, 0, -360 * fraction));
  const auto& all = dots->Children();
  const auto lit = static_cast<size_t>(fraction * static_cast<float>(all.size()));
  for (size_t i = 0; i < all.size(); ++i) all[i]->Get<engine::Element>()->opacity = i <= lit ? 1 : kUnlitOpacity;
}

void NetworkLoadingModule::AddListener() {
  Listen<&NetworkLoadingModule::ShowLoadingImmediately>(ModuleMessageID::ShowLoadingImmediately, this);
  Listen<&NetworkLoadingModule::ShowLoadingWithDelay>(ModuleMessageID::ShowLoadingWithDelay, this);
  Listen<&NetworkLoadingModule::ShowLoadingImmediatelyAndLock>(ModuleMessageID::ShowLoadingImmediatelyAndLock, this);
  Listen<&NetworkLoadingModule::CloseLoadingImmediately>(ModuleMessageID::CloseLoadingImmediately, this);
  Listen<&NetworkLoadingModule::CloseLoadingWithDelay>(ModuleMessageID::CloseLoadingWithDelay, this);
  Listen<&NetworkLoadingModule::UnlockAndCloseLoadingImmediately>(ModuleMessageID::UnlockAndCloseLoadingImmediately,
                                                                  this);
}

// The flag is also true while the overlay is still invisible. SetOverlay follows the base call
// because it does nothing until there is a panel.
void NetworkLoadingModule::OpenPanel(const MessageParams& parameters) {
  isLoadingOpened_ = true;
  PanelModule::OpenPanel(parameters);
  SetOverlay(true, true);
}

void NetworkLoadingModule::HidePanel(const MessageParams& parameters) {
  isLoadingOpened_ = false;
  PanelModule::HidePanel(parameters);
  SetOverlay(false, false);
}

// Unlike in HidePanel, the overlay is reset before the base call, while the panel can still be
// reached.
void NetworkLoadingModule::ClosePanel(const MessageParams& parameters) {
  isLoadingOpened_ = false;
  SetOverlay(false, false);
  PanelModule::ClosePanel(parameters);
}

void NetworkLoadingModule::ShowLoadingWithDelay(const MessageParams& parameters) {
  if (isLoadingLocked_) return LogStep(__func__, "IsLoadingLocked == true, return");
  if (IsIn(kNeverShow, parameters)) return LogStep(__func__, "this command never shows it, return");
  // Tested before the opened state, so such a command also reveals an overlay that is still in its
  // invisible stage.
  if (IsIn(kShowAtOnce, parameters)) return OpenPanel({});
  // A further request leaves the running timer alone and so doesn't prolong the wait.
  if (isLoadingOpened_) return LogStep(__func__, "IsLoadingOpened == true, return");
  StopPending();
  OpenPanel({});
  // OpenPanel has just made the overlay visible; this hides it again but keeps blocking input
  // until Show runs.
  SetOverlay(false, true);
  Schedule(static_cast<float>(parameters.GetData<int>(1)), true);
}

void NetworkLoadingModule::ShowLoadingImmediately(const MessageParams&) {
  if (isLoadingLocked_) return LogStep(__func__, "IsLoadingLocked == true, return");
  OpenPanel({});
  // Replaces any pending timer, so each immediate show restarts the 10 s timeout.
  Schedule(kTimeOut, false);
}

void NetworkLoadingModule::CloseLoadingImmediately(const MessageParams& parameters) {
  if (isLoadingLocked_) return LogStep(__func__, "IsLoadingLocked == true, return");
  if (IsIn(kNeverClose, parameters)) return LogStep(__func__, "this command never closes it, return");
  StopPending();
  HidePanel({});
}

void NetworkLoadingModule::CloseLoadingWithDelay(const MessageParams& parameters) {
  if (isLoadingLocked_) return LogStep(__func__, "IsLoadingLocked == true, return");
  if (!isLoadingOpened_) return LogStep(__func__, "IsLoadingOpened == false, return");
  // Also replaces a pending Show: a close during the invisible stage means that the spinner never
  // appears.
  Schedule(static_cast<float>(parameters.GetData<int>(1)), false);
}

// The lock is lifted first, or a second call would be turned away by ShowLoadingImmediately.
// StopPending then drops the timeout which that call has just scheduled, so the overlay stays
// until it is unlocked.
void NetworkLoadingModule::ShowLoadingImmediatelyAndLock() {
  isLoadingLocked_ = false;
  ShowLoadingImmediately({});
  isLoadingLocked_ = true;
  StopPending();
}

void NetworkLoadingModule::UnlockAndCloseLoadingImmediately() {
  isLoadingLocked_ = false;
  CloseLoadingImmediately({});
}

void NetworkLoadingModule::SetOverlay(bool visible, bool blocks) {
  if (!HasPanel()) return;
  panel->SetVisable(visible);
  panel->SetBlockRaycast(blocks);
}

void NetworkLoadingModule::StopPending() {
  CoroutineManager::Instance().StopRoutine(pending_);
}

/// The raw module pointer is safe: modules live for the whole game.
static engine::Task AfterSeconds(CoroutineManager*, float seconds, NetworkLoadingModule* module,
                                 void (NetworkLoadingModule::*then)()) {
  co_await engine::Seconds(seconds);
  (module->*then)();
}

// Stopping the old timer first keeps at most one alive. Show calls this from inside the pending
// routine, so StopRoutine must accept the routine that is currently running.
void NetworkLoadingModule::Schedule(float seconds, bool show) {
  StopPending();
  CoroutineManager& host = CoroutineManager::Instance();
  pending_ = host.StartRoutine(
      AfterSeconds(&host, seconds, this, show ? &NetworkLoadingModule::Show : &NetworkLoadingModule::Hide));
}

void NetworkLoadingModule::Show() {
  OpenPanel({});
  LogStep("SetLoadingState", "OpenPanel");
  Schedule(kTimeOut, false);
}

// Doesn't check the lock. It needn't, because locking stops the pending timer and the locked
// listeners schedule no other.
void NetworkLoadingModule::Hide() {
  HidePanel({});
  LogStep("SetLoadingState", "HidePanel");
}

void NetworkLoadingManager::ShowLoadingImmediately(CommandID command) {
  Send(ModuleMessageID::ShowLoadingImmediately, command);
}
// The listener reads the command at index 0 and the delay at index 1 as exactly an int; a float
// would be read as 0.
void NetworkLoadingManager::ShowLoadingWithDelay(CommandID command, int seconds) {
  Send(ModuleMessageID::ShowLoadingWithDelay, command, seconds);
}
void NetworkLoadingManager::CloseLoadingImmediately(CommandID command) {
  Send(ModuleMessageID::CloseLoadingImmediately, command);
}
void NetworkLoadingManager::CloseLoadingWithDelay(CommandID command, int seconds) {
  Send(ModuleMessageID::CloseLoadingWithDelay, command, seconds);
}
void NetworkLoadingManager::ShowLoadingImmediatelyAndLock() {
  Send(ModuleMessageID::ShowLoadingImmediatelyAndLock);
}
void NetworkLoadingManager::UnlockAndCloseLoadingImmediately() {
  Send(ModuleMessageID::UnlockAndCloseLoadingImmediately);
}

}  // namespace framework
