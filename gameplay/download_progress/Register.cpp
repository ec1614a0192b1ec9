#include "gameplay/FeatureList.hpp"
#include "gameplay/download_progress/DownloadProgress.hpp"
#include "gameplay/download_progress/DownloadProgressModel.hpp"

namespace gameplay {

void RegisterDownloadProgress(FeatureList& features) {
  features.Provide<DownloadProgressModel, DownloadProgressModule>();
}

}  // namespace gameplay
