#include "gameplay/social/share/ShareManager.hpp"

#include "engine/render/Display.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/social/share/ShareProxy.hpp"
#include "platform/WebAddress.hpp"

namespace gameplay {

const records::ShareConfig* ShareManager::GetShareConfigByScene(records::ShareScene scene) const {
  for (const records::ShareConfig& row : framework::ShareConfigModel::Instance().List())
    if (row.sharescene() == scene) return &row;
  return nullptr;
}

void ShareManager::Share(records::ShareScene scene, framework::BoolCallback callback) {
  const records::ShareConfig* row = GetShareConfigByScene(scene);
  if (!row) return framework::LogUtils::Warning("no share row for scene", scene);
  ShareProxy::Instance().SendClaimShareReward(row->id(), std::move(callback));
}

void ShareManager::ShareLink(const std::string& linkUrl, const std::string& title, const std::string& text,
                             const std::string& /*imageUrl*/, const std::function<void(ShareResult)>& callback) {
  const auto report = [callback](ShareResult result) {
    if (callback) callback(result);
  };
  if (framework::AppReleaseMode::isEditor) return report(ShareResult::Success);
  if (!linkUrl.empty() && !platform::IsWebAddress(linkUrl)) return report(ShareResult::Error);

  const std::string message = linkUrl.empty() ? text : text + "\n" + linkUrl;
  const auto onAnswer = [message, report](bool confirmed) {
    if (!confirmed) return report(ShareResult::Cancelled);
    framework::GameWorld().Get<engine::Display>().SetClipboard(message);
    framework::PopupMessageManager::Instance().ShowTip("Copied. Paste it into a message to your friend.");
    report(ShareResult::Success);
  };
  framework::PopupMessageManager::Instance().ShowDialog(title, message, onAnswer, "COPY");
}

}  // namespace gameplay
