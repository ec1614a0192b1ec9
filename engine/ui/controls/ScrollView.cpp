/*
 * Moves the content by its anchored position and measures it through SpanOf, which expresses both
 * axes as distances from the viewport's start edge, growing right and down. Overshoot, Position
 * and SetPosition work on those spans, and Shift applies the movement. Handle moves the content as
 * soon as a drag or wheel event arrives, while AfterFrame adds inertia, pulls overscroll back and
 * reports movement once per frame. Drags collect in dragDelta_, which UpdateVelocity empties into
 * velocity_ for the inertia.
 */
#include "engine/ui/controls/ScrollView.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/ui/elements/Canvas.hpp"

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
  const Rect viewportRect = Viewport()->LocalRect();
  const Rect rect = content->LocalRect();
  const Vec3& origin = content->GetObject().LocalPosition();
  if (axis == &Vec2::x)
    return {origin.x + rect.x - viewportRect.x, origin.x + rect.Right() - viewportRect.x, viewportRect.width};
  // Local y points up, so this span is measured down from the viewport's top edge: a content top
  // 50 units above it gives begin = -50.
  return {viewportRect.Top() - origin.y - rect.Top(), viewportRect.Top() - origin.y - rect.y, viewportRect.height};
}

void ScrollView::Shift(float Vec2::*axis, float distance) {
  Element* content = Content();
  if (!content || distance == 0) return;
  Vec2 position = content->AnchoredPosition();
  position.*axis += axis == &Vec2::x ? distance : -distance;
  content->SetAnchoredPosition(position);
}

float ScrollView::Overshoot(float Vec2::*axis) const {
  const auto [begin, end, viewportSize] = SpanOf(axis);
  // Content that begins too late or fits goes back to the start edge. With a viewport of 100, a
  // span from 20 to 320 gives -20, and one from -250 to 50 gives 50.
  if (begin > 0 || end - begin <= viewportSize) return -begin;
  return end < viewportSize ? viewportSize - end : 0;
}

Vec2 ScrollView::Position() const {
  Vec2 position;
  for (float Vec2::*axis : kAxes) {
    const auto [begin, end, viewportSize] = SpanOf(axis);
    // Content of 300 in a viewport of 100 can travel 200, so begin = -50 gives a fraction of 0.25:
    // x is 0.25 and y, counted from the bottom, is 0.75.
    const float scrollRange = end - begin - viewportSize;
    const float fraction = scrollRange > 0 ? -begin / scrollRange : 0;
    position.*axis = axis == &Vec2::x ? fraction : 1 - fraction;
  }
  return position;
}

void ScrollView::SetPosition(Vec2 position) {
  for (float Vec2::*axis : kAxes) {
    const auto [begin, end, viewportSize] = SpanOf(axis);
    const float scrollRange = end - begin - viewportSize;
    const float fraction = axis == &Vec2::x ? position.x : 1 - position.y;
    // An axis whose content fits stays where it is. The target isn't clamped; AfterFrame brings a
    // position outside 0 to 1 back.
    if (scrollRange > 0) Shift(axis, -fraction * scrollRange - begin);
  }
}

float ScrollView::PixelsToUnits(float pixels) const {
  const Canvas* canvas = GetObject().Get<Element>()->FindCanvas();
  return canvas ? pixels / canvas->Scale() : pixels;
}

void ScrollView::AfterFrame() {
  const Element* content = Content();
  if (!content) return;
  const float seconds = GetWorld().RealDelta();
  if (dragging_) UpdateVelocity();
  for (float Vec2::*axis : kAxes) {
    if (!Scrolls(axis) || dragging_) continue;
    if (inertia) {
      Shift(axis, velocity_.*axis * seconds);
      constexpr float kDecay = 0.135f;  // fraction of the velocity left after one second
      // Raising to the frame time makes the decay independent of the frame rate.
      velocity_.*axis *= std::pow(kDecay, seconds);
      if (std::abs(velocity_.*axis) < 1) velocity_.*axis = 0;
    }
    const float overshoot = Overshoot(axis);
    if (overshoot == 0) continue;
    velocity_.*axis = 0;
    constexpr float kSpringTime = 0.08f;  // s
    // The elastic pull closes about 63% of the gap per 0.08 s; the last half unit is closed at
    // once, because the exponential alone would keep creeping.
    const float step =
        elastic && std::abs(overshoot) > 0.5f ? overshoot * (1 - std::exp(-seconds / kSpringTime)) : overshoot;
    Shift(axis, step);
  }
  const Vec2 now = content->AnchoredPosition();
  if (now == lastPosition_) return;
  // Stored before the listeners run, so a listener that moves the content causes another
  // notification in the next frame.
  lastPosition_ = now;
  onValueChanged(Position());
}

UiEventKinds ScrollView::Handled() const {
  return {UiEventKind::Grab, UiEventKind::BeginDrag, UiEventKind::Drag, UiEventKind::EndDrag, UiEventKind::Scroll};
}

void ScrollView::Handle(UiEventKind kind, UiEvent& event) {
  switch (kind) {
    case UiEventKind::Grab: return Stop();
    case UiEventKind::BeginDrag: dragging_ = true; return;
    case UiEventKind::Drag: return Drag(event.delta);
    case UiEventKind::Scroll: return ScrollByWheel(event.delta);
    case UiEventKind::EndDrag:
      // Movement since the last AfterFrame must enter the velocity now, because AfterFrame stops
      // calling UpdateVelocity once dragging_ is false. Without new movement, another update would
      // just slow the fling.
      if (dragDelta_ != Vec2{}) UpdateVelocity();
      dragging_ = false;
      return;
    default: return;
  }
}

void ScrollView::Drag(Vec2 pixels) {
  for (float Vec2::*axis : kAxes) {
    if (!Scrolls(axis)) continue;
    const float moved = PixelsToUnits(axis == &Vec2::x ? pixels.x : -pixels.y);
    constexpr float kOverscrollResistance = 0.5f;
    // Opposite signs mean the drag leads further out of the limits: an overshoot of -20 and a move
    // of 10 shift the content by 5. dragDelta_ still gets the full 10.
    Shift(axis, Overshoot(axis) * moved < 0 ? moved * kOverscrollResistance : moved);
    if (!elastic) Shift(axis, Overshoot(axis));
    dragDelta_.*axis += moved;
  }
}

void ScrollView::ScrollByWheel(Vec2 notches) {
  constexpr float kUnitsPerNotch = 80;                     // units
  if (!vertical && notches.x == 0) notches.x = notches.y;  // a vertical wheel also scrolls a horizontal list
  Stop();
  for (float Vec2::*axis : kAxes) {
    if (!Scrolls(axis)) continue;
    Shift(axis, notches.*axis * kUnitsPerNotch);
    Shift(axis, Overshoot(axis));
  }
}

/// Smoothed once per frame, not per pointer event, so that a finger at rest loses its velocity.
void ScrollView::UpdateVelocity() {
  constexpr float kSmoothingTime = 0.03f;  // s
  // The minimum avoids a division by zero. Dragging 8 units in a 1/60 s frame is 480 units per
  // second, of which about 43% enters a velocity that was zero, giving about 205.
  const float seconds = std::max(GetWorld().RealDelta(), 0.001f);
  velocity_ = Lerp(velocity_, std::exchange(dragDelta_, {}) / seconds, 1 - std::exp(-seconds / kSmoothingTime));
}

}  // namespace engine
