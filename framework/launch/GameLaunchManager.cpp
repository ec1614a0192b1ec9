/*
 * Brings the game from start-up to its first panel. One group of managers starts at once, then the
 * latest config files are fetched, and the callback starts the remaining managers and decides what
 * to show. The checks after the fetch read the config tables and the preferences, so moving them
 * ahead of it would make them judge by older tables.
 */
#include "framework/launch/GameLaunchManager.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/Starters.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/cloud/FileManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/tables/ConfigUpdateManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "tables/ConfigKeys.hpp"
#include "tables/Values.hpp"

namespace framework {

namespace {

std::string AppCommon(std::string_view key) {
  const records::AppCommonConfig* row = ConfigTables().Of<records::AppCommonConfig>().GetConfigByKey(key);
  return row ? row->value() : "";
}

}  // namespace

std::optional<bool> IsLowerVersion(const std::string& version, const std::string& than) {
  const auto a = tables::ParseVersion(version);
  const auto b = tables::ParseVersion(than);
  // No value means that at least one version couldn't be parsed; false means that both were and
  // the first isn't lower.
  return a && b ? std::optional(*a < *b) : std::nullopt;
}

std::string GetVersionDisplay() {
  std::string text = "Version: " + GameLaunchManager::appVersion() + "." + std::to_string(AppReleaseMode::svnRevision);
  if (const auto& fetched = ConfigUpdateManager::Instance().LatestConfigFileList())
    text += " Data: " + std::to_string(fetched->Revision) + " ";
  return text;
}

void GameLaunchManager::LaunchGame() {
  LogUtils::Lime("启动游戏玩法");
  InitGamePlayManager();
  Send(PanelMessageID::SplashBackgroundPanel_Open);
  // The callback uses this manager, so it must still exist when the fetch completes.
  ConfigUpdateManager::Instance().FetchLatestConfigFiles([this] {
    InitGamePlayManagerAfterConfigFetched();
    CheckNeedShowEarlyAccess();
    // Exactly one branch runs: an outdated app gets the update dialog even if the privacy policy
    // is still to be agreed to, and the splash starts only when neither is due.
    if (NeedUpdateVersion())
      Send(PanelMessageID::AppUpdateDialogPanel_Open);
    else if (NeedShowPrivacyPolicy())
      Send(PanelMessageID::PrivacyPolicyPanel_Open);
    else
      Starters::Start("ShowSplash");
  });
}

void GameLaunchManager::InitGamePlayManager() {
  LogUtils::Info();
  for (const char* name : {"LoginManager", "PropertyManager", "CommonRewardManager"}) Starters::Start(name);
  Starters::Start("NetworkLoadingManager", [] { NetworkLoadingManager::Instance().Init(); });
  Starters::Start("CloudSaveManager", [] { CloudSaveManager::Instance(); });
  Starters::Start("SequenceActionManager");
  Starters::Start("FileManager", [] { FileManager::Instance().Init(); });
  for (const char* name : {"ImageDownloadManager", "PopupPanelManager"}) Starters::Start(name);
}

void GameLaunchManager::InitGamePlayManagerAfterConfigFetched() {
  for (const char* name : {"ConfigResourceOutputManager", "VideoAdsManager", "VideoAdsSDKManager"})
    Starters::Start(name);
}

void GameLaunchManager::CheckNeedShowEarlyAccess() {
  if (AppReleaseMode::isEditor) return;
  // A value that can't be read as a switch counts as off.
  if (tables::ParseSwitch(AppCommon(tables::AppCommonConfigKey::NeedShowEarlyAccessTips)).value_or(false))
    Send(PanelMessageID::EarlyAccessPanel_Open);

  PreferencesManager& preferences = PreferencesManager::Instance();
  // This guards just the warning below; the early access panel above doesn't depend on it and can
  // open on each launch.
  if (preferences.HasShowBetaTestingTips()) return;
  PopupMessageManager::Instance().ShowWarning(
      "Tips",
      "This version is currently in the testing phase and may contain unforeseen bugs. We appreciate your valuable "
      "suggestions and feedback to help us improve the game.");
  // Set as soon as the warning is requested, not when the player closes it.
  preferences.SetHasShowBetaTestingTips(true);
}

bool GameLaunchManager::NeedUpdateVersion() const {
  const std::string minimum = AppCommon(tables::AppCommonConfigKey::MinAndroidLoginVersion);
  const std::string current = appVersion();
  const bool needed = IsLowerVersion(current, minimum).value_or(false);  // no minimum: no update
  LogUtils::Info("读取配置表后是否需要升级应用, needUpdateVersion: ", needed, ", currentAppVersionString: ", current,
                 ", configMinVersionString: ", minimum);
  return needed;
}

bool GameLaunchManager::NeedShowPrivacyPolicy() const {
  return !PreferencesManager::Instance().HasAgreePrivacyPolicy();
}

}  // namespace framework
