/*
 * Turns the raw input of a frame into calls of component handlers. MoveTo casts at the pointer's
 * position, stores the front hit and updates hovering and dragging; Press and Release work from
 * that stored hit, so a press or a normal release calls MoveTo first. Handlers are looked up from
 * the hit object through its ancestors, while keys act on the selected object. A handler may
 * disable or destroy objects, even this dispatcher, so targets are held as Refs and state is set
 * before events are sent.
 */
#include "engine/ui/events/EventDispatcher.hpp"

#include <algorithm>
#include <utility>

#include "engine/objects/World.hpp"
#include "engine/ui/elements/Canvases.hpp"
#include "engine/ui/events/Dispatchers.hpp"
#include "engine/ui/events/HitTest.hpp"

namespace engine {

void EventDispatcher::Enable() {
  if (auto* dispatchers = GetWorld().FindService<Dispatchers>()) dispatchers->Add(*this);
}

void EventDispatcher::Disable() {
  for (Pointer& pointer : pointers_) {  // nothing may stay pressed
    // A canceled release sends Up and EndDrag, but neither Click nor Drop. Hovering over null then
    // sends the outstanding Exit.
    if (pointer.isDown) Release(pointer, true);
    Hover(pointer, nullptr);
  }
}

// ---- hit testing ----

std::vector<Object*> EventDispatcher::Cast(Vec2 position) const {
  std::vector<Object*> hits;
  const auto* dispatchers = GetWorld().FindService<Dispatchers>();
  if (!dispatchers) return hits;
  const std::vector<Canvas*> canvases = GetWorld().Get<Canvases>().BackToFront();
  // The list runs back to front, so it is walked in reverse to put the frontmost hits first.
  for (size_t i = canvases.size(); i-- > 0;) HitTest(*canvases[i], position, hits);
  if (dispatchers->sceneRaycast) dispatchers->sceneRaycast(position, hits);
  return hits;
}

bool EventDispatcher::IsReachable(const Object& object) const {
  const Element* element = object.Get<Element>();
  const auto* canvases = GetWorld().FindService<Canvases>();
  if (!element || !canvases) return false;
  for (Canvas* canvas : canvases->BackToFront()) canvas->LayOut();  // a modal that opened in this frame has no size yet
  // Several sample points, because a badge or a clip rectangle may cover part of it.
  constexpr Vec2 kSamples[] = {{0.5f, 0.5f}, {0.1f, 0.1f}, {0.9f, 0.1f}, {0.1f, 0.9f}, {0.9f, 0.9f}};
  const Rect rect = element->LaidOutRect();
  return std::ranges::any_of(kSamples, [&](Vec2 sample) {
    const Vec3 point = object.ToWorld({rect.x + rect.width * sample.x, rect.y + rect.height * sample.y, 0});
    const std::vector<Object*> hits = Cast({point.x, point.y});
    // A descendant in front counts too, since events it doesn't handle bubble up to the object.
    // One free sample point is enough.
    return !hits.empty() && (hits.front() == &object || hits.front()->IsDescendantOf(object));
  });
}

bool EventDispatcher::IsOver(int pointer) const {
  return std::any_of(pointers_.begin(), pointers_.end(),
                     [&](const Pointer& other) { return other.event.pointer == pointer && other.event.hit; });
}

// ---- dispatch ----

bool EventDispatcher::Send(Object& object, UiEventKind kind, UiEvent& event) const {
  bool handled = false;
  const Ref<Object> alive(object);
  // The index and the size are checked anew on each round, because a handler may change the
  // component list or destroy the object.
  for (size_t i = 0; alive && i < object.Components().size(); ++i) {
    Component& component = *object.Components()[i];
    auto* handler = component.IsOn() ? dynamic_cast<UiEventHandler*>(&component) : nullptr;
    if (!handler || !handler->Handled().Has(kind)) continue;
    handled = true;
    GetWorld().Guard(object, component.GetType().name, [&] { handler->Handle(kind, event); });
  }
  return handled;
}

Object* EventDispatcher::FindHandler(Object* from, UiEventKind kind) {
  // The search begins with `from` itself; a null `from` gives null.
  for (Object* current = from; current; current = current->Parent())
    for (const auto& component : current->Components()) {
      const auto* handler = component->IsOn() ? dynamic_cast<const UiEventHandler*>(component.get()) : nullptr;
      if (handler && handler->Handled().Has(kind)) return current;
    }
  return nullptr;
}

Object* EventDispatcher::Bubble(Object* from, UiEventKind kind, UiEvent& event) const {
  Object* target = FindHandler(from, kind);
  if (target) Send(*target, kind, event);
  return target;
}

void EventDispatcher::SendSelected(UiEventKind kind, Vec2 delta) {
  if (!selected_ || !selected_->IsActive()) return;
  // Only Move is checked here. Submit does its own check, and events such as Deselect must arrive
  // even if the object is covered.
  if (kind == UiEventKind::Move && !IsReachable(*selected_)) return;
  UiEvent event;
  event.delta = delta;
  Send(*selected_, kind, event);
}

void EventDispatcher::Submit(const Input& input) {
  // What a pointer has merely left selected isn't pressed again: the player can't see that it would be.
  if (!showsSelection_ && !input.textField) return;
  if (!selected_ || !selected_->IsActive() || !IsReachable(*selected_)) return;
  // The frame is recorded before sending, so that handlers already see SubmittedThisFrame as true.
  submitFrame_ = GetWorld().FrameCount();
  SendSelected(UiEventKind::Submit);
}

bool EventDispatcher::SubmittedThisFrame() const {
  return submitFrame_ == GetWorld().FrameCount();
}

void EventDispatcher::Select(Object* object) {
  // This precedes the early return, so selecting the same object again brings back the indicator.
  showsSelection_ = true;
  if (selected_.Get() == object) return;
  // SendSelected addresses `selected_`, so Deselect has to go out before the assignment and Select
  // after it.
  SendSelected(UiEventKind::Deselect);
  selected_ = object;
  SendSelected(UiEventKind::Select);
}

// ---- input ----

EventDispatcher::Pointer& EventDispatcher::PointerFor(int id) {
  for (Pointer& pointer : pointers_)
    if (pointer.event.pointer == id) return pointer;
  // Growing the vector may move its entries, so a Pointer reference must not be kept across a call
  // that adds an id.
  pointers_.emplace_back().event.pointer = id;
  return pointers_.back();
}

void EventDispatcher::Hover(Pointer& pointer, Object* hit) {
  pointer.event.hit = hit;
  // Exit and Enter are tracked apart because different ancestors may handle them. Moving from one
  // child of a button to another finds the same handlers, so nothing is sent. Exit goes out before
  // Enter.
  const Ref<Object> exited = std::exchange(pointer.exitTarget, FindHandler(hit, UiEventKind::Exit));
  if (exited && exited != pointer.exitTarget) Send(*exited, UiEventKind::Exit, pointer.event);
  const Ref<Object> before = std::exchange(pointer.entered, FindHandler(hit, UiEventKind::Enter));
  if (pointer.entered && pointer.entered != before) Send(*pointer.entered, UiEventKind::Enter, pointer.event);
}

void EventDispatcher::MoveTo(Pointer& pointer, Vec2 position) {
  UiEvent& event = pointer.event;
  // The delta needs the old position, so it is taken before that is overwritten.
  event.delta = position - event.position;
  event.position = position;
  const std::vector<Object*> hits = Cast(position);
  Hover(pointer, hits.empty() ? nullptr : hits.front());
  if (!pointer.isDown || event.delta == Vec2{}) return;
  if (!pointer.isDragging && event.dragged) {
    const Canvas* canvas = nullptr;
    if (const Element* element = event.dragged->Get<Element>()) canvas = element->FindCanvas();
    // Positions are in pixels: 12 units at canvas scale 2 need 24 pixels from the press position,
    // not from the last move. Once the drag has begun, the distance no longer matters.
    const float threshold = dragDistance * (canvas ? canvas->Scale() : 1);
    if (Distance(position, event.pressPosition) < threshold) return;
    pointer.isDragging = true;
    Send(*event.dragged, UiEventKind::BeginDrag, event);
    // Dragging a container cancels the press on its child.
    if (event.pressed && !(event.pressed == event.dragged)) {
      // Clearing `pressed` keeps Release from sending a second Up. If the dragged object is itself
      // the pressed one, its press goes on and may still end in a click.
      Send(*event.pressed, UiEventKind::Up, event);
      event.pressed = {};
      pointer.mayClick = false;
    }
  }
  if (pointer.isDragging && event.dragged) Send(*event.dragged, UiEventKind::Drag, event);
}

void EventDispatcher::Press(Pointer& pointer) {
  UiEvent& event = pointer.event;
  showsSelection_ = false;
  Object* hit = event.hit.Get();
  Object* selectable = FindHandler(hit, UiEventKind::Select);
  // A press where nothing handles Select clears the selection.
  if (selectable != selected_.Get()) {
    Select(selectable);
    // Select has just turned the indicator on, but a pointer press must not show it.
    showsSelection_ = false;
  }
  // This is set before any handler runs, so that Disable, if called from one, finds the press and
  // releases it.
  pointer.isDown = pointer.mayClick = true;
  pointer.isDragging = false;
  event.pressPosition = event.position;
  event.pressedHit = hit;
  event.dragged = FindHandler(hit, UiEventKind::Drag);
  Object* clicked = FindHandler(hit, UiEventKind::Click);
  constexpr double kDoubleClickTime = 0.3;  // s
  const double now = GetWorld().RealTime();
  // Each press is compared with the one before: presses at 0, 0.2 and 0.4 s on the same object
  // count 1, 2 and 3. A gap of 0.3 s or more starts again at 1.
  const bool isRepeat = clicked && pointer.lastClicked.Get() == clicked && now - pointer.downTime < kDoubleClickTime;
  event.clickCount = isRepeat ? event.clickCount + 1 : 1;
  pointer.lastClicked = clicked;
  pointer.downTime = now;
  if (event.dragged) Send(*event.dragged, UiEventKind::Grab, event);
  Object* target = Bubble(hit, UiEventKind::Down, event);
  if (!pointer.isDown) {  // a handler disabled the dispatcher; nothing may stay pressed
    // `pressed` isn't set yet while Down is handled, so the Release in Disable couldn't send this
    // Up.
    if (target) Send(*target, UiEventKind::Up, event);
    return;
  }
  // Up goes to the object that handled Down, or else to the nearest handler of Click, or else of
  // Up.
  if (!target) target = clicked;
  if (!target) target = FindHandler(hit, UiEventKind::Up);
  event.pressed = target;
}

void EventDispatcher::Release(Pointer& pointer, bool canceled) {
  UiEvent& event = pointer.event;
  // Clearing this first keeps Disable from releasing the pointer again if a handler calls it.
  pointer.isDown = false;
  if (event.pressed) Send(*event.pressed, UiEventKind::Up, event);
  if (!canceled && pointer.mayClick) {
    Object* clicked = FindHandler(event.hit.Get(), UiEventKind::Click);
    // The click counts only if the same handler is under the pointer as at the press. Sliding
    // between children of one button still clicks it.
    if (clicked && pointer.lastClicked.Get() == clicked) Send(*clicked, UiEventKind::Click, event);
  }
  if (pointer.isDragging) {
    // `dragged` stays set until all events are sent, so the receiver of Drop can tell what was
    // dropped. EndDrag follows Drop.
    if (!canceled) Bubble(event.hit.Get(), UiEventKind::Drop, event);
    if (event.dragged) Send(*event.dragged, UiEventKind::EndDrag, event);
  }
  event.pressed = event.dragged = event.pressedHit = {};
  pointer.isDragging = false;
}

void EventDispatcher::ProcessInput(const Input& input) {
  const Ref<EventDispatcher> alive(*this);
  for (const InputEvent& raw : input.Events()) {
    if (!alive || !IsOn()) return;  // a handler may have disabled or destroyed the dispatcher
    const bool isMouse = raw.pointer == InputEvent::kMouse;
    const bool otherIsDown = std::any_of(pointers_.begin(), pointers_.end(), [&](const Pointer& other) {
      return other.isDown && other.event.pointer != raw.pointer;
    });
    switch (raw.kind) {
      case InputEvent::PointerDown: {
        // Without multi-touch, a second press is ignored while another pointer is down.
        if (otherIsDown && !severalPointers) break;
        Pointer& pointer = PointerFor(raw.pointer);
        MoveTo(pointer, raw.position);
        Press(pointer);
        break;
      }
      case InputEvent::PointerMove: MoveTo(PointerFor(raw.pointer), raw.position); break;
      case InputEvent::PointerUp:
      case InputEvent::PointerCancel: {
        Pointer& pointer = PointerFor(raw.pointer);
        if (raw.kind == InputEvent::PointerUp) MoveTo(pointer, raw.position);
        if (pointer.isDown) Release(pointer, raw.kind == InputEvent::PointerCancel);
        // A lifted finger hovers over nothing, whereas the mouse stays where it is.
        if (!isMouse && alive) Hover(PointerFor(raw.pointer), nullptr);
        break;
      }
      case InputEvent::Wheel: {
        showsSelection_ = false;  // it may scroll out of sight
        Pointer& pointer = PointerFor(InputEvent::kMouse);
        MoveTo(pointer, input.MousePosition());  // the hovered object may have scrolled away
        // The copy keeps the wheel amount, which arrives in `position`, out of the pointer's own
        // delta.
        UiEvent event = pointer.event;
        event.delta = raw.position;
        Bubble(event.hit.Get(), UiEventKind::Scroll, event);
        break;
      }
      case InputEvent::KeyChange:
        if (raw.value == 0 || !input.WentDown(raw.key)) break;
        if (raw.key == Key::Return || raw.key == Key::PadA) Submit(input);
        if (raw.key == Key::LeftArrow || raw.key == Key::PadLeft) SendSelected(UiEventKind::Move, {-1, 0});
        if (raw.key == Key::RightArrow || raw.key == Key::PadRight) SendSelected(UiEventKind::Move, {1, 0});
        if (raw.key == Key::UpArrow || raw.key == Key::PadUp) SendSelected(UiEventKind::Move, {0, 1});
        if (raw.key == Key::DownArrow || raw.key == Key::PadDown) SendSelected(UiEventKind::Move, {0, -1});
        break;
      case InputEvent::Text: break;  // the selected InputField reads it
    }
  }
  // This is sent once per call, after all events and even if there were none.
  if (alive && IsOn()) SendSelected(UiEventKind::UpdateSelect);
}

}  // namespace engine
