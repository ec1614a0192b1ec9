#pragma once
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The buttons along the top of a race: pause, back to the automatic gearbox, next camera, reset the car, options.
class HUDMenuPanel : public framework::PanelBase {
 public:
  explicit HUDMenuPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer}) {}
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void RefreshPanel(const MessageParams& parameters) override;
  void OnResetVehicleClick();

 private:
  bool isCoolingDown_ = false;
  Bound<engine::Button> racePauseButton{this, "LeftWindow/LeftGrid/RacePause_Button"};
  Bound<engine::Button> releaseManualGearButton{this, "LeftWindow/LeftGrid/ReleaseManualGear_Button"};
  Bound<engine::Button> switchCameraButton{this, "TopWindow/TopGrid/SwitchCamera_Button"};
  Bound<engine::Button> dashboardButton{this, "RightWindow/RightGrid/Dashboard_Button"};
  Bound<engine::Button> resetVehicleButton{this, "RightWindow/RightGrid/ResetVehicle_Button"};
  Bound<engine::Image> resetVehicleFillImage{this, "RightWindow/RightGrid/ResetVehicle_Button/ResetVehicleFill_Image"};
};

/// It also answers the keys of these buttons, with and without its panel.
class HUDMenuModule : public framework::PanelModule<HUDMenuPanel> {
 public:
  void AddListener() override;
  void Update(float deltaTime) override;
};

}  // namespace gameplay
