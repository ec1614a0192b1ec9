/*
 * Fills the dialog that stops an outdated client: the running version, the required one, and a way
 * to the store. The required version is the one in the login server's info if that is set, else
 * the one in the config table. The update button is hidden when no store link is configured.
 */
#include "gameplay/account/app_update/AppUpdateDialog.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "gameplay/account/session/LoginModel.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "tables/ConfigKeys.hpp"

namespace gameplay {

/// The server's word, or before any login the table's.
static std::string RequiredVersion() {
  const std::string& fromServer = LoginModel::Instance().ServerInfo.minloginandroidversion();
  if (!fromServer.empty()) return fromServer;
  const auto* row =
      framework::AppCommonConfigModel::Instance().GetConfigByKey(tables::AppCommonConfigKey::MinAndroidLoginVersion);
  // Without a row the result is empty, and RefreshPanel then leaves the line blank instead of
  // showing a label with no number.
  return row ? row->value() : "";
}

void AppUpdateDialogPanel::Awake() {
  platform::PlatformBridgeManager& platform = platform::PlatformBridgeManager::Instance();
  updateButton->GetObject().SetActive(platform.HasConfiguredLink(tables::AppCommonConfigKey::GooglePlayLink));
  OnClick(updateButton, [&platform] { platform.GoToStorePage(); });
}

void AppUpdateDialogPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  currentVersionText->text = "CURRENT VERSION: " + platform::PlatformBridgeManager::Instance().GetAppVersion();
  const std::string required = RequiredVersion();
  latestVersionText->text = required.empty() ? "" : "NEW VERSION: " + required;
}

}  // namespace gameplay
