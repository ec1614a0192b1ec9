#include "engine/ui/events/EventDispatcher.hpp"

#include <algorithm>
#include <utility>

#include "engine/objects/World.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/events/HitTest.hpp"

namespace engine {

void EventDispatcher::Enable() {
  if (Ui* ui = GetWorld().FindService<Ui>()) ui->Add(*this);
}

void EventDispatcher::Disable() {
  for (Pointer& pointer : pointers_) {  // nothing may stay pressed
    if (pointer.isDown) Release(pointer, true);
    Hover(pointer, nullptr);
  }
}

// ---- what lies where ----

std::vector<Object*> EventDispatcher::Cast(Vec2 position) const {
  std::vector<Object*> hits;
  const Ui* ui = GetWorld().FindService<Ui>();
  if (!ui) return hits;
  const std::vector<Canvas*> canvases = ui->Canvases();
  for (size_t i = canvases.size(); i-- > 0;) HitTest(*canvases[i], position, hits);
  if (ui->sceneRaycast) ui->sceneRaycast(position, hits);
  return hits;
}

bool EventDispatcher::IsReachable(const Object& object) const {
  const Element* element = object.Get<Element>();
  if (!element) return false;
  // Several sample points, because a badge or a clip rectangle may cover part of it.
  constexpr Vec2 kSamples[] = {{0.5f, 0.5f}, {0.1f, 0.1f}, {0.9f, 0.1f}, {0.1f, 0.9f}, {0.9f, 0.9f}};
  const Rect rect = element->LaidOutRect();
  return std::ranges::any_of(kSamples, [&](Vec2 sample) {
    const Vec3 point = object.ToWorld({rect.x + rect.width * sample.x, rect.y + rect.height * sample.y, 0});
    const std::vector<Object*> hits = Cast({point.x, point.y});
    return !hits.empty() && (hits.front() == &object || hits.front()->IsDescendantOf(object));
  });
}

bool EventDispatcher::IsOver(int pointer) const {
  return std::any_of(pointers_.begin(), pointers_.end(),
                     [&](const Pointer& known) { return known.event.pointer == pointer && known.event.hit; });
}

// ---- sending ----

bool EventDispatcher::Send(Object& object, UiEventKind kind, UiEvent& event) const {
  bool taken = false;
  const Ref<Object> alive(object);
  for (size_t i = 0; alive && i < object.Components().size(); ++i) {
    Component& component = *object.Components()[i];
    auto* handler = component.IsOn() ? dynamic_cast<UiEventHandler*>(&component) : nullptr;
    if (!handler || !handler->Handled().Has(kind)) continue;
    taken = true;
    GetWorld().Guard(object, component.GetType().name, [&] { handler->Handle(kind, event); });
  }
  return taken;
}

Object* EventDispatcher::FindHandler(Object* from, UiEventKind kind) {
  for (Object* at = from; at; at = at->Parent())
    for (const auto& component : at->Components()) {
      const auto* handler = component->IsOn() ? dynamic_cast<const UiEventHandler*>(component.get()) : nullptr;
      if (handler && handler->Handled().Has(kind)) return at;
    }
  return nullptr;
}

Object* EventDispatcher::SendUp(Object* from, UiEventKind kind, UiEvent& event) const {
  Object* taker = FindHandler(from, kind);
  if (taker) Send(*taker, kind, event);
  return taker;
}

void EventDispatcher::SendSelected(UiEventKind kind, Vec2 delta) {
  if (!selected_ || !selected_->IsActive()) return;
  const bool operatesControl = kind == UiEventKind::Submit || kind == UiEventKind::Move;
  if (operatesControl && !IsReachable(*selected_)) return;
  UiEvent event;
  event.delta = delta;
  Send(*selected_, kind, event);
}

void EventDispatcher::Select(Object* object) {
  showsSelection_ = true;
  if (selected_.Get() == object) return;
  SendSelected(UiEventKind::Deselect);
  selected_ = object;
  SendSelected(UiEventKind::Select);
}

// ---- what the player does ----

EventDispatcher::Pointer& EventDispatcher::Find(int number) {
  for (Pointer& pointer : pointers_)
    if (pointer.event.pointer == number) return pointer;
  pointers_.emplace_back().event.pointer = number;
  return pointers_.back();
}

void EventDispatcher::Hover(Pointer& pointer, Object* hit) {
  pointer.event.hit = hit;
  const Ref<Object> left = std::exchange(pointer.toLeave, FindHandler(hit, UiEventKind::Exit));
  if (left && left != pointer.toLeave) Send(*left, UiEventKind::Exit, pointer.event);
  const Ref<Object> before = std::exchange(pointer.entered, FindHandler(hit, UiEventKind::Enter));
  if (pointer.entered && pointer.entered != before) Send(*pointer.entered, UiEventKind::Enter, pointer.event);
}

void EventDispatcher::MoveTo(Pointer& pointer, Vec2 position) {
  UiEvent& event = pointer.event;
  event.delta = position - event.position;
  event.position = position;
  const std::vector<Object*> hits = Cast(position);
  Hover(pointer, hits.empty() ? nullptr : hits.front());
  if (!pointer.isDown || event.delta == Vec2{}) return;
  if (!pointer.drags && event.dragged) {
    const Canvas* canvas = nullptr;
    if (const Element* element = event.dragged->Get<Element>()) canvas = element->FindCanvas();
    const float threshold = dragDistance * (canvas ? canvas->Scale() : 1);
    if (Distance(position, event.pressPosition) < threshold) return;
    pointer.drags = true;
    Send(*event.dragged, UiEventKind::BeginDrag, event);
    // Whoever drags something else doesn't mean to press what lies on it.
    if (event.pressed && !(event.pressed == event.dragged)) {
      Send(*event.pressed, UiEventKind::Up, event);
      event.pressed = {};
      pointer.mayClick = false;
    }
  }
  if (pointer.drags && event.dragged) Send(*event.dragged, UiEventKind::Drag, event);
}

void EventDispatcher::Press(Pointer& pointer) {
  UiEvent& event = pointer.event;
  showsSelection_ = false;
  Object* hit = event.hit.Get();
  Object* selectable = FindHandler(hit, UiEventKind::Select);
  if (selectable != selected_.Get()) {
    Select(selectable);
    showsSelection_ = false;
  }
  pointer.isDown = pointer.mayClick = true;
  pointer.drags = false;
  event.pressPosition = event.position;
  event.pressedHit = hit;
  event.dragged = FindHandler(hit, UiEventKind::Drag);
  Object* clicked = FindHandler(hit, UiEventKind::Click);
  constexpr double kQuick = 0.3;  // s between two clicks that count as a double one
  const double now = GetWorld().RealTime();
  const bool again = clicked && pointer.lastClicked.Get() == clicked && now - pointer.downTime < kQuick;
  event.clickCount = again ? event.clickCount + 1 : 1;
  pointer.lastClicked = clicked;
  pointer.downTime = now;
  if (event.dragged) Send(*event.dragged, UiEventKind::Grab, event);
  Object* taker = SendUp(hit, UiEventKind::Down, event);
  if (!pointer.isDown) {  // a handler has switched this off, and nothing may stay pressed
    if (taker) Send(*taker, UiEventKind::Up, event);
    return;
  }
  event.pressed = taker ? taker : clicked ? clicked : FindHandler(hit, UiEventKind::Up);
}

void EventDispatcher::Release(Pointer& pointer, bool canceled) {
  UiEvent& event = pointer.event;
  pointer.isDown = false;
  if (event.pressed) Send(*event.pressed, UiEventKind::Up, event);
  if (!canceled && pointer.mayClick) {
    Object* clicked = FindHandler(event.hit.Get(), UiEventKind::Click);
    if (clicked && pointer.lastClicked.Get() == clicked) Send(*clicked, UiEventKind::Click, event);
  }
  if (pointer.drags) {
    if (!canceled) SendUp(event.hit.Get(), UiEventKind::Drop, event);
    if (event.dragged) Send(*event.dragged, UiEventKind::EndDrag, event);
  }
  event.pressed = event.dragged = event.pressedHit = {};
  pointer.drags = false;
}

void EventDispatcher::Take(const Input& input) {
  const Ref<EventDispatcher> alive(*this);
  for (const InputEvent& news : input.Events()) {
    if (!alive || !IsOn()) return;  // a handler may have ended the screen, or all of them
    const bool isMouse = news.pointer == InputEvent::kMouse;
    const bool isOther = std::any_of(pointers_.begin(), pointers_.end(), [&](const Pointer& known) {
      return known.isDown && known.event.pointer != news.pointer;
    });
    switch (news.kind) {
      case InputEvent::PointerDown: {
        if (isOther && !severalPointers) break;
        Pointer& pointer = Find(news.pointer);
        MoveTo(pointer, news.position);
        Press(pointer);
        break;
      }
      case InputEvent::PointerMove: MoveTo(Find(news.pointer), news.position); break;
      case InputEvent::PointerUp:
      case InputEvent::PointerCancel: {
        Pointer& pointer = Find(news.pointer);
        if (news.kind == InputEvent::PointerUp) MoveTo(pointer, news.position);
        if (pointer.isDown) Release(pointer, news.kind == InputEvent::PointerCancel);
        if (!isMouse && alive) Hover(Find(news.pointer), nullptr);
        break;
      }
      case InputEvent::Wheel: {
        Pointer& pointer = Find(InputEvent::kMouse);
        MoveTo(pointer, input.MousePosition());  // what lay under it may have scrolled away
        UiEvent event = pointer.event;
        event.delta = news.position;
        SendUp(event.hit.Get(), UiEventKind::Scroll, event);
        break;
      }
      case InputEvent::KeyChange:
        if (news.value == 0 || !input.WentDown(news.key)) break;
        if (news.key == Key::Return || news.key == Key::PadA) SendSelected(UiEventKind::Submit);
        if (news.key == Key::LeftArrow || news.key == Key::PadLeft) SendSelected(UiEventKind::Move, {-1, 0});
        if (news.key == Key::RightArrow || news.key == Key::PadRight) SendSelected(UiEventKind::Move, {1, 0});
        if (news.key == Key::UpArrow || news.key == Key::PadUp) SendSelected(UiEventKind::Move, {0, 1});
        if (news.key == Key::DownArrow || news.key == Key::PadDown) SendSelected(UiEventKind::Move, {0, -1});
        break;
      case InputEvent::Text: break;  // the selected field reads it itself
    }
  }
  if (alive && IsOn()) SendSelected(UiEventKind::UpdateSelect);
}

}  // namespace engine
