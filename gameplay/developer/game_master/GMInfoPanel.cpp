#include "gameplay/developer/game_master/GMInfoPanel.hpp"

#include <sstream>

#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/account/session/LoginModel.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "platform/PlatformBridgeManager.hpp"

namespace gameplay {

namespace {

bool IsStatusLineHidden() {
  return framework::CloudSaveManager::Instance().GetBool(framework::CloudSaveKey::NeedHideGMInfo);
}

}  // namespace

GMInfoPanel::GMInfoPanel(framework::UIModuleBase& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::EffectLayer}) {}

void GMInfoPanel::Awake() {
  appVersion_ = platform::PlatformBridgeManager::Instance().GetAppVersion();
  OnClick(toggleButton, [] {
    framework::CloudSaveManager::Instance().SetBool(framework::CloudSaveKey::NeedHideGMInfo, !IsStatusLineHidden());
  });
}

void GMInfoPanel::Update(float) {
  infoText->text = StatusLine();
  infoRoot->alpha = IsStatusLineHidden() ? 0 : 1;
}

std::string GMInfoPanel::StatusLine() const {
  namespace TimeUtils = framework::TimeUtils;
  constexpr const char* kGap = "   ";
  std::ostringstream line;
  const RaceSceneModel& race = RaceSceneModel::Instance();
  if (race.CurrentState == RaceSceneState::Racing) {
    line << kGap;
    if (race.CurrentRaceEventConfig) line << "RaceEventID: " << race.CurrentRaceEventConfig->id();
    if (race.CurrentDrivingVehicleConfig) line << " VehicleID: " << race.CurrentDrivingVehicleConfig->id();
  }
  if (const records::SceneConfig* scene = framework::AppSceneManager::Instance().CurrentSceneConfig())
    line << kGap << "Scene: " << records::NameOf(static_cast<records::SceneID>(scene->id()));
  line << kGap << records::LoginType_Name(framework::PreferencesManager::Instance().LoginType());
  if (LoginManager::Instance().IsLogedIn()) line << kGap << "UserID: " << CurrentPlayer().id();
  const records::ServerInfo& server = LoginModel::Instance().ServerInfo;
  line << kGap << "IP: " << server.serverip() << ':' << server.serverport();
  line << kGap << "ServerVersion: " << server.serverversion();
  line << kGap << "ClientVersion: " << appVersion_;
  line << kGap << "UTC: " << TimeUtils::TimestampToStringUTC(TimeUtils::GetNowTimestamp()) << kGap;
  const CommonRewardManager& rewards = CommonRewardManager::Instance();
  if (rewards.IsShowingReward) line << "Reason: " << records::AddPropertyReason_Name(rewards.CurrentShowingReason);
  return line.str();
}

}  // namespace gameplay
