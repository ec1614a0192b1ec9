/*
 * Declares the race's options popup and the module that opens and closes it. Unlike the gauges,
 * the panel has no Update of its own: it marks the current camera at Start and when a refresh
 * reaches it. The module's Update has to work without a panel too, as that is where the key for
 * opening is watched.
 */
#pragma once
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The options popup of a race: camera position, hiding the HUD, and switches for developers. The race goes on.
class DashboardPanel : public framework::PanelBase {
 public:
  explicit DashboardPanel(framework::UIModuleBase& module)
      : PanelBase(module,
                  {.panelLayer = framework::PanelLayer::UpponViewLayer, .needBlackMask = true, .needBlurMask = true}) {}
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  // The action is taken by value because it is kept until the click, long after Awake has
  // returned.
  void OnClickThenClose(engine::Button& button, Callback action);
  engine::Button& CameraButton(int number) const;

#define CONTENT "RightWindow/Popup/Scroll View/Viewport/Content/"
  Bound<engine::Button> backgroundCloseButton{this, "BackgroundClose_Button"};
  Bound<engine::Button> closeButton{this, "RightWindow/Popup/Close_Button"};
  // The camera buttons under this object aren't bound one by one; CameraButton finds them by
  // number.
  Bound<engine::Object> cameraPositions{this, CONTENT "CameraPosition_GridLayoutGroup"};
  Bound<engine::Button> hideHUDButton{this, CONTENT "HUDMenu_GridLayoutGroup/HideHUD_Button"};
  Bound<engine::Object> developerTitle{this, CONTENT "VehicleTitle_Text"};
  // Parent of the four buttons below, so switching it off outside debug mode takes them all away.
  Bound<engine::Object> developerButtons{this, CONTENT "Vehicle_GridLayoutGroup"};
  Bound<engine::Button> toggleHelpArrowButton{this, CONTENT "Vehicle_GridLayoutGroup/ToggleHelpArrow_Button"};
  Bound<engine::Button> toggleAIDriveButton{this, CONTENT "Vehicle_GridLayoutGroup/ToggleAIDrive_Button"};
  Bound<engine::Button> toggleTVCameraButton{this, CONTENT "Vehicle_GridLayoutGroup/ToggleTVCamera_Button"};
  Bound<engine::Button> closeAllPanelButton{this, CONTENT "Vehicle_GridLayoutGroup/CloseAllPanel_Button"};
#undef CONTENT
};

class DashboardModule : public framework::PanelModule<DashboardPanel> {
 public:
  void AddListener() override;
  void Update(float deltaTime) override;
  void OpenPanel(const framework::MessageParams& parameters) override;  ///< only while racing; closes the HUD
  void OnCloseClick() override;                                         ///< brings the HUD back
};

}  // namespace gameplay
