#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The first picture of every launch, with the version, until the start screen takes over.
class SplashBackgroundPanel : public framework::PanelBase {
 public:
  explicit SplashBackgroundPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::MainLayer}) {}
  void Start() override;

 private:
  Bound<engine::Text> versionText{this, "TopWindow/VersionInfo_VerticalLayoutGroup/Version_Text"};
};

class SplashBackgroundModule : public framework::PanelModule<SplashBackgroundPanel> {};

}  // namespace gameplay
