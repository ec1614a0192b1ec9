#pragma once
#include <vector>

#include "engine/tween/Tweens.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputIcon.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"

// The components with which templates make their controls usable by keyboard and gamepad. Each serves the controls and
// the prompts (InputIcon) of its own subtree, and looks them up at each press, since list cells come and go.
namespace gameplay {

/// An action, and the glyphs that announce it.
struct InputBinding {
  PhysicsDeviceInputActionType action;
  PhysicsDeviceInputType keyboardGlyph = PhysicsDeviceInputType::None;
  PhysicsDeviceInputType controllerGlyph = PhysicsDeviceInputType::None;
};

/// Registers its bindings, and keeps the n-th prompt of its subtree on the glyph of the n-th binding.
class ScreenInputComponent : public InputActionHandler {
 public:
  FIELDS(ScreenInputComponent)
  void Wake() override;
  void RefreshIconDisplay();

 protected:
  using Action = PhysicsDeviceInputActionType;
  size_t IndexOf(Action action) const;
  std::vector<engine::Button*> FindButtons() const;
  bool IsUsable(const engine::Selectable& control) const;  ///< enabled, and a pointer could reach it

  std::vector<InputBinding> bindings_;
};

/// The n-th action clicks the n-th button.
class ClickInputComponent : public ScreenInputComponent {
 public:
  FIELDS_FROM(ClickInputComponent, ScreenInputComponent)
  engine::Button* ButtonOf(Action action) const;  ///< null: there is none
  bool CanHandle(Action action) override;
  void Handle(Action action) override;
};

/// Two actions step through a row of tabs and click the new one. It follows clicks from any device, and doesn't wrap.
class SteppingInputComponent : public ScreenInputComponent {
 public:
  FIELDS_FROM(SteppingInputComponent, ScreenInputComponent)
  void AfterFrame() override;
  bool CanHandle(Action action) override;
  void Handle(Action action) override;
  void SetCurrent(engine::Button& button) { current_ = button; }

 private:
  engine::Ref<engine::Button> current_;  ///< null: the first
  std::vector<engine::Ref<engine::Button>> observed_;
};

/// Spatial navigation: the four directions move the focus to the nearest control and scroll it into view. The focus is
/// the event dispatcher's selection, which Return and the gamepad's A submit. It is hidden while a pointer is used; the
/// first direction after that moves on from where the player would expect it.
class FocusNavigator : public ScreenInputComponent {
 public:
  FIELDS_FROM(FocusNavigator, ScreenInputComponent)
  FIELD(float, focusScale, 1);  ///< of a focused control that has a ButtonSlideFillEffect
  FIELD(bool, focusTintsText, false);

  void Frame() override;
  void Destroy() override;
  bool CanHandle(Action action) override;
  void Handle(Action action) override;
  std::vector<engine::Selectable*> FindControls() const;  ///< all that the arrows can reach
  void FocusOn(engine::Selectable& control);

 protected:
  bool focusesOnOpen_ = true;

 private:
  engine::Selectable* FindFocused(const std::vector<engine::Selectable*>& controls) const;
  engine::Selectable* FindExpected(const std::vector<engine::Selectable*>& controls) const;

  engine::Ref<engine::Object> highlighted_;
  engine::Ref<engine::Object> before_;  ///< had the focus when this screen opened
  bool hasOpened_ = false;
};

/// The navigator of last resort, on the UI canvas: outside races, the arrows reach every control on the screen.
class CanvasNavigator : public FocusNavigator {
 public:
  FIELDS_FROM(CanvasNavigator, FocusNavigator)
  CanvasNavigator();
  bool CanHandle(Action action) override;
};

/// Its object, a hint about keys, is inactive while the player uses a touch screen.
class DescForInputComponent : public engine::Component {
 public:
  FIELDS(DescForInputComponent)
  void Wake() override;
  void RefreshIconDisplay();
};

// clang-format off
#define BINDINGS(...) \
  using enum PhysicsDeviceInputActionType; \
  using enum PhysicsDeviceInputType; \
  bindings_ = {__VA_ARGS__}
#define INPUT_COMPONENT(Name, Base, ...) \
  class Name : public Base { \
   public: \
    FIELDS_FROM(Name, Base) \
    Name() { __VA_ARGS__; } \
  }

INPUT_COMPONENT(ArrowScrollViewInputComponent, FocusNavigator,
                BINDINGS({Left, KeyboardArrow, ControllerDPad}, {Right}, {Up}, {Down}); focusScale = 1.35f);
INPUT_COMPONENT(PopupArrowInputComponent, FocusNavigator,
                BINDINGS({PopupLeft}, {PopupRight}, {PopupUp}, {PopupDown}); focusScale = 1.1f; focusTintsText = true);

INPUT_COMPONENT(BumperMultiButtonInputComponent, SteppingInputComponent,
                BINDINGS({BumperLeft, KeyboardMinus, ControllerLeftBumper}, {BumperRight, KeyboardPlus, ControllerRightBumper}));
INPUT_COMPONENT(PopupArrowHorizontalMultiButtonComponent, SteppingInputComponent,
                BINDINGS({PopupLeft, KeyboardArrowLeft, ControllerDPadLeft}, {PopupRight, KeyboardArrowRight, ControllerDPadRight}));

INPUT_COMPONENT(BumperTwoButtonInputComponent, ClickInputComponent,
                BINDINGS({BumperLeft, KeyboardMinus, ControllerLeftBumper}, {BumperRight, KeyboardPlus, ControllerRightBumper}));
INPUT_COMPONENT(TriggerTwoButtonInputComponent, ClickInputComponent,
                BINDINGS({TriggerLeft, KeyboardComma, ControllerLeftTrigger}, {TriggerRight, KeyboardPeriod, ControllerRightTrigger}));
INPUT_COMPONENT(PopupArrowHorizontalTwoButtonInputComponent, ClickInputComponent,
                BINDINGS({PopupLeft, KeyboardArrowLeft, ControllerDPadLeft}, {PopupRight, KeyboardArrowRight, ControllerDPadRight}));
INPUT_COMPONENT(PopupArrowVerticalTwoButtonInputComponent, ClickInputComponent,
                BINDINGS({PopupUp, KeyboardArrowUp, ControllerDPadUp}, {PopupDown, KeyboardArrowDown, ControllerDPadDown}));

INPUT_COMPONENT(ConfirmInputComponent,      ClickInputComponent, BINDINGS({Confirm, KeyboardReturn, ControllerButtonA}));
INPUT_COMPONENT(CancelInputComponent,       ClickInputComponent, BINDINGS({Cancel, KeyboardEscape, ControllerButtonB}));
INPUT_COMPONENT(PopupConfirmInputComponent, ClickInputComponent, BINDINGS({PopupConfirm, KeyboardReturn, ControllerButtonA}));
INPUT_COMPONENT(PopupCancelInputComponent,  ClickInputComponent, BINDINGS({PopupCancel, KeyboardEscape, ControllerButtonB}));
INPUT_COMPONENT(MenuInputComponent,         ClickInputComponent, BINDINGS({Menu, KeyboardSpace, ControllerMenu}));
INPUT_COMPONENT(XInputComponent,            ClickInputComponent, BINDINGS({X, KeyboardX, ControllerButtonX}));
INPUT_COMPONENT(YInputComponent,            ClickInputComponent, BINDINGS({Y, KeyboardY, ControllerButtonY}));

#undef INPUT_COMPONENT
#undef BINDINGS
// clang-format on

}  // namespace gameplay
