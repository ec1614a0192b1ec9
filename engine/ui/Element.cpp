#include "engine/ui/Element.hpp"

#include <algorithm>
#include <utility>

#include "engine/ui/Canvas.hpp"

namespace engine {

Element* Element::Parent() const {
  const Object* above = GetObject().Parent();
  return above ? above->Get<Element>() : nullptr;
}

Canvas* Element::FindCanvas() const {
  const Element* top = this;
  while (const Element* above = top->Parent()) top = above;
  return top->GetObject().Get<Canvas>();
}

Vec2 Element::Size() const {
  if (Canvas* canvas = GetObject().GetWorld() ? FindCanvas() : nullptr) {
    canvas->LayOut(this);
    return laidOut_;
  }
  const Element* parent = Parent();
  return (parent ? parent->Size() * (anchorMax - anchorMin) : Vec2{}) + ownSize;
}

bool Element::IsInFlow() const {
  const Element* parent = Parent();
  return parent && parent->flow != Flow::None && !outsideFlow;
}

void Element::SetSize(Vec2 size) {
  const bool flows = IsInFlow();
  const Vec2 now = Size();
  for (float Vec2::*axis : {&Vec2::x, &Vec2::y}) {
    if (flows) anchorMin.*axis = anchorMax.*axis = 0.5f;  // a size of its own instead of a share
    const bool stretches = anchorMin.*axis != anchorMax.*axis;
    ownSize.*axis = stretches ? ownSize.*axis + size.*axis - now.*axis : size.*axis;
  }
  fitWidth = fitHeight = Fit::Anchors;
}

Rect Element::LocalRect() const {
  const Vec2 size = Size();
  return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

bool Element::Contains(Vec2 screenPoint) const {
  const Vec3 local = GetObject().ToLocal({screenPoint.x, screenPoint.y, 0});
  return LocalRect().Contains(local.x, local.y);
}

Vec2 Element::Reference(Vec2 parentSize, Vec2 parentPivot) const {
  return parentSize * (anchorMin + (anchorMax - anchorMin) * pivot - parentPivot);
}

Vec2 Element::Reference() const {
  const Element* parent = Parent();
  return parent ? Reference(parent->Size(), parent->pivot) : Vec2{};
}

void Element::FollowObject(Vec2 reference) {
  const Vec3& position = GetObject().LocalPosition();
  const Vec2 now{position.x, position.y};
  if (now.x == placed_.x && now.y == placed_.y) return;
  anchoredPosition_ = now - reference;
  placed_ = now;
}

Vec2 Element::AnchoredPosition() const {
  const Vec3& position = GetObject().LocalPosition();
  if (position.x == placed_.x && position.y == placed_.y) return anchoredPosition_;
  return Vec2{position.x, position.y} - Reference();
}

void Element::SetAnchoredPosition(Vec2 position) {
  anchoredPosition_ = position;
  placed_ = Reference() + position;
  GetObject().SetLocalPosition({placed_.x, placed_.y, GetObject().LocalPosition().z});
}

Vec2 Element::OffsetMin() const {
  return AnchoredPosition() - ownSize * pivot;
}

Vec2 Element::OffsetMax() const {
  return OffsetMin() + ownSize;
}

void Element::SetOffsets(Vec2 min, Vec2 max) {
  ownSize = max - min;
  SetAnchoredPosition(min + ownSize * pivot);
}

bool Element::Place::Take(Length& newNear, Length& newFar, Length& newLength, Length& newShift) {
  if (!newNear.given && !newFar.given && !newLength.given && !newShift.given) return false;
  if (newNear.given || newFar.given) {  // the edges of a part's user replace the part's own
    near = std::exchange(newNear, {});
    far = std::exchange(newFar, {});
  }
  if (newLength.given) length = std::exchange(newLength, {});
  if (newShift.given) shift = std::exchange(newShift, {});
  return true;
}

void Element::Apply(const Place& place, float Vec2::*axis, Fit& fit) {
  const auto& [near, far, length, shift] = place;
  float from = near.share, to = 1 - far.share, low = near.units, high = -far.units;
  float center = 0.5f;
  fit = Fit::Anchors;
  if (near.given && far.given) {
    // between both edges
  } else if (length.given) {
    if (near.given) {
      to = from + length.share, high = low + length.units;
    } else if (far.given) {
      from = to - length.share, low = high - length.units;
    } else {
      from = 0.5f - length.share / 2, to = 1 - from;
      low = shift.units - length.units / 2, high = low + length.units;
    }
  } else {  // it grows away from the edge that is given
    fit = Fit::Content;
    center = near.given ? 0 : far.given ? 1 : 0.5f;
    from = to = near.given ? near.share : far.given ? 1 - far.share : 0.5f;
    low = high = near.given ? near.units : far.given ? -far.units : shift.units;
  }
  anchorMin.*axis = from;
  anchorMax.*axis = to;
  pivot.*axis = center;
  ownSize.*axis = high - low;
  anchoredPosition_.*axis = low + (high - low) * center;
  outsideFlow = outsideFlow || near.given || far.given;
}

void Element::Loaded() {
  if (size_.width.given) width_ = std::exchange(size_.width, {});
  if (size_.height.given) height_ = std::exchange(size_.height, {});
  if (horizontal_.Take(left_, right_, width_, x_)) Apply(horizontal_, &Vec2::x, fitWidth);
  if (vertical_.Take(bottom_, top_, height_, y_)) Apply(vertical_, &Vec2::y, fitHeight);
  if (row_.given) {
    flow = Flow::Row;
    gap.x = std::exchange(row_, {}).units;
  }
  if (column_.given) {
    flow = Flow::Column;
    gap.y = std::exchange(column_, {}).units;
  }
}

}  // namespace engine
