/*
 * A masked dialog on the loading layer with two version lines and one button. Awake wires the
 * button once, while the texts are written by RefreshPanel, both at the start and on later
 * refreshes.
 */
#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// Says that this version may no longer log in. The only way on is the store page.
class AppUpdateDialogPanel : public framework::PanelBase {
 public:
  explicit AppUpdateDialogPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::LoadingLayer,
                           .animationType = framework::PanelAnimationType::ZoomOut,
                           .needBlackMask = true,
                           .needBlurMask = true}) {}
  void Awake() override;
  // Empty parameters are enough, because RefreshPanel ignores them and reads both versions from
  // their sources again.
  void Start() override { RefreshPanel({}); }
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  Bound<engine::Button> updateButton{this, "Window/Root/BottomButton_HorizontalLayoutGroup/Update_Button"};
  Bound<engine::Text> currentVersionText{this, "Window/Root/LeftLayout/CurrentVersion_Text"};
  Bound<engine::Text> latestVersionText{this, "Window/Root/LeftLayout/LatestVersion_Text"};
};

class AppUpdateDialogModule : public framework::PanelModule<AppUpdateDialogPanel> {};

}  // namespace gameplay
