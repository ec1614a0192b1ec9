#include "gameplay/base/popup_queue/PopupPanelManager.hpp"

#include <algorithm>

#include "framework/CoroutineManager.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/JsonUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace gameplay {

using framework::CloudSaveKey;
using framework::CloudSaveManager;

namespace {

bool IsMainMenuInFront() {
  const std::shared_ptr<framework::PanelBase> front = framework::UICanvasManager::Instance().FrontPanel();
  return front && front->Name() == "MainMenuPanel";
}

engine::Task OnceInMainMenu(framework::Callback open) {
  while (!IsMainMenuInFront()) co_await engine::NextFrame();
  open();
}

}  // namespace

void PopupPanelManager::Init() {
  framework::Listen<&PopupPanelManager::LoadTodayCounts>(framework::GamePlayMessageID::EnterGameSuccess, this);
  framework::Listen<&PopupPanelManager::EndStage>(framework::CoreMessageID::SceneExit, this);
}

void PopupPanelManager::LoadTodayCounts() {
  using Counts = decltype(todayPopupCountDic_);
  CloudSaveManager& cloud = CloudSaveManager::Instance();
  if (!framework::TimeUtils::IsToday(cloud.GetLong(CloudSaveKey::DailyPopupPanelCountResetTimestamp))) {
    cloud.SetLong(CloudSaveKey::DailyPopupPanelCountResetTimestamp, framework::TimeUtils::GetNowTimestamp());
    todayPopupCountDic_.clear();
    return SaveTodayCounts();  // or, if the game ended before the stage, the next login would read yesterday's
  }
  if (IsShowingPopup) return;  // a re-login: the running stage's counts aren't saved yet
  const std::string json = cloud.GetString(CloudSaveKey::DailyPopupPanelCountDicJson);
  todayPopupCountDic_ = framework::JsonUtils::ToObject<Counts>(json).value_or(Counts{});
}

void PopupPanelManager::SaveTodayCounts() const {
  CloudSaveManager::Instance().SetString(CloudSaveKey::DailyPopupPanelCountDicJson,
                                         framework::JsonUtils::ToJson(todayPopupCountDic_));
}

void PopupPanelManager::StartPopupPanels(records::PopupPanelStage stage) {
  constexpr int kUnlimited = -1;
  if (IsShowingPopup) return framework::LogUtils::Warning("a popup stage is running; ignoring stage", stage);
  CurrentPopupStage = stage;
  for (const records::PopupPanelConfig& row : framework::PopupPanelConfigModel::Instance().List()) {
    // An earlier stage may still be waiting for the main menu.
    const bool isQueued = std::ranges::find(waitingForPopupConfigQueue_, row.panelname(),
                                            &records::PopupPanelConfig::panelname) != waitingForPopupConfigQueue_.end();
    if (row.popuppanelstage() != static_cast<int>(stage) || isQueued) continue;
    const int openedToday = todayPopupCountDic_[row.id()];
    if (openedToday < row.dialypopupcount() || row.dialypopupcount() == kUnlimited)
      waitingForPopupConfigQueue_.push_back(&row);
  }
  PopupNextPanel();
}

void PopupPanelManager::PopupNextPanel() {
  if (waitingForPopupConfigQueue_.empty()) return EndStage();
  if (!IsMainMenuInFront()) {
    const auto open = [this] {
      wait_ = {};
      PopupNextPanel();
    };
    if (!wait_) wait_ = framework::CoroutineManager::Instance().StartRoutine(OnceInMainMenu(open));
    return;
  }
  IsShowingPopup = true;
  CurrentPopupConfig = waitingForPopupConfigQueue_.front();
  waitingForPopupConfigQueue_.pop_front();
  ++todayPopupCountDic_[CurrentPopupConfig->id()];

  const auto entry = std::make_shared<const int>(++entryID_);
  framework::Send(CurrentPopupConfig->panelname() + "_OpenByPopupQueue", CurrentPopupConfig, [this, entry] {
    if (*entry == entryID_) PopupNextPanel();
  });
  // If no module has called the continuation or kept a copy of it, nothing would ever end this entry.
  if (*entry != entryID_ || entry.use_count() > 1) return;
  framework::LogUtils::Warning("no screen answers the popup", CurrentPopupConfig->panelname());
  PopupNextPanel();
}

void PopupPanelManager::EndStage() {
  if (!std::exchange(IsShowingPopup, false)) return;
  ++entryID_;
  waitingForPopupConfigQueue_.clear();
  SaveTodayCounts();
}

}  // namespace gameplay
