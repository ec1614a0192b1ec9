#include "engine/ui/controls/ScrollView.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/ui/Canvas.hpp"

namespace engine {

namespace {
constexpr float Vec2::*kAxes[] = {&Vec2::x, &Vec2::y};
}

Element* ScrollView::Viewport() const {
  const auto& children = GetObject().Children();
  return children.empty() ? nullptr : children.front()->Get<Element>();
}

Element* ScrollView::Content() const {
  const Element* viewport = Viewport();
  if (!viewport || viewport->GetObject().Children().empty()) return nullptr;
  return viewport->GetObject().Children().front()->Get<Element>();
}

ScrollView::Span ScrollView::SpanOf(float Vec2::*axis) const {
  const Element* content = Content();
  if (!content) return {};
  const Rect window = Viewport()->LocalRect(), rect = content->LocalRect();
  const Vec3& at = content->GetObject().LocalPosition();
  if (axis == &Vec2::x) return {at.x + rect.x - window.x, at.x + rect.Right() - window.x, window.width};
  return {window.Top() - at.y - rect.Top(), window.Top() - at.y - rect.y, window.height};
}

void ScrollView::Shift(float Vec2::*axis, float distance) {
  Element* content = Content();
  if (!content || distance == 0) return;
  Vec2 position = content->AnchoredPosition();
  position.*axis += axis == &Vec2::x ? distance : -distance;
  content->SetAnchoredPosition(position);
}

float ScrollView::Overshoot(float Vec2::*axis) const {
  const auto [begin, end, room] = SpanOf(axis);
  if (begin > 0 || end - begin <= room) return -begin;
  return end < room ? room - end : 0;
}

Vec2 ScrollView::Position() const {
  Vec2 position;
  for (float Vec2::*axis : kAxes) {
    const auto [begin, end, room] = SpanOf(axis);
    const float hidden = end - begin - room;
    const float share = hidden > 0 ? -begin / hidden : 0;
    position.*axis = axis == &Vec2::x ? share : 1 - share;
  }
  return position;
}

void ScrollView::SetPosition(Vec2 position) {
  for (float Vec2::*axis : kAxes) {
    const auto [begin, end, room] = SpanOf(axis);
    const float hidden = end - begin - room, share = axis == &Vec2::x ? position.x : 1 - position.y;
    if (hidden > 0) Shift(axis, -share * hidden - begin);
  }
}

float ScrollView::UnitsOf(float pixels) const {
  const Canvas* canvas = GetObject().Get<Element>()->FindCanvas();
  return canvas ? pixels / canvas->Scale() : pixels;
}

void ScrollView::AfterFrame() {
  const Element* content = Content();
  if (!content) return;
  const float seconds = GetWorld().RealDelta();
  if (dragged_) MeasureSpeed();
  for (float Vec2::*axis : kAxes) {
    if (!Scrolls(axis) || dragged_) continue;
    if (inertia) {
      Shift(axis, speed_.*axis * seconds);
      speed_.*axis *= std::pow(0.135f, seconds);  // loses most of its speed in a second
      if (std::abs(speed_.*axis) < 1) speed_.*axis = 0;
    }
    const float over = Overshoot(axis);
    if (over == 0) continue;
    speed_.*axis = 0;
    constexpr float kSpringTime = 0.08f;  // s
    const float step = elastic && std::abs(over) > 0.5f ? over * (1 - std::exp(-seconds / kSpringTime)) : over;
    Shift(axis, step);
  }
  const Vec2 now = content->AnchoredPosition();
  if (now == last_) return;
  last_ = now;
  onValueChanged(Position());
}

UiEventKinds ScrollView::Handled() const {
  return {UiEventKind::Grab, UiEventKind::BeginDrag, UiEventKind::Drag, UiEventKind::EndDrag, UiEventKind::Scroll};
}

void ScrollView::Handle(UiEventKind kind, UiEvent& event) {
  switch (kind) {
    case UiEventKind::Grab: return Stop();
    case UiEventKind::BeginDrag: dragged_ = true; return;
    case UiEventKind::Drag: return Drag(event.delta);
    case UiEventKind::Scroll: return Turn(event.delta);
    case UiEventKind::EndDrag:
      if (moved_ != Vec2{}) MeasureSpeed();
      dragged_ = false;
      return;
    default: return;
  }
}

void ScrollView::Drag(Vec2 pixels) {
  for (float Vec2::*axis : kAxes) {
    if (!Scrolls(axis)) continue;
    const float moved = UnitsOf(axis == &Vec2::x ? pixels.x : -pixels.y);
    constexpr float kRubber = 0.5f;
    Shift(axis, Overshoot(axis) * moved < 0 ? moved * kRubber : moved);
    if (!elastic) Shift(axis, Overshoot(axis));
    moved_.*axis += moved;
  }
}

void ScrollView::Turn(Vec2 notches) {
  constexpr float kNotch = 80;                             // units
  if (!vertical && notches.x == 0) notches.x = notches.y;  // a wheel that turns one way only also moves a row
  Stop();
  for (float Vec2::*axis : kAxes) {
    if (!Scrolls(axis)) continue;
    Shift(axis, notches.*axis * kNotch);
    Shift(axis, Overshoot(axis));
  }
}

/// Once a frame, however often the pointer reports: a finger that comes to rest takes the speed with it.
void ScrollView::MeasureSpeed() {
  constexpr float kMemory = 0.03f;  // s
  const float seconds = std::max(GetWorld().RealDelta(), 0.001f);
  speed_ = Lerp(speed_, std::exchange(moved_, {}) / seconds, 1 - std::exp(-seconds / kMemory));
}

}  // namespace engine
