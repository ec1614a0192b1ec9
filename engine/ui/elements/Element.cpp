/*
 * Converts between anchors, offsets and sizes and the object's local position. Loaded turns the
 * edge and length fields into anchors through Merge and Apply. Under a canvas, Size runs the
 * layout down to this element first, so size queries are current but not free. layoutPosition_
 * remembers the last position written here, which reveals when something else has moved the
 * object.
 */
#include "engine/ui/elements/Element.hpp"

#include <algorithm>
#include <utility>

#include "engine/ui/elements/Canvas.hpp"

namespace engine {

Element* Element::Parent() const {
  const Object* ancestor = GetObject().Parent();
  return ancestor ? ancestor->Get<Element>() : nullptr;
}

Canvas* Element::FindCanvas() const {
  // Climbs until a parent has no Element, so a canvas nested deeper is not found.
  const Element* root = this;
  while (const Element* ancestor = root->Parent()) root = ancestor;
  return root->GetObject().Get<Canvas>();
}

Vec2 Element::Size() const {
  if (Canvas* canvas = GetObject().GetWorld() ? FindCanvas() : nullptr) {
    canvas->LayOut(this);
    return layoutSize_;
  }
  const Element* parent = Parent();
  // Without a canvas, the anchors are resolved directly: a parent width of 400, anchors 0.25 and
  // 0.75 and an ownSize of 20 give 220.
  return (parent ? parent->Size() * (anchorMax - anchorMin) : Vec2{}) + ownSize;
}

bool Element::IsInFlow() const {
  const Element* parent = Parent();
  return parent && parent->flow != Flow::None && !outsideFlow;
}

void Element::SetSize(Vec2 size) {
  const bool inFlow = IsInFlow();
  const Vec2 current = Size();
  for (float Vec2::*axis : {&Vec2::x, &Vec2::y}) {
    if (inFlow) anchorMin.*axis = anchorMax.*axis = 0.5f;  // an explicit size replaces stretching
    const bool stretches = anchorMin.*axis != anchorMax.*axis;
    // On a stretched axis, ownSize is added to the parent's share, so it changes by the
    // difference: from 220 to 250 turns 20 into 50.
    ownSize.*axis = stretches ? ownSize.*axis + size.*axis - current.*axis : size.*axis;
  }
  fitWidth = fitHeight = Fit::Anchors;
}

Rect Element::LocalRect() const {
  const Vec2 size = Size();
  return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

Vec2 Element::AnchorPoint(Vec2 parentSize, Vec2 parentPivot) const {
  // Relative to the parent's pivot: with a parent width of 400, its pivot at 0.5 and both anchors
  // at 1, x is 200.
  return parentSize * (anchorMin + (anchorMax - anchorMin) * pivot - parentPivot);
}

Vec2 Element::AnchorPoint() const {
  const Element* parent = Parent();
  return parent ? AnchorPoint(parent->Size(), parent->pivot) : Vec2{};
}

void Element::SyncFromTransform(Vec2 anchorPoint) {
  const Vec3& position = GetObject().LocalPosition();
  const Vec2 current{position.x, position.y};
  // An exact comparison works because the same floats were stored. On a difference, the new place
  // becomes the anchored position, so the move isn't lost.
  if (current.x == layoutPosition_.x && current.y == layoutPosition_.y) return;
  anchoredPosition_ = current - anchorPoint;
  layoutPosition_ = current;
}

Vec2 Element::AnchoredPosition() const {
  const Vec3& position = GetObject().LocalPosition();
  if (position.x == layoutPosition_.x && position.y == layoutPosition_.y) return anchoredPosition_;
  // Moved from outside: the result is derived without storing it.
  return Vec2{position.x, position.y} - AnchorPoint();
}

void Element::SetAnchoredPosition(Vec2 position) {
  anchoredPosition_ = position;
  layoutPosition_ = AnchorPoint() + position;
  GetObject().SetLocalPosition({layoutPosition_.x, layoutPosition_.y, GetObject().LocalPosition().z});
}

Vec2 Element::OffsetMin() const {
  return AnchoredPosition() - ownSize * pivot;
}

Vec2 Element::OffsetMax() const {
  return OffsetMin() + ownSize;
}

void Element::SetOffsets(Vec2 min, Vec2 max) {
  ownSize = max - min;
  // ownSize must be set first. Offsets 10 and 50 with a pivot of 0.5 give a size of 40 and a
  // position of 30.
  SetAnchoredPosition(min + ownSize * pivot);
}

bool Element::AxisSpec::Merge(Length& newNear, Length& newFar, Length& newLength, Length& newOffset) {
  if (!newNear.given && !newFar.given && !newLength.given && !newOffset.given) return false;
  if (newNear.given || newFar.given) {  // a template's edges replace those of the part it uses
    // Both edges are replaced together, so a new left edge also drops an earlier right one. The
    // exchange empties the inputs, so a later load doesn't apply them again.
    near = std::exchange(newNear, {});
    far = std::exchange(newFar, {});
  }
  if (newLength.given) length = std::exchange(newLength, {});
  if (newOffset.given) offset = std::exchange(newOffset, {});
  return true;
}

void Element::Apply(const AxisSpec& spec, float Vec2::*axis, Fit& fit) {
  const auto& [near, far, length, offset] = spec;
  float minAnchor = near.fraction;
  float maxAnchor = 1 - far.fraction;
  // Far edges are measured inwards, hence the signs. A near edge of 10 and a length of 200 give
  // offsets 10 and 210 and a position of 110; the same values from the far edge give -210, -10 and
  // -110.
  float minOffset = near.units;
  float maxOffset = -far.units;
  float axisPivot = 0.5f;
  fit = Fit::Anchors;
  if (near.given && far.given) {
    // Stretched between both edges.
  } else if (length.given) {
    if (near.given) {
      maxAnchor = minAnchor + length.fraction;
      maxOffset = minOffset + length.units;
    } else if (far.given) {
      minAnchor = maxAnchor - length.fraction;
      minOffset = maxOffset - length.units;
    } else {
      minAnchor = 0.5f - length.fraction / 2;
      maxAnchor = 1 - minAnchor;
      // `offset` counts just when no edge is given: 20 with a length of 100 gives -30 to 70 around
      // the centre.
      minOffset = offset.units - length.units / 2;
      maxOffset = minOffset + length.units;
    }
  } else {  // sized by its content, growing away from the given edge
    fit = Fit::Content;
    if (near.given) {
      axisPivot = 0;
    } else if (far.given) {
      axisPivot = 1;
      minAnchor = maxAnchor;
      minOffset = maxOffset;
    } else {
      minAnchor = 0.5f;
      minOffset = offset.units;
    }
    maxAnchor = minAnchor;
    maxOffset = minOffset;
  }
  anchorMin.*axis = minAnchor;
  anchorMax.*axis = maxAnchor;
  pivot.*axis = axisPivot;
  ownSize.*axis = maxOffset - minOffset;
  anchoredPosition_.*axis = minOffset + (maxOffset - minOffset) * axisPivot;
  // Giving an edge on one axis takes the element out of its parent's flow, and the other axis
  // can't undo that.
  outsideFlow = outsideFlow || near.given || far.given;
}

void Element::Loaded() {
  // The combined size is split up first because the merges below read width_ and height_.
  if (size_.width.given) width_ = std::exchange(size_.width, {});
  if (size_.height.given) height_ = std::exchange(size_.height, {});
  if (horizontal_.Merge(left_, right_, width_, x_)) Apply(horizontal_, &Vec2::x, fitWidth);
  // Bottom is the near edge because y points up.
  if (vertical_.Merge(bottom_, top_, height_, y_)) Apply(vertical_, &Vec2::y, fitHeight);
  if (row_.given) {
    flow = Flow::Row;
    gap.x = std::exchange(row_, {}).units;
  }
  // Comes after the row, so a column wins if both are given.
  if (column_.given) {
    flow = Flow::Column;
    gap.y = std::exchange(column_, {}).units;
  }
}

}  // namespace engine
