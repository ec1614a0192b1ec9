#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// A bar that fills while tables come from the content server. It closes itself when the bar is full.
class DownloadProgressPanel : public framework::PanelBase {
 public:
  explicit DownloadProgressPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::ViewLayer}) {}
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void RefreshPanel(const framework::MessageParams& parameters) override;

 private:
  float lastProgressValue_ = 0;  ///< the highest target of the bar so far
  Bound<engine::Text> hintText{this, "BottomWindow/BottomLayout/Hint_Text"};
  Bound<engine::Image> progressFillImage{this, "BottomWindow/BottomLayout/ProgressRoot_Transform/ProgressFill_Image"};
  Bound<engine::Text> versionText{this, "TopWindow/VersionInfo_VerticalLayoutGroup/Version_Text"};
};

class DownloadProgressModule : public framework::PanelModule<DownloadProgressPanel> {};

}  // namespace gameplay
