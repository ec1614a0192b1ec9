/*
 * Routes UI events to callbacks assigned on listener components. The general listeners look the
 * event kind up in a table that pairs it with a callback member, while the drag and click
 * listeners switch over the few kinds they handle. The click listener also keeps press state
 * between calls: Down notes the time, Frame() turns a long enough hold into a long press, and Up
 * and Click read the result, so it relies on that order.
 */
#include "framework/events/EventListener.hpp"

#include "engine/render/SceneSprite.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using engine::UiEvent;
using engine::UiEventKind;

void AddFlatCollider(engine::Object& object) {
  constexpr float kThickness = 0.01f;  // m
  if (object.Get<engine::BoxCollider>()) return;
  engine::Vec3& size = object.Add<engine::BoxCollider>().size;
  size.z = kThickness;
  const engine::SceneSprite* sprite = object.Get<engine::SceneSprite>();
  if (!sprite || !sprite->picture) return;
  // A picture 200 pixels wide at 100 pixels per unit gives a collider 2 wide.
  size.x = static_cast<float>(sprite->picture->Width()) / sprite->pixelsPerUnit;
  size.y = static_cast<float>(sprite->picture->Height()) / sprite->pixelsPerUnit;
}

/// Takes a copy, because a handler may reassign itself.
static void Invoke(const VoidDataDelegate call, UiEvent& event) {
  if (call) call(event);
}

// Handle() and ClearAllEvent() both walk this table, so a callback missing here is neither called
// nor cleared; kinds without a row, such as Drop, are ignored.
static constexpr std::pair<UiEventKind, VoidDataDelegate EventListener::*> kEventHandlers[] = {
    {UiEventKind::Enter, &EventListener::onPointerEnter}, {UiEventKind::Exit, &EventListener::onPointerExit},
    {UiEventKind::Down, &EventListener::onClickDown},     {UiEventKind::Up, &EventListener::onClickUp},
    {UiEventKind::Click, &EventListener::onClick},        {UiEventKind::BeginDrag, &EventListener::onBeginDrag},
    {UiEventKind::Drag, &EventListener::onDrag},          {UiEventKind::EndDrag, &EventListener::onEndDrag},
    {UiEventKind::Scroll, &EventListener::onScroll},      {UiEventKind::Select, &EventListener::onSelect},
    {UiEventKind::Deselect, &EventListener::onDeselect},  {UiEventKind::UpdateSelect, &EventListener::onUpdateSelect},
    {UiEventKind::Submit, &EventListener::onSubmit},
};

void EventListener::ClearAllEvent() {
  for (const auto& [kind, handler] : kEventHandlers) this->*handler = {};
}

void EventListener::Handle(UiEventKind kind, UiEvent& event) {
  for (const auto& [handled, handler] : kEventHandlers)
    if (handled == kind) Invoke(this->*handler, event);
}

void EventTriggerListener::Handle(UiEventKind kind, UiEvent& event) {
  using enum UiEventKind;
  const std::pair<UiEventKind, decltype(&onClick)> handlers[] = {
      {Enter, &onEnter},   {Exit, &onExit},           {Down, &onDown},         {Up, &onUp},
      {Click, &onClick},   {BeginDrag, &onBeginDrag}, {Drag, &onDrag},         {EndDrag, &onEndDrag},
      {Scroll, &onScroll}, {Select, &onSelect},       {Deselect, &onDeselect}, {UpdateSelect, &onUpdateSelect},
      {Submit, &onSubmit}, {Drop, &onDrop},           {Move, &onMove}};
  if (kind == Click) LogUtils::Plain("Click");
  // The conditional yields a std::function by value, so the handler runs from a copy and may
  // reassign its own member.
  for (const auto& [handled, handler] : handlers)
    if (const auto call = handled == kind ? *handler : nullptr) call(event, GetObject());
}

void DragListener::Handle(UiEventKind kind, UiEvent& event) {
  switch (kind) {
    case UiEventKind::BeginDrag: return Invoke(onBeginDrag, event);
    case UiEventKind::Drag: return Invoke(onDrag, event);
    // This stands for EndDrag as long as callers keep to the three kinds in kKinds.
    default: return Invoke(onEndDrag, event);
  }
}

void ClickListener::InvokeOnClick(UiEvent& event) const {
  Invoke(onClick, event);
}

void ClickListener::ClearAllEvent() {
  onPointerEnter = onPointerExit = onClickDown = onClickUp = onClick = onDblClick = onLongPressUp = {};
  onLongPress = {};
}

void ClickListener::Handle(UiEventKind kind, UiEvent& event) {
  switch (kind) {
    case UiEventKind::Enter: return Invoke(onPointerEnter, event);
    case UiEventKind::Exit:
      Invoke(onPointerExit, event);
      // Leaving the object ends the press, so a later Up doesn't call onLongPressUp.
      isPointerDown_ = isLongPressTriggered_ = false;
      return;
    case UiEventKind::Down:
      Invoke(onClickDown, event);
      isPointerDown_ = true;
      isLongPressTriggered_ = false;
      pointerDownTime_ = GetWorld().Time();
      return;
    case UiEventKind::Up:
      Invoke(onClickUp, event);
      // isLongPressTriggered_ stays set here because the Click that follows Up still has to read
      // it.
      isPointerDown_ = false;
      if (isLongPressTriggered_) Invoke(onLongPressUp, event);
      return;
    case UiEventKind::Click:
      // The second click of a pair calls onDblClick and then onClick as well. Without onLongPress,
      // a long hold still counts as a click.
      if (event.clickCount == 2) Invoke(onDblClick, event);
      if (!onLongPress || !isLongPressTriggered_) Invoke(onClick, event);
      return;
    default: return;
  }
}

void ClickListener::Frame() {
  if (!isPointerDown_ || isLongPressTriggered_) return;
  if (GetWorld().Time() - pointerDownTime_ < static_cast<double>(longPressDuration)) return;
  // Set even without onLongPress, because onLongPressUp depends on it; the check at the top then
  // keeps a hold from firing twice.
  isLongPressTriggered_ = true;
  if (onLongPress) onLongPress(GetObject());
}

}  // namespace framework
