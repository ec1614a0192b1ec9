/*
 * Turns actions of keyboard and gamepad into clicks on the buttons below a component. On waking, a
 * component registers its bindings with the manager; CanHandle tells whether a press is of use at
 * this moment, and Handle carries it out. The order of the bindings links everything: the index of
 * an action picks the button or the direction, and prompts take their glyphs in the same order.
 */
#include "gameplay/base/device_input/InputComponents.hpp"

#include <algorithm>

#include "engine/ui/Ui.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/base/device_input/ScrollIntoView.hpp"
#include "gameplay/base/settings/SettingModel.hpp"

namespace gameplay {

namespace {

/// The currency bar stays within reach above a popup. Its focus would take the presses that are meant for the popup.
void TakeFocusFromCurrencyBar(engine::World& world) {
  engine::EventDispatcher* dispatcher = world.Get<engine::Ui>().Dispatcher();
  const engine::Object* selected = dispatcher ? dispatcher->Selected() : nullptr;
  const engine::Object& bar =
      framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::PropertyLayer);
  // A focus anywhere else is left alone. `selected` is null without a dispatcher, so the call
  // needs no check of its own.
  if (selected && selected->IsDescendantOf(bar)) dispatcher->Select(nullptr);
}

}  // namespace

// ---- ScreenInputComponent ----

void ScreenInputComponent::Wake() {
  // Tools that only draw a template have no manager.
  if (auto* manager = GetWorld().FindService<PhysicsDeviceInputManager>())
    for (const InputBinding& binding : bindings_) {
      manager->RegisterInputAction(binding.action, *this);
      if (binding.action == Action::PopupConfirm) TakeFocusFromCurrencyBar(GetWorld());
    }
  framework::Listen<&ScreenInputComponent::RefreshIconDisplay>(framework::CoreMessageID::InputDeviceChanged, this);
  // The message comes only when the device changes, so the first glyphs are set here.
  RefreshIconDisplay();
}

void ScreenInputComponent::RefreshIconDisplay() {
  const InputStatus status = SettingModel::Instance().CurrentInputStatus;
  auto binding = bindings_.begin();
  for (auto* icon : GetObject().FindAll<PhysicsDeviceInputIcon>(engine::Search::Children, true)) {
    // A binding without a keyboard glyph ends the row. ArrowScrollViewInputComponent has four
    // directions but a glyph for the first alone, so it fills one prompt.
    if (binding == bindings_.end() || binding->keyboardGlyph == PhysicsDeviceInputType::None) return;
    const bool isOwn = icon->GetObject().Find<ScreenInputComponent>(engine::Search::Parents, true) == this;
    // A prompt below a nested component belongs to that one. It is passed over without using up a
    // binding.
    if (!isOwn) continue;
    switch (status) {
      case InputStatus::KeyboardAndMouse: icon->UpdateIconDisplay(binding->keyboardGlyph); break;
      case InputStatus::Controller: icon->UpdateIconDisplay(binding->controllerGlyph); break;
      case InputStatus::TouchScreen: icon->UpdateIconDisplay(PhysicsDeviceInputType::None); break;
    }
    ++binding;
  }
}

size_t ScreenInputComponent::IndexOf(Action action) const {
  // An action that isn't bound gives the number of bindings.
  return static_cast<size_t>(std::ranges::find(bindings_, action, &InputBinding::action) - bindings_.begin());
}

std::vector<engine::Button*> ScreenInputComponent::FindButtons() const {
  return GetObject().FindAll<engine::Button>(engine::Search::Children);
}

bool ScreenInputComponent::IsUsable(const engine::Selectable& control) const {
  const engine::EventDispatcher* dispatcher = GetWorld().Get<engine::Ui>().Dispatcher();
  return dispatcher && control.IsInteractable() && dispatcher->IsReachable(control.GetObject());
}

// ---- ClickInputComponent ----

engine::Button* ClickInputComponent::ButtonOf(Action action) const {
  const std::vector<engine::Button*> buttons = FindButtons();
  // Null if the subtree has fewer buttons than the action's index asks for, which CanHandle turns
  // into a no.
  return IndexOf(action) < buttons.size() ? buttons[IndexOf(action)] : nullptr;
}

bool ClickInputComponent::CanHandle(Action action) {
  const engine::Button* button = ButtonOf(action);
  return button && IsUsable(*button);
}

void ClickInputComponent::Handle(Action action) {
  // Needs a CanHandle that has just said yes to the same action: the button isn't checked for null
  // again.
  ButtonOf(action)->onClick();
}

// ---- SteppingInputComponent ----

void SteppingInputComponent::AfterFrame() {
  const std::vector<engine::Button*> buttons = FindButtons();
  // As long as the same buttons stand in the same order, their listeners stay. Any change
  // subscribes all of them anew, so that a click on a new tab moves `current_` too.
  if (std::ranges::equal(buttons, observed_, {}, {}, &engine::Ref<engine::Button>::Get)) return;
  observed_.assign(buttons.begin(), buttons.end());
  for (engine::Button* button : buttons) button->onClick.Set([this, button] { current_ = button; }, *this);
}

bool SteppingInputComponent::CanHandle(Action) {
  // Still true at the end of the row, where Handle then clicks nothing.
  return std::ranges::any_of(FindButtons(), [this](const engine::Button* button) { return IsUsable(*button); });
}

void SteppingInputComponent::Handle(Action action) {
  const std::vector<engine::Button*> buttons = FindButtons();
  const auto current = std::ranges::find(buttons, current_.Get());
  const ptrdiff_t step = IndexOf(action) == 0 ? -1 : 1;
  // If the current button is unset or gone, counting starts at the first: a step forward gives
  // index 1, a step back ends the loop at -1.
  ptrdiff_t index = current == buttons.end() ? 0 : current - buttons.begin();
  for (index += step; index >= 0 && index < std::ssize(buttons); index += step) {
    engine::Button& button = *buttons[static_cast<size_t>(index)];
    // Disabled tabs are skipped. Whether a pointer could reach the tab isn't asked, since it is
    // scrolled into view before its click.
    if (!button.IsInteractable()) continue;
    current_ = button;
    ScrollIntoView(button.GetObject());
    return button.onClick();
  }
}

// ---- DescForInputComponent ----

void DescForInputComponent::Wake() {
  framework::Listen<&DescForInputComponent::RefreshIconDisplay>(framework::CoreMessageID::InputDeviceChanged, this);
  RefreshIconDisplay();
}

void DescForInputComponent::RefreshIconDisplay() {
  GetObject().SetActive(SettingModel::Instance().CurrentInputStatus != InputStatus::TouchScreen);
}

}  // namespace gameplay
