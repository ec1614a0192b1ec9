/*
 * Carries what ConfigUpdateManager reports to the download screen. Init installs the two
 * callbacks, and the setters store the value before they send the refresh, because the panel reads
 * it back from this model.
 */
#include "gameplay/account/download_progress/DownloadProgressModel.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigUpdateManager.hpp"

namespace gameplay {

void DownloadProgressModel::Init() {
  framework::ConfigUpdateManager& update = framework::ConfigUpdateManager::Instance();
  update.setHintText = [this](const std::string& text) { SetHintText(text); };
  update.setDownloadProgress = [this](float value) { SetDownloadProgress(value); };
}

void DownloadProgressModel::SetHintText(const std::string& text) {
  HintContent = text;
  framework::Send(framework::PanelMessageID::DownloadProgressPanel_Refresh);
}

void DownloadProgressModel::SetDownloadProgress(float value) {
  // An unchanged value sends nothing, which spares the panel needless refreshes.
  if (value == ProgressValue) return;
  ProgressValue = value;
  framework::Send(framework::PanelMessageID::DownloadProgressPanel_Refresh);
}

}  // namespace gameplay
