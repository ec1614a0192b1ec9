#pragma once
#include <optional>

#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/controls/VehicleControlsModel.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

class VehicleControlsModule;

/// The touch controls: steering, pedals and gears. While they are folded up, one button brings them back, and on the
/// grid it shows which keys drive.
class VehicleControlsPanel : public framework::PanelBase {
 public:
  explicit VehicleControlsPanel(VehicleControlsModule& module);
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void Update(float deltaTime) override;
  void RefreshPanel(const framework::MessageParams& parameters) override;

 private:
  VehicleControlsModule& module_;
  Bound<engine::Object> leftGridTransform{this, "LeftWindow/LeftGrid_Transform"};
  Bound<engine::Object> rightGridTransform{this, "RightWindow/RightGrid_Transform"};
  Bound<engine::Button> shiftDownButton{this, "LeftWindow/LeftGrid_Transform/ShiftDown_Button"};
  Bound<engine::Button> shiftUpButton{this, "LeftWindow/LeftGrid_Transform/ShiftUp_Button"};
  Bound<VehicleControlsButton> turnLeftButton{this, "LeftWindow/LeftGrid_Transform/TurnLeft_Button"};
  Bound<VehicleControlsButton> turnRightButton{this, "LeftWindow/LeftGrid_Transform/TurnRight_Button"};
  Bound<VehicleControlsButton> handBrakeButton{this, "RightWindow/RightGrid_Transform/HandBrake_Button"};
  Bound<VehicleControlsButton> boostButton{this, "RightWindow/RightGrid_Transform/Boost_Button"};
  Bound<VehicleControlsButton> heavyThrottleButton{this, "RightWindow/RightGrid_Transform/HeavyThrottle_Button"};
  Bound<VehicleControlsButton> lightThrottleButton{this, "RightWindow/RightGrid_Transform/LightThrottle_Button"};
  Bound<VehicleControlsButton> heavyBrakeButton{this, "RightWindow/RightGrid_Transform/HeavyBrake_Button"};
  Bound<VehicleControlsButton> lightBrakeButton{this, "RightWindow/RightGrid_Transform/LightBrake_Button"};
  Bound<engine::Button> reactiveButton{this, "Reactive_Button"};
  Bound<engine::Text> reactiveHintText{this, "Reactive_Button/ReactiveHint_Text"};
  Bound<engine::Object> keyboardHints{this, "BottomWindow/KeyboardHints_Transform"};
  Bound<engine::Object> keyboardBoostHint{this, "BottomWindow/KeyboardHints_Transform/Boost"};
  Bound<engine::Object> keyboardGearHint{this, "BottomWindow/KeyboardHints_Transform/Gears"};
  Bound<engine::Object> gamepadHints{this, "BottomWindow/GamepadHints_Transform"};
  Bound<engine::Object> gamepadBoostHint{this, "BottomWindow/GamepadHints_Transform/Boost"};
  Bound<engine::Object> gamepadGearHint{this, "BottomWindow/GamepadHints_Transform/Gears"};
  engine::Playing hintDisappearTweener_;
  engine::Color hintColor_;
};

/// A race starts with the controls that the settings ask for. Whatever the player uses then takes over.
class VehicleControlsModule : public framework::PanelModule<VehicleControlsPanel, VehicleControlsModule> {
 public:
  void AddListener() override;
  void OpenPanel(const framework::MessageParams& parameters) override;
  void Update(float deltaTime) override;
  bool DisableTouchButtonDisplay() const;  ///< the touch controls are folded up
  InputStatus DrivingDevice() const;
  void OnGearUpClick() { ShiftGear(&vehicle_sim::QVC_Main::GearShiftUp); }
  void OnGearDownClick() { ShiftGear(&vehicle_sim::QVC_Main::GearShiftDn); }
  void OnReactiveTouchButtonClick();

 private:
  void ShiftGear(void (vehicle_sim::QVC_Main::*shift)());
  void ForgetChoice() { isFoldedByPlayer_.reset(); }

  std::optional<bool> isFoldedByPlayer_;  ///< absent until a key, gamepad or the button has decided it in this race
  RaceControlType setting_{};             ///< as last seen
};

}  // namespace gameplay
