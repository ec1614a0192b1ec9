/*
 * Finds the config row that belongs to a share scene and claims the reward for it through
 * ShareProxy, by the row's ID.
 */
#include "gameplay/share/ShareManager.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/share/ShareProxy.hpp"

namespace gameplay {

// The first row with the scene wins. The result points into the config list, and null means that
// no row has this scene.
const records::ShareConfig* ShareManager::GetShareConfigByScene(records::ShareScene scene) const {
  for (const records::ShareConfig& row : framework::ShareConfigModel::Instance().List())
    if (row.sharescene() == scene) return &row;
  return nullptr;
}

void ShareManager::Share(records::ShareScene scene, framework::BoolCallback callback) {
  const records::ShareConfig* row = GetShareConfigByScene(scene);
  // Without a row no request goes out and the callback isn't called.
  if (!row) return framework::LogUtils::Warning("no share row for scene", scene);
  ShareProxy::Instance().SendClaimShareReward(row->id(), std::move(callback));
}

void ShareManager::ShareLink(const std::string& /*linkUrl*/, const std::string& /*title*/, const std::string& /*text*/,
                             const std::string& /*imageUrl*/, const std::function<void(ShareResult)>& callback) {
  if (callback) callback(framework::AppReleaseMode::isEditor ? ShareResult::Success : ShareResult::Error);
}

}  // namespace gameplay
