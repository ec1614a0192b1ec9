/*
 * Keeps the client in step with the server outside any feature: its clock, changed configuration,
 * announced maintenance and game-master commands. Two of the proxies only listen for pushes, the
 * clock proxy sends a request when the app resumes, and the game-master proxy sends on demand. The
 * maintenance start time is kept in its proxy for the panel that is opened by message.
 */
#include "gameplay/account/session/SystemProxy.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"

namespace gameplay {

namespace TimeUtils = framework::TimeUtils;

void ServerTimeProxy::AddListener() {
  framework::Listen<&ServerTimeProxy::RequestSyncServerTime>(framework::CoreMessageID::ApplicationResume, this);
}

void ServerTimeProxy::RequestSyncServerTime() {
  constexpr int64_t kToleratedGap = 100;  // s
  // The request names the current player, so it needs a login. The gap counts in both directions:
  // 100 s ahead or behind is tolerated, 101 s either way asks the server.
  if (!LoginManager::Instance().IsLogedIn() || std::abs(TimeUtils::TimeGapWithServer()) <= kToleratedGap) return;
  protocol::SyncServerTime_Client2Server request;
  request.set_userid(CurrentPlayer().id());
  Request<protocol::SyncServerTime_Server2Client>(request, [](const auto& answer) {
    // An unset protobuf number reads as 0, and syncing to that would throw the clock back to 1970.
    // The old correction stays instead.
    if (answer.servertimestamp() == 0) return framework::LogUtils::Warning("ServerTimestamp == 0");
    TimeUtils::SyncServerTime(answer.servertimestamp());
  });
}

void ServerConfigChangedProxy::AddListener() {
  ListenToPush<protocol::ServerConfigChanged_Server2Client>();
}

void ServerMaintenanceProxy::AddListener() {
  ListenToPush<protocol::ServerMaintenanceNotify_Server2Client>([this](const auto& push) {
    // A start that has already passed is dropped; one that equals the current second still opens
    // the panel.
    if (!Succeeded(push) || push.servermaintenancestarttime() < TimeUtils::GetNowTimestamp()) return;
    // Set before the message goes out, so a listener that reads it finds the new time.
    ServerMaintenanceStartTime = push.servermaintenancestarttime();
    framework::Send(framework::PanelMessageID::ServerMaintenanceProgressPanel_Open);
  });
}

void GMProxy::SendGM(records::GMCommandType type, const std::vector<std::string>& paramList,
                     framework::BoolCallback callback) {
  protocol::GM_Client2Server request;
  request.set_gmcommandtype(type);
  request.mutable_gmparams()->Add(paramList.begin(), paramList.end());
  // The callback moves into the handler because the answer comes after this method has returned.
  // It gets true only for a success; a result that is neither success nor refusal shows no popup
  // but still reports false.
  Request<protocol::GM_Server2Client>(request, [callback = std::move(callback)](const auto& answer) {
    if (Succeeded(answer))
      framework::PopupMessageManager::Instance().ShowTip("GM Success!");
    else if (WasRefused(answer))
      framework::PopupMessageManager::Instance().ShowWarning("Error", "GM命令执行失败");
    if (callback) callback(Succeeded(answer));
  });
}

}  // namespace gameplay
