#pragma once
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/elements/Image.hpp"
#include "framework/registry/Feature.hpp"

namespace gameplay {

/// A pedal or arrow on the screen. Its value ramps up while a finger is on it, and down after.
class VehicleControlsButton : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(VehicleControlsButton)
  FIELD(engine::Color, pressingColor, 1, 1, 1, 1);
  FIELD(engine::Color, normalColor, 1, 1, 1, 0.3f);
  FIELD(engine::Color, pressingPlate, 0.96f, 0.95f, 0.93f, 0.34f);  ///< the background behind the icon
  FIELD(engine::Color, normalPlate, 0.04f, 0.05f, 0.06f, 0.34f);

  float InputValue = 0;  ///< 0 to 1
  bool IsPressing = false;

  void Wake() override;
  void Frame() override;
  void Disable() override { Release(); }
  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Down, engine::UiEventKind::Up}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent&) override { Press(kind == engine::UiEventKind::Down); }

 private:
  void Press(bool pressing);
  void Release();  ///< without a ramp: a hidden button gets no frame updates
  engine::Ref<engine::Button> button_;
};

/// What the player does in a race besides driving. The keys and gamepad buttons are in VehicleControlsModel.cpp.
enum class RaceCommand { ResetVehicle, ChangeView, Options, GearUp, GearDown };

/// The player's driving inputs, merged from touch buttons, tilt, keyboard and gamepad, each from 0 to 1. All are 0
/// while the race has vehicle control disabled.
class VehicleControlsModel : public framework::ModelSingleton<VehicleControlsModel> {
 public:
  float ThrottleInput() const;
  float BrakeInput() const;
  float LeftInput() const;
  float RightInput() const;
  float HandBrakeInput() const;
  float BoostInput() const;

  /// In this frame, by key or gamepad. Never while a screen in front or an input field takes the keys.
  bool WasGiven(RaceCommand command) const;
  bool WasPressed(RaceCommand command) const;  ///< the same, but also with a screen in front

  // Set by the controls screen.
  bool SteersByTilt = false;
  bool PadButtonsAreTaken = false;  ///< A or B has just closed a menu and is still held: it must not work the car

  /// Those of the open controls panel; absent without one.
  engine::Ref<VehicleControlsButton> leftButton;
  engine::Ref<VehicleControlsButton> rightButton;
  engine::Ref<VehicleControlsButton> lightThrottleButton;
  engine::Ref<VehicleControlsButton> heavyThrottleButton;
  engine::Ref<VehicleControlsButton> lightBrakeButton;
  engine::Ref<VehicleControlsButton> heavyBrakeButton;
  engine::Ref<VehicleControlsButton> handBrakeButton;
  engine::Ref<VehicleControlsButton> boostButton;
};

}  // namespace gameplay
