#include "framework/events/EventListener.hpp"

#include "engine/ui/Ui.hpp"
#include "framework/GameWorld.hpp"
#include "framework/utils/SmallUtils.hpp"

namespace framework {

using engine::UiEvent;
using engine::UiEventKind;
using engine::UiEventKinds;

template <class F>
static void Tell(const F& call, UiEvent& event) {
  if (call) call(event);
}

// ---- EventListener ----

UiEventKinds EventListener::Handled() const {
  UiEventKinds kinds{};
  for (size_t i = 0; i < calls_.size(); ++i)
    if (calls_[i]) kinds = kinds | UiEventKinds{static_cast<UiEventKind>(i)};
  return kinds;
}

void EventListener::Handle(UiEventKind kind, UiEvent& event) {
  Tell(Call(On(kind)), event);
}

// ---- ClickListener ----

UiEventKinds ClickListener::Handled() const {
  return {UiEventKind::Enter, UiEventKind::Exit, UiEventKind::Down, UiEventKind::Up, UiEventKind::Click};
}

void ClickListener::ClearAllEvent() {
  onPointerEnter = onPointerExit = onClickDown = onClickUp = onClick = onDblClick = onLongPressUp = {};
  onLongPress = {};
}

void ClickListener::Handle(UiEventKind kind, UiEvent& event) {
  switch (kind) {
    case UiEventKind::Enter: return Tell(onPointerEnter, event);
    case UiEventKind::Exit:
      Tell(onPointerExit, event);
      isPointerDown_ = isLongPressTriggered_ = false;
      return;
    case UiEventKind::Down:
      Tell(onClickDown, event);
      isPointerDown_ = true;
      isLongPressTriggered_ = false;
      pointerDownTime_ = GetWorld().Time();
      return;
    case UiEventKind::Up:
      Tell(onClickUp, event);
      isPointerDown_ = false;
      if (isLongPressTriggered_) Tell(onLongPressUp, event);
      return;
    case UiEventKind::Click:
      if (event.clickCount == 2) Tell(onDblClick, event);
      if (!onLongPress || !isLongPressTriggered_) Tell(onClick, event);
      return;
    default: return;
  }
}

void ClickListener::Frame() {
  if (!isPointerDown_ || isLongPressTriggered_) return;
  if (GetWorld().Time() - pointerDownTime_ < static_cast<double>(longPressDuration)) return;
  isLongPressTriggered_ = true;
  if (onLongPress) onLongPress(GetObject());
}

// ---- passing on ----

void EventConnector::Handle(UiEventKind kind, UiEvent& event) {
  const engine::EventDispatcher* dispatcher = GetWorld().Get<engine::Ui>().Dispatcher();
  if (listener && dispatcher && listener.Get() != &GetObject()) dispatcher->Send(*listener, kind, event);
}

UiEventKinds EventPenetrater::Handled() const {
  return {UiEventKind::Down, UiEventKind::Up,      UiEventKind::Click, UiEventKind::BeginDrag,
          UiEventKind::Drag, UiEventKind::EndDrag, UiEventKind::Scroll};
}

void EventPenetrater::Handle(UiEventKind kind, UiEvent& event) {
  const engine::EventDispatcher* dispatcher = GetWorld().Get<engine::Ui>().Dispatcher();
  if (!dispatcher) return;
  for (engine::Object* hit : dispatcher->Cast(event.position)) {
    if (hit == event.hit.Get() || hit == &GetObject()) continue;
    UiEvent passed;
    passed.position = event.position;
    passed.pressed = passed.dragged = passed.hit = *hit;
    dispatcher->Send(*hit, kind, passed);
    if (isPenetrateOnce) return;
  }
}

// ---- EventUtil ----

void EventUtil::ExecuteClickEvent(engine::Object& object) {
  UiEvent event;
  if (const engine::EventDispatcher* dispatcher = GameWorld().Get<engine::Ui>().Dispatcher())
    dispatcher->Send(object, UiEventKind::Click, event);
}

std::vector<engine::Object*> EventUtil::GetPosRaycastResults(engine::Vec2 screenPosition) {
  const engine::EventDispatcher* dispatcher = GameWorld().Get<engine::Ui>().Dispatcher();
  return dispatcher ? dispatcher->Cast(screenPosition) : std::vector<engine::Object*>();
}

engine::Object* EventUtil::GetTopRaycastResult() {
  const engine::Vec3 at = CustomInputUtils::GetMouseScreenPosition();
  const std::vector<engine::Object*> hits = GetPosRaycastResults({at.x, at.y});
  return hits.empty() ? nullptr : hits.front();
}

bool EventUtil::HasRaycastResult() {
  return GetTopRaycastResult() == nullptr;
}

}  // namespace framework
