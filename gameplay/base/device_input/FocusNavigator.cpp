#include <algorithm>
#include <limits>
#include <set>

#include "engine/ui/Ui.hpp"
#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "engine/ui/elements/StartBox.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/effects/ButtonSlideFillEffect.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/PanelBase.hpp"
#include "gameplay/base/device_input/InputComponents.hpp"
#include "gameplay/base/device_input/ScrollIntoView.hpp"

namespace gameplay {

namespace {

using engine::Rect;
using engine::Selectable;
using engine::Vec2;

constexpr Vec2 kDirections[] = {{-1, 0}, {1, 0}, {0, 1}, {0, -1}};  // in the order of a navigator's bindings
constexpr float kBackdropArea = 0.6f;    // fraction of the screen from which a button is a "tap anywhere" backdrop
constexpr float kAllowedOverlap = 0.5f;  // of the smaller control, along the direction of the move
// Left and right keep to their row even across a wide gap; up and down go to the next row rather than skip it.
constexpr Vec2 kSidewaysPenalty{12, 0.8f};
constexpr float kCentreWeight = 0.1f;  // decides between equally near edges

Vec2 CentreOf(const Rect& rect) {
  return {rect.x + rect.width / 2, rect.y + rect.height / 2};
}

/// How far `to` lies from `from` for a move in this direction; infinite when it doesn't lie that way.
float MoveCost(const Rect& from, const Rect& to, Vec2 direction) {
  float Vec2::*const along = direction.x != 0 ? &Vec2::x : &Vec2::y;
  float Vec2::*const across = direction.x != 0 ? &Vec2::y : &Vec2::x;
  const Vec2 offset = CentreOf(to) - CentreOf(from);
  const Vec2 touching = Vec2{from.width + to.width, from.height + to.height} / 2;  // the offset at which edges meet
  const Vec2 smaller{std::min(from.width, to.width), std::min(from.height, to.height)};
  const float gap = offset.*along * direction.*along - touching.*along;
  if (gap < -kAllowedOverlap * smaller.*along) return std::numeric_limits<float>::infinity();
  const float sidewaysGap = std::max(0.0f, std::abs(offset.*across) - touching.*across + smaller.*across / 2);
  return std::max(gap, 0.0f) + kSidewaysPenalty.*along * sidewaysGap + kCentreWeight * offset.Length();
}

Selectable* NearestInDirection(const std::vector<Selectable*>& controls, const Selectable& from, Vec2 direction) {
  const Rect origin = ScreenRectOf(from.GetObject());
  Selectable* nearest = nullptr;
  float lowestCost = std::numeric_limits<float>::infinity();
  for (Selectable* control : controls) {
    const float cost = MoveCost(origin, ScreenRectOf(control->GetObject()), direction);
    if (control == &from || cost >= lowestCost) continue;
    lowestCost = cost;
    nearest = control;
  }
  return nearest;
}

engine::ScrollView* ScrollViewOf(const Selectable& control) {
  return control.GetObject().Find<engine::ScrollView>(engine::Search::Parents);
}

bool IsBackButton(const engine::Object& object) {
  return object.Get<CancelInputComponent>() || object.Get<PopupCancelInputComponent>();
}

/// The top left control of the first screen, but not its back button.
Selectable& PickFirst(const std::vector<Selectable*>& controls) {
  Selectable* pick = controls.front();
  const auto* screen = pick->GetObject().Find<framework::PanelRoot>(engine::Search::Parents);
  for (Selectable* control : controls) {
    const engine::Object& object = control->GetObject();
    if (IsBackButton(object) || object.Find<framework::PanelRoot>(engine::Search::Parents) != screen) continue;
    const engine::Vec3 offset = object.Position() - pick->GetObject().Position();
    if ((offset.x < 0 && offset.y > 0) || IsBackButton(pick->GetObject())) pick = control;
  }
  return *pick;
}

}  // namespace

/// Those that a pointer could reach, if necessary after scrolling.
std::vector<Selectable*> FocusNavigator::FindControls() const {
  const Vec2 screen = engine::Screen::Of(GetWorld()).size;
  std::vector<Selectable*> controls = GetObject().FindAll<Selectable>(engine::Search::Children);
  std::set<const engine::Component*> reachable;  // controls, and their scroll views
  for (const Selectable* control : controls) {
    if (!IsUsable(*control)) continue;
    reachable.insert(control);
    if (const engine::ScrollView* view = ScrollViewOf(*control)) reachable.insert(view);
  }
  std::erase_if(controls, [&](const Selectable* control) {
    const Rect rect = ScreenRectOf(control->GetObject());
    if (!control->IsInteractable() || rect.width * rect.height > kBackdropArea * screen.x * screen.y) return true;
    const engine::ScrollView* view = ScrollViewOf(*control);
    if (!view && FindCuttingParent(control->GetObject())) return true;
    return !reachable.contains(control) && !reachable.contains(view);
  });
  return controls;
}

Selectable* FocusNavigator::FindFocused(const std::vector<Selectable*>& controls) const {
  const engine::Object* selected = GetWorld().Get<engine::Ui>().Dispatcher()->Selected();
  const auto focused =
      std::ranges::find_if(controls, [&](const Selectable* control) { return &control->GetObject() == selected; });
  return focused == controls.end() ? nullptr : *focused;
}

/// Where the player takes the focus to be before it shows: on the marked choice, such as the current car, else on the
/// button that Return presses. Null if nothing stands out.
Selectable* FocusNavigator::FindExpected(const std::vector<Selectable*>& controls) const {
  for (Selectable* control : controls)
    if (control->GetObject().Find<engine::StartBox>(engine::Search::Children)) return control;
  const auto* manager = GetWorld().FindService<PhysicsDeviceInputManager>();
  for (const Action confirm : {Action::PopupConfirm, Action::Confirm}) {
    const auto* handler = manager ? dynamic_cast<ClickInputComponent*>(manager->FindHandler(confirm)) : nullptr;
    const auto found = std::ranges::find(controls, handler ? handler->ButtonOf(confirm) : nullptr);
    if (found != controls.end()) return *found;
  }
  return nullptr;
}

void FocusNavigator::FocusOn(Selectable& control) {
  using framework::ButtonSlideFillEffect;
  if (auto* effect = highlighted_ ? highlighted_->Get<ButtonSlideFillEffect>() : nullptr) effect->ShowUnFocusEffect();
  highlighted_ = control.GetObject();
  if (auto* effect = highlighted_->Get<ButtonSlideFillEffect>()) effect->ShowFocusingEffect(focusScale, focusTintsText);
  GetWorld().Get<engine::Ui>().Dispatcher()->Select(&control.GetObject());
  ScrollIntoView(control.GetObject());
}

void FocusNavigator::Frame() {
  if (hasOpened_ || !engine::IsInteractable(GetObject())) return;  // until its panel has slid in
  hasOpened_ = true;
  const auto* manager = GetWorld().FindService<PhysicsDeviceInputManager>();
  if (!focusesOnOpen_ || !manager || !manager->IsNavigating()) return;
  const std::vector<Selectable*> controls = FindControls();
  if (controls.empty()) return;
  before_ = GetWorld().Get<engine::Ui>().Dispatcher()->Selected();
  Selectable* expected = FindExpected(controls);
  FocusOn(expected ? *expected : PickFirst(controls));
}

/// The screen behind gets the focus back, unless another one has taken it.
void FocusNavigator::Destroy() {
  const auto* manager = GetWorld().FindService<PhysicsDeviceInputManager>();
  if (!before_ || !manager || !manager->IsNavigating()) return;
  engine::EventDispatcher* dispatcher = GetWorld().Get<engine::Ui>().Dispatcher();
  const engine::Object* selected = dispatcher ? dispatcher->Selected() : nullptr;
  if (dispatcher && (!selected || selected->IsDescendantOf(GetObject()))) dispatcher->Select(before_.Get());
}

bool FocusNavigator::CanHandle(Action) {
  return !FindControls().empty();
}

void FocusNavigator::Handle(Action action) {
  const std::vector<Selectable*> controls = FindControls();
  Selectable* from = FindFocused(controls);
  if (!from) from = FindExpected(controls);
  if (!from) return FocusOn(PickFirst(controls));

  const Vec2 direction = kDirections[IndexOf(action)];
  const auto* slider = dynamic_cast<const engine::Slider*>(from);
  const bool movesHandle = slider && slider->vertical == (direction.y != 0);  // the dispatcher has done it
  Selectable* next = movesHandle ? nullptr : NearestInDirection(controls, *from, direction);
  FocusOn(next ? *next : *from);
}

CanvasNavigator::CanvasNavigator() {
  bindings_ = {{Action::Left}, {Action::Right}, {Action::Up}, {Action::Down}};
  focusesOnOpen_ = false;
}

bool CanvasNavigator::CanHandle(Action action) {
  // On a track the arrows drive, unless something has paused the race.
  const bool isDriving = framework::AppSceneManager::Instance().IsInRaceTrack() && GetWorld().timeScale > 0;
  return !isDriving && FocusNavigator::CanHandle(action);
}

}  // namespace gameplay
