#pragma once
#include <string>

#include "framework/registry/Feature.hpp"

namespace gameplay {

/// What the screen shows while tables come from the content server.
class DownloadProgressModel : public framework::ModelSingleton<DownloadProgressModel> {
 public:
  void Init() override;
  void SetHintText(const std::string& text);
  void SetDownloadProgress(float value);

  std::string HintContent;
  float ProgressValue = 0;  ///< 0 to 1
};

}  // namespace gameplay
