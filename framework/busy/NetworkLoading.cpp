#include "framework/busy/NetworkLoading.hpp"

#include <algorithm>

#include "framework/bus/MessageCenter.hpp"
#include "framework/launch/GameManager.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using protocol::CommandID;

namespace {

constexpr float kTimeOut = 10;  // s that the spinner stays without an answer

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

}  // namespace

void NetworkLoadingModule::AddListener() {
  PanelModule::AddListener();
  Listen<&NetworkLoadingModule::ShowLoadingImmediately>("ShowLoadingImmediately", this);
  Listen<&NetworkLoadingModule::ShowLoadingWithDelay>("ShowLoadingWithDelay", this);
  Listen<&NetworkLoadingModule::ShowLoadingImmediatelyAndLock>("ShowLoadingImmediatelyAndLock", this);
  Listen<&NetworkLoadingModule::CloseLoadingImmediately>("CloseLoadingImmediately", this);
  Listen<&NetworkLoadingModule::CloseLoadingWithDelay>("CloseLoadingWithDelay", this);
  Listen<&NetworkLoadingModule::UnlockAndCloseLoadingImmediately>("UnlockAndCloseLoadingImmediately", this);
}

void NetworkLoadingModule::RemoveListener() {
  PanelModule::RemoveListener();
  Unlisten<&NetworkLoadingModule::ShowLoadingImmediately>("ShowLoadingImmediately", this);
  Unlisten<&NetworkLoadingModule::ShowLoadingWithDelay>("ShowLoadingWithDelay", this);
  Unlisten<&NetworkLoadingModule::ShowLoadingImmediatelyAndLock>("ShowLoadingImmediatelyAndLock", this);
  Unlisten<&NetworkLoadingModule::CloseLoadingImmediately>("CloseLoadingImmediately", this);
  Unlisten<&NetworkLoadingModule::CloseLoadingWithDelay>("CloseLoadingWithDelay", this);
  Unlisten<&NetworkLoadingModule::UnlockAndCloseLoadingImmediately>("UnlockAndCloseLoadingImmediately", this);
}

void NetworkLoadingModule::OpenPanel(const MessageParams& parameters) {
  isLoadingOpened_ = true;
  PanelModule::OpenPanel(parameters);
  panel->SetVisable(true);
  panel->SetBlockRaycast(true);
}

void NetworkLoadingModule::HidePanel(const MessageParams& parameters) {
  isLoadingOpened_ = false;
  PanelModule::HidePanel(parameters);
  if (!panel) return;
  panel->SetVisable(false);
  panel->SetBlockRaycast(false);
}

void NetworkLoadingModule::ClosePanel(const MessageParams& parameters) {
  isLoadingOpened_ = false;
  if (panel) {
    panel->SetVisable(false);
    panel->SetBlockRaycast(false);
  }
  PanelModule::ClosePanel(parameters);
}

void NetworkLoadingModule::ShowLoadingWithDelay(const MessageParams& parameters) {
  if (isLoadingLocked_) return LogUtils::Info("IsLoadingLocked == true, return");
  if (IsIn(kNeverShow, parameters)) return LogUtils::Info("this command never shows it, return");
  if (IsIn(kShowAtOnce, parameters)) return OpenPanel({});
  if (isLoadingOpened_) return LogUtils::Info("IsLoadingOpened == true, return");
  StopPending();
  OpenPanel({});
  panel->SetVisable(false);
  Later(static_cast<float>(parameters.GetData<int>(1)), true);
}

void NetworkLoadingModule::ShowLoadingImmediately(const MessageParams&) {
  if (isLoadingLocked_) return LogUtils::Info("IsLoadingLocked == true, return");
  OpenPanel({});
  Later(kTimeOut, false);
}

void NetworkLoadingModule::CloseLoadingImmediately(const MessageParams& parameters) {
  if (isLoadingLocked_) return LogUtils::Info("IsLoadingLocked == true, return");
  if (IsIn(kNeverClose, parameters)) return LogUtils::Info("this command never closes it, return");
  StopPending();
  HidePanel({});
}

void NetworkLoadingModule::CloseLoadingWithDelay(const MessageParams& parameters) {
  if (isLoadingLocked_) return LogUtils::Info("IsLoadingLocked == true, return");
  if (!isLoadingOpened_) return LogUtils::Info("IsLoadingOpened == false, return");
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
  LogUtils::Info("OpenPanel");
  Later(kTimeOut, false);
}

void NetworkLoadingModule::Hide() {
  HidePanel({});
  LogUtils::Info("HidePanel");
}

void NetworkLoadingManager::ShowLoadingImmediately(CommandID command) {
  Send("ShowLoadingImmediately", command);
}
void NetworkLoadingManager::ShowLoadingWithDelay(CommandID command, int seconds) {
  Send("ShowLoadingWithDelay", command, seconds);
}
void NetworkLoadingManager::CloseLoadingImmediately(CommandID command) {
  Send("CloseLoadingImmediately", command);
}
void NetworkLoadingManager::CloseLoadingWithDelay(CommandID command, int seconds) {
  Send("CloseLoadingWithDelay", command, seconds);
}
void NetworkLoadingManager::ShowLoadingImmediatelyAndLock() {
  Send("ShowLoadingImmediatelyAndLock");
}
void NetworkLoadingManager::UnlockAndCloseLoadingImmediately() {
  Send("UnlockAndCloseLoadingImmediately");
}

}  // namespace framework
