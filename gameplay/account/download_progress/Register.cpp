/*
 * Provides the download model together with the module of the screen that reads from it.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/download_progress/DownloadProgress.hpp"
#include "gameplay/account/download_progress/DownloadProgressModel.hpp"

namespace gameplay {

void RegisterAccountDownloadProgress(FeatureList& features) {
  features.Provide<DownloadProgressModel, DownloadProgressModule>();
}

}  // namespace gameplay
