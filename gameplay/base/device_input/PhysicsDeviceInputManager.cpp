/*
 * Turns raw input events into calls on registered screen handlers. Each frame, ReadPresses reduces
 * the events to newly pressed or repeating bound keys and sorts them by their row in the binding
 * table. Dispatch then takes them in turn until one has an effect, offering the popup action
 * before the plain one, and InvokeAction passes an action to the newest handler that accepts it.
 * The pressed states and repeat timer carry over between frames, so ReadPresses has to see the
 * events of each frame.
 */
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"

#include <algorithm>
#include <optional>
#include <ranges>

#include "engine/ui/Ui.hpp"
#include "engine/ui/controls/InputField.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/base/device_input/InputComponents.hpp"
#include "gameplay/base/settings/SettingModel.hpp"

namespace gameplay {

namespace {

using engine::InputEvent;
using engine::Key;
using ScreenAction = PhysicsDeviceInputActionType;

constexpr float kPressThreshold = 0.5f;  // of sticks and triggers
constexpr double kRepeatDelay = 0.4;     // s
constexpr double kRepeatInterval = 0.1;  // s

struct KeyBinding {
  Key key;
  Key padControl;
  Key stick;
  // Applies to the gamepad columns; ReadPresses never arms a repeat for the keyboard key of the
  // row.
  bool padRepeats;
  ScreenAction action;
  // Offered first. If no handler takes it, the same press falls through to `action`.
  std::optional<ScreenAction> popupAction;
};

// Of several presses in one frame, the first row wins.
constexpr KeyBinding kKeyBindings[] = {
    {Key::Space, Key::PadMenu, Key::None, false, ScreenAction::Menu, {}},
    {Key::Return, Key::PadA, Key::None, false, ScreenAction::Confirm, ScreenAction::PopupConfirm},
    {Key::Escape, Key::PadB, Key::None, false, ScreenAction::Cancel, ScreenAction::PopupCancel},
    {Key::LeftArrow, Key::PadLeft, Key::LeftStickLeft, true, ScreenAction::Left, ScreenAction::PopupLeft},
    {Key::RightArrow, Key::PadRight, Key::LeftStickRight, true, ScreenAction::Right, ScreenAction::PopupRight},
    {Key::UpArrow, Key::PadUp, Key::LeftStickUp, true, ScreenAction::Up, ScreenAction::PopupUp},
    {Key::DownArrow, Key::PadDown, Key::LeftStickDown, true, ScreenAction::Down, ScreenAction::PopupDown},
    {Key::Minus, Key::PadLeftBumper, Key::None, true, ScreenAction::BumperLeft, {}},
    {Key::Equals, Key::PadRightBumper, Key::None, true, ScreenAction::BumperRight, {}},
    {Key::Comma, Key::PadLeftTrigger, Key::None, true, ScreenAction::TriggerLeft, {}},
    {Key::Period, Key::PadRightTrigger, Key::None, true, ScreenAction::TriggerRight, {}},
    {Key::X, Key::PadX, Key::None, false, ScreenAction::X, {}},
    {Key::Y, Key::PadY, Key::None, false, ScreenAction::Y, {}},
};

const KeyBinding* BindingOf(Key key) {
  // Rows without a stick hold Key::None in that column, so without this test None would match the
  // first row.
  if (key == Key::None) return nullptr;
  for (const KeyBinding& binding : kKeyBindings)
    if (key == binding.key || key == binding.padControl || key == binding.stick) return &binding;
  return nullptr;
}

bool IsPadControl(Key key) {
  // Counts whatever the enumeration lists from PadA on, so the order of Key matters here.
  return key >= Key::PadA;
}

bool IsMouseButton(Key key) {
  return key >= Key::MouseLeft && key <= Key::MouseMiddle;
}

}  // namespace

void PhysicsDeviceInputManager::Init() {
  GetWorld().Provide(*this);
  framework::UICanvasManager::Instance().Canvas()->gameObject->Add<CanvasNavigator>();
  // AddKeysToNewDialog takes the last child of the dialog layer, so the new dialog must already be
  // there when it runs.
  constexpr int kAfterTheModule = -1;
  for (const std::string_view id :
       {framework::PanelMessageID::PopupDialogPanel_Open, framework::PanelMessageID::PopupWarningPanel_Open})
    framework::MessageCenter::Instance().Register(
        id, framework::Handler<&PhysicsDeviceInputManager::AddKeysToNewDialog>(this), kAfterTheModule);
}

/// The framework's dialogs can't name these components in their templates.
void PhysicsDeviceInputManager::AddKeysToNewDialog() {
  const auto& dialogs =
      framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::DialogLayer).Children();
  if (dialogs.empty()) return;
  // Either button may be absent, and GetOrAdd keeps a dialog that is opened again from getting a
  // second component.
  if (engine::Object* confirm = dialogs.back()->Find("Window/Content/Bottom/Comfirm_Button"))
    confirm->GetOrAdd<PopupConfirmInputComponent>();
  if (engine::Object* cancel = dialogs.back()->Find("Window/Content/Bottom/Cancel_Button"))
    cancel->GetOrAdd<PopupCancelInputComponent>();
}

void PhysicsDeviceInputManager::RegisterInputAction(Action action, InputActionHandler& handler) {
  // Removing first prevents duplicates and moves a handler that registers again to the end, where
  // it counts as the newest.
  UnRegisterInputAction(action, handler);
  registrations_.push_back({action, handler});
}

void PhysicsDeviceInputManager::UnRegisterInputAction(Action action, InputActionHandler& handler) {
  // Also drops entries whose handler no longer exists, whatever their action, so destroyed
  // handlers don't pile up in the list.
  std::erase_if(registrations_, [&](const Registration& entry) {
    return !entry.handler || (entry.action == action && entry.handler.Get() == &handler);
  });
}

InputActionHandler* PhysicsDeviceInputManager::FindHandler(Action action) const {
  // Goes from newest to oldest. A handler that is off or declines doesn't block the older ones
  // behind it. The reference is tested before use because a handler may be gone without having
  // unregistered.
  for (const Registration& entry : std::views::reverse(registrations_))
    if (entry.action == action && entry.handler && entry.handler->IsOn() && entry.handler->CanHandle(action))
      return entry.handler.Get();
  return nullptr;
}

bool PhysicsDeviceInputManager::InvokeAction(Action action) {
  // On race tracks this dispatcher's object is inactive, but screens still take keys.
  const engine::EventDispatcher* eventSystem = framework::UICanvasManager::Instance().EventSystem();
  InputActionHandler* handler = eventSystem && eventSystem->IsEnabled() ? FindHandler(action) : nullptr;
  if (handler) handler->Handle(action);
  return handler != nullptr;
}

void PhysicsDeviceInputManager::SetCurrentTab(engine::Button& tab) {
  // A tab without a stepper among its parents is left alone.
  if (auto* stepper = tab.GetObject().Find<SteppingInputComponent>(engine::Search::Parents, true))
    stepper->SetCurrent(tab);
}

void PhysicsDeviceInputManager::Frame() {
  const engine::Input& input = GetWorld().Get<engine::Input>();
  // Presses after the one that took effect are dropped: pressed_ already counts them as down, so
  // they don't come back next frame as new.
  for (const Key key : ReadPresses(input))
    if (Dispatch(key, input)) return;
}

/// This frame's bound presses and auto-repeats, in the order of the bindings.
std::vector<Key> PhysicsDeviceInputManager::ReadPresses(const engine::Input& input) {
  const double now = GetWorld().RealTime();
  std::vector<Key> presses;
  for (const InputEvent& event : input.Events()) {
    if (event.kind == InputEvent::PointerDown) TrackDevice(event);
    if (event.kind != InputEvent::KeyChange) continue;
    const auto index = static_cast<size_t>(event.key);
    // Analog controls send a series of values, and just the step across the threshold is a press.
    // A trigger that reports 0.3, 0.6, 0.8 and 0.4 gives one press, at 0.6, and is ready for
    // another after 0.4.
    const bool wasPressed = pressed_[index];
    pressed_[index] = event.value >= kPressThreshold;
    if (wasPressed || !pressed_[index]) continue;
    TrackDevice(event);
    const KeyBinding* binding = BindingOf(event.key);
    if (!binding) continue;
    presses.push_back(event.key);
    // The latest bound press owns the repeat. Pressing a control that doesn't repeat therefore
    // ends the repeat of one still held.
    repeatingKey_ = binding->padRepeats && IsPadControl(event.key) ? event.key : Key::None;
    nextRepeatTime_ = now + kRepeatDelay;
  }
  // A control pressed at 10.0 s and held repeats from 10.4 s, then about every 0.1 s. The next
  // time is counted from this frame, so a long frame yields one repeat and not a burst.
  if (input.Value(repeatingKey_) >= kPressThreshold && now >= nextRepeatTime_) {
    presses.push_back(repeatingKey_);
    nextRepeatTime_ = now + kRepeatInterval;
  }
  // Sorts by the address of the row, which is its position in the table. With Escape and LeftArrow
  // in the same frame, Escape comes first whatever the order of the events.
  std::ranges::sort(presses, {}, BindingOf);
  return presses;
}

void PhysicsDeviceInputManager::TrackDevice(const InputEvent& event) {
  const bool isPointer = event.kind == InputEvent::PointerDown;
  // Mouse buttons can also arrive as key changes, and they must not count as navigating.
  isNavigating_ = !isPointer && !IsMouseButton(event.key);
  InputStatus status = InputStatus::KeyboardAndMouse;
  if (isPointer && event.pointer != InputEvent::kMouse) status = InputStatus::TouchScreen;
  if (!isPointer && IsPadControl(event.key)) status = InputStatus::Controller;
  // The new status is stored before the message goes out, so listeners that read it see the new
  // device. Further presses on the same device send nothing.
  if (std::exchange(SettingModel::Instance().CurrentInputStatus, status) != status)
    framework::Send(framework::CoreMessageID::InputDeviceChanged);
}

/// True when the press did something.
bool PhysicsDeviceInputManager::Dispatch(Key key, const engine::Input& input) {
  // The row exists because ReadPresses passes on bound keys only.
  const KeyBinding& binding = *BindingOf(key);
  const engine::EventDispatcher* dispatcher = GetWorld().Get<engine::Ui>().Dispatcher();
  const engine::Object* selected = dispatcher ? dispatcher->Selected() : nullptr;
  const auto* field = selected ? selected->Get<engine::InputField>() : nullptr;
  const bool isTyped = input.textField && !IsPadControl(key) && key != Key::Return && key != Key::Escape;
  // While text is being entered, a typed key becomes an action only if a selected input field has
  // no use for it. Return, Escape and gamepad controls skip this test.
  if (isTyped && (!field || field->Uses(key))) return false;
  // The event system has already submitted something this frame. Reporting the press as done keeps
  // it from confirming a second time through a handler.
  if (binding.action == Action::Confirm && dispatcher && dispatcher->SubmittedThisFrame()) return true;
  if (binding.popupAction && InvokeAction(*binding.popupAction)) return true;
  return InvokeAction(binding.action);
}

}  // namespace gameplay
