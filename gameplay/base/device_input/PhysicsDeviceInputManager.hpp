#pragma once
#include <bitset>
#include <vector>

#include "engine/input/Input.hpp"
#include "engine/ui/controls/Button.hpp"
#include "framework/Singleton.hpp"

namespace gameplay {

/// What a key or gamepad control means to a screen. A Popup action takes precedence over its plain twin.
enum class PhysicsDeviceInputActionType {
  Confirm = 0,
  Cancel,
  PopupConfirm,
  PopupCancel,
  Menu,
  X,
  Y,
  Up,
  Down,
  Left,
  Right,
  PopupUp,
  PopupDown,
  PopupLeft,
  PopupRight,
  BumperLeft,
  BumperRight,
  TriggerLeft,
  TriggerRight
};

/// A component that can take screen actions.
class InputActionHandler : public engine::Component {
 public:
  /// False while the controls that the action would work are disabled, hidden or covered.
  virtual bool CanHandle(PhysicsDeviceInputActionType action) = 0;
  virtual void Handle(PhysicsDeviceInputActionType action) = 0;
};

/// Turns presses of keys and gamepad controls into screen actions, at most one per frame, and gives each to the newest
/// handler that can take it. Also tracks which kind of device was used last. Driving input doesn't pass through here.
class PhysicsDeviceInputManager : public framework::ComponentSingleton<PhysicsDeviceInputManager> {
 public:
  FIELDS(PhysicsDeviceInputManager)
  using Action = PhysicsDeviceInputActionType;

  void Init();
  void Frame() override;

  void RegisterInputAction(Action action, InputActionHandler& handler);  ///< ends with the handler at the latest
  void UnRegisterInputAction(Action action, InputActionHandler& handler);
  InputActionHandler* FindHandler(Action action) const;  ///< that would take it now; null: nobody
  bool IsActionValid(Action action) const { return FindHandler(action) != nullptr; }
  bool InvokeAction(Action action);  ///< false when nobody took it
  /// Escape and the gamepad's B lead back from a screen in front, such as the options.
  bool LeadsBack() const { return IsActionValid(Action::Cancel) || IsActionValid(Action::PopupCancel); }

  /// The last press came from a key or the gamepad, not from a pointer.
  bool IsNavigating() const { return isNavigating_; }
  /// For screens that select a tab by code: the bumpers step on from this one.
  static void SetCurrentTab(engine::Button& tab);

 private:
  struct Registration {
    Action action;
    engine::Ref<InputActionHandler> handler;
  };
  std::vector<engine::Key> ReadPresses(const engine::Input& input);
  void TrackDevice(const engine::InputEvent& event);
  bool Dispatch(engine::Key key, const engine::Input& input);
  void AddKeysToNewDialog();

  std::vector<Registration> registrations_;  ///< oldest first
  std::bitset<NamesOf(engine::Key{}).size()> pressed_;
  engine::Key repeatingKey_ = engine::Key::None;
  double nextRepeatTime_ = 0;  ///< real time
  bool isNavigating_ = false;
};

}  // namespace gameplay
