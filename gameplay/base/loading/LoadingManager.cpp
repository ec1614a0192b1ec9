/*
 * Keeps the look and progress of the loading screen and opens or closes its panel by messages. A
 * close can be delayed; ShowLoading and CloseLoading both stop the earlier timer first, so at most
 * one close is pending.
 */
#include "gameplay/base/loading/LoadingManager.hpp"

#include <algorithm>

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"

namespace gameplay {

void LoadingManager::ShowLoading(LoadingType type) {
  framework::GameWorld().Get<engine::Tweens>().Stop(pendingClose_);  // it was meant for the previous screen
  // Must be set before the message goes out, because the panel picks its look from it in Awake.
  CurrentLoadingType = type;
  framework::Send(framework::PanelMessageID::LoadingPanel_Open);
}

void LoadingManager::CloseLoading(float delayTime) {
  engine::Tweens& tweens = framework::GameWorld().Get<engine::Tweens>();
  tweens.Stop(pendingClose_);
  if (delayTime > 0)
    pendingClose_ = tweens.Call(delayTime, [this] { CloseLoadingPanel(); });
  else
    CloseLoadingPanel();
}

void LoadingManager::CloseLoadingPanel() {
  framework::Send(framework::PanelMessageID::LoadingPanel_Close);
}

void LoadingManager::SetLoadingProgress(float progress) {
  LoadingProgress = std::clamp(progress, 0.0f, 1.0f);
}

}  // namespace gameplay
