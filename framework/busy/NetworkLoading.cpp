#include "framework/busy/NetworkLoading.hpp"

#include <algorithm>

#include "framework/CoroutineManager.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using protocol::CommandID;

namespace {

constexpr float kTimeOut = 10;   // s that the spinner stays without an answer
constexpr float kRoundTime = 1;  // s for one turn of the wheel, in which the dots light up one by one
constexpr float kDarkDot = 0.2f;

template <size_t N>
bool IsIn(const CommandID (&list)[N], const MessageParams& parameters) {
  return std::find(std::begin(list), std::end(list), parameters.GetData<CommandID>(0)) != std::end(list);
}

constexpr CommandID kNeverShow[] = {protocol::EHeart_Client2Server, protocol::ECloudSave_Client2Server,
                                    protocol::ESyncGameState_Client2Server, protocol::ESyncServerTime_Client2Server,
                                    protocol::ESyncFacebookFriend_Client2Server};
constexpr CommandID kShowAtOnce[] = {protocol::ELogin_Client2Server, protocol::ERegister_Client2Server,
                                     protocol::EConfirmRegister_Client2Server,
                                     protocol::EResendCheckCode_Client2Server};
constexpr CommandID kNeverClose[] = {protocol::ECloudSave_Server2Client};

void Note(const char* operation, const char* text, std::source_location place = std::source_location::current()) {
  if (LogUtils::EnableLog()) LogUtils::Info({std::string("[NetworkLoadingModule] ") + operation + "() " + text, place});
}

}  // namespace

void NetworkLoadingPanel::SetVisable(bool visible) {
  root->alpha = visible ? 1 : 0;
  if (!visible)
    GameWorld().Get<engine::Tweens>().Stop(waiting_);
  else if (!waiting_)
    waiting_ =
        Play(engine::Tween({}, kRoundTime, engine::Ease::Linear, [this](float share) { ShowWaiting(share); }).Loop());
}

void NetworkLoadingPanel::ShowWaiting(float share) {
  circleImage->GetObject().SetLocalRotation(engine::Quat::Euler(0, 0, -360 * share));
  const auto& all = dots->Children();
  const auto lit = static_cast<size_t>(share * static_cast<float>(all.size()));
  for (size_t i = 0; i < all.size(); ++i) all[i]->Get<engine::Element>()->opacity = i <= lit ? 1 : kDarkDot;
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

void NetworkLoadingModule::OpenPanel(const MessageParams& parameters) {
  isLoadingOpened_ = true;
  PanelModule::OpenPanel(parameters);
  Cover(true, true);
}

void NetworkLoadingModule::HidePanel(const MessageParams& parameters) {
  isLoadingOpened_ = false;
  PanelModule::HidePanel(parameters);
  Cover(false, false);
}

void NetworkLoadingModule::ClosePanel(const MessageParams& parameters) {
  isLoadingOpened_ = false;
  Cover(false, false);
  PanelModule::ClosePanel(parameters);
}

void NetworkLoadingModule::ShowLoadingWithDelay(const MessageParams& parameters) {
  if (isLoadingLocked_) return Note(__func__, "IsLoadingLocked == true, return");
  if (IsIn(kNeverShow, parameters)) return Note(__func__, "this command never shows it, return");
  if (IsIn(kShowAtOnce, parameters)) return OpenPanel({});
  if (isLoadingOpened_) return Note(__func__, "IsLoadingOpened == true, return");
  StopPending();
  OpenPanel({});
  Cover(false, true);
  Later(static_cast<float>(parameters.GetData<int>(1)), true);
}

void NetworkLoadingModule::ShowLoadingImmediately(const MessageParams&) {
  if (isLoadingLocked_) return Note(__func__, "IsLoadingLocked == true, return");
  OpenPanel({});
  Later(kTimeOut, false);
}

void NetworkLoadingModule::CloseLoadingImmediately(const MessageParams& parameters) {
  if (isLoadingLocked_) return Note(__func__, "IsLoadingLocked == true, return");
  if (IsIn(kNeverClose, parameters)) return Note(__func__, "this command never closes it, return");
  StopPending();
  HidePanel({});
}

void NetworkLoadingModule::CloseLoadingWithDelay(const MessageParams& parameters) {
  if (isLoadingLocked_) return Note(__func__, "IsLoadingLocked == true, return");
  if (!isLoadingOpened_) return Note(__func__, "IsLoadingOpened == false, return");
  Later(static_cast<float>(parameters.GetData<int>(1)), false);
}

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

void NetworkLoadingModule::Cover(bool visible, bool blocks) {
  if (!HasPanel()) return;
  panel->SetVisable(visible);
  panel->SetBlockRaycast(blocks);
}

void NetworkLoadingModule::StopPending() {
  CoroutineManager::Instance().StopRoutine(pending_);
}

/// Plain data for the task below, which outlives no module: the registry keeps those for the whole run.
static engine::Task AfterSeconds(CoroutineManager*, float seconds, NetworkLoadingModule* module,
                                 void (NetworkLoadingModule::*then)()) {
  co_await engine::Seconds(seconds);
  (module->*then)();
}

void NetworkLoadingModule::Later(float seconds, bool show) {
  StopPending();
  CoroutineManager& host = CoroutineManager::Instance();
  pending_ = host.StartRoutine(
      AfterSeconds(&host, seconds, this, show ? &NetworkLoadingModule::Show : &NetworkLoadingModule::Hide));
}

void NetworkLoadingModule::Show() {
  OpenPanel({});
  Note("SetLoadingState", "OpenPanel");
  Later(kTimeOut, false);
}

void NetworkLoadingModule::Hide() {
  HidePanel({});
  Note("SetLoadingState", "HidePanel");
}

void NetworkLoadingManager::ShowLoadingImmediately(CommandID command) {
  Send(ModuleMessageID::ShowLoadingImmediately, command);
}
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
