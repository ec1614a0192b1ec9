/*
 * Gives elements their sizes and positions, from the top down. PlaceTop sets the size of the root;
 * PlaceChildren then places children by their anchors or in a line or grid, and each of these ends
 * in Put, which stores the size and goes on to the next level. A parent's laidOut_ must be set
 * before its children are placed, as their room is read from it. Preferred runs the other way,
 * measuring content from the bottom up without placing anything. When only_ is set, the walk keeps
 * to the path that leads to that element.
 */
#include "engine/ui/Layout.hpp"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/ui/Graphic.hpp"
#include "engine/ui/LayoutElement.hpp"

namespace engine {

namespace {

constexpr float Vec2::*kAxes[] = {&Vec2::x, &Vec2::y};

// Where the anchors coincide, ownSize is the whole length and the parent's size has no part in it;
// elsewhere it is an addition to a share of the parent.
bool Coincide(const Element& element, float Vec2::*axis) {
  return element.anchorMin.*axis == element.anchorMax.*axis;
}

Fit FitOf(const Element& element, float Vec2::*axis) {
  return axis == &Vec2::x ? element.fitWidth : element.fitHeight;
}

// Null for a child that is switched off or has no Element; such children take no room.
Element* Laid(const std::unique_ptr<Object>& child) {
  return child->IsActiveSelf() ? child->Get<Element>() : nullptr;
}

// The first one that is switched on counts. The cast relies on the role standing for this type
// alone.
const LayoutElement* WishOf(const Element& element) {
  for (const auto& component : element.GetObject().Components())
    if (component->GetType().role == Role::kLayoutElement && component->IsOn())
      return static_cast<const LayoutElement*>(component.get());
  return nullptr;
}

}  // namespace

void Layout::PlaceTop(Element& top, Vec2 size) const {
  top.laidOut_ = size;
  PlaceChildren(top);
}

// The position is compared with the last one layout set, not with where the object is now.
// Children are placed even if the position is the same, since the size may have changed.
void Layout::Put(Element& element, Vec2 position, Vec2 size) const {
  element.laidOut_ = size;
  // While its place stays the same, the object may be moved away from it and back: cells glide in.
  if (position.x != element.placed_.x || position.y != element.placed_.y) {
    element.placed_ = position;
    Object& object = element.GetObject();
    object.SetLocalPosition({position.x, position.y, object.LocalPosition().z});
  }
  PlaceChildren(element);
}

void Layout::PlaceChildren(Element& element) const {
  // Climbs from only_ to the child of this element that leads to it. If there is none, only_ isn't
  // below this element and nothing is done; that also holds for only_ itself, whose children stay
  // as they are.
  const Object* onTheWay = only_ ? &only_->GetObject() : nullptr;
  while (onTheWay && onTheWay->Parent() != &element.GetObject()) onTheWay = onTheWay->Parent();
  if (only_ && !onTheWay) return;
  // A flow is worked out in full even for a single element, because the place of each child
  // depends on its siblings.
  if (element.flow == Flow::Row || element.flow == Flow::Column) PlaceLine(element);
  if (element.flow == Flow::Grid) PlaceGrid(element);
  const auto isAnchored = [&](const Element& child) { return element.flow == Flow::None || child.outsideFlow; };
  if (!only_) {
    for (const auto& object : element.GetObject().Children())
      if (Element* child = Laid(object); child && isAnchored(*child)) PlaceByAnchors(*child, element);
    return;
  }
  Element& child = *onTheWay->Get<Element>();
  if (isAnchored(child)) return PlaceByAnchors(child, element);
  if (onTheWay->IsActiveSelf()) return;  // the flow has placed it
  // What gets here is switched off, so the flow has left it out. It keeps the place it last had
  // and is measured by itself.
  const Vec2 room = element.laidOut_ - element.pad.Sum();
  Put(child, child.placed_, element.flow == Flow::Grid ? element.cellSize : SizeInFlow(child, element, room));
}

void Layout::PlaceByAnchors(Element& child, const Element& parent) const {
  const Vec2 room = parent.laidOut_;
  const Vec2 reference = child.Reference(room, parent.pivot);
  // Has to come before anchoredPosition_ is read, or a position that was given to the object would
  // be lost.
  child.FollowObject(reference);
  Vec2 size = room * (child.anchorMax - child.anchorMin) + child.ownSize;
  Vec2 position = reference + child.anchoredPosition_;
  if (child.safe) {
    // Takes the notch off both ends whatever the pivot: the position moves by a whole notch
    // inwards at pivot 0, not at all at 0.5, and by a notch the other way at 1.
    size -= notch_ * 2;
    position += notch_ - notch_ * 2 * child.pivot;
  }
  // The position is settled by now, so an element that follows its content grows about its pivot.
  if (child.fitWidth == Fit::Content || child.fitHeight == Fit::Content) {
    const Vec2 wish = Preferred(child, child.fitWidth == Fit::Content ? room.x : size.x);
    if (child.fitWidth == Fit::Content) size.x = wish.x;
    if (child.fitHeight == Fit::Content) size.y = wish.y;
  }
  Put(child, position, size);
}

// `corner` is counted from the parent's upper left, downwards; the result is seen from its pivot,
// upwards. In a parent of 400 by 200, a child of 100 by 40 at corner (10, 20), both with pivots in
// the middle, gets x = 10 + 50 - 200 = -140 and y = 100 - 20 - 20 = 60.
void Layout::PlaceInFlow(Element& child, const Element& parent, Vec2 corner, Vec2 size) const {
  const Vec2 pivot = parent.pivot, room = parent.laidOut_;
  const Vec2 position{corner.x + child.pivot.x * size.x - pivot.x * room.x,
                      (1 - pivot.y) * room.y - corner.y - (1 - child.pivot.y) * size.y};
  Put(child, position, size);
}

// Starts from the preferred size. A direction with coinciding anchors keeps it, even under
// Stretch. Fit::Anchors takes a share of the room instead. Otherwise the direction across the flow
// is stretched or limited to the room, and the one along it stays as preferred.
Vec2 Layout::SizeInFlow(Element& child, const Element& parent, Vec2 room) const {
  Vec2 size = Preferred(child, room.x);
  for (float Vec2::*axis : kAxes) {
    if (Coincide(child, axis)) continue;
    if (FitOf(child, axis) == Fit::Anchors)
      size.*axis = room.*axis * (child.anchorMax.*axis - child.anchorMin.*axis) + child.ownSize.*axis;
    else if ((axis == &Vec2::x) == (parent.flow == Flow::Column))
      size.*axis = parent.across == Across::Stretch ? room.*axis : std::min(size.*axis, room.*axis);
  }
  return size;
}

void Layout::PlaceLine(Element& element) const {
  const bool isRow = element.flow == Flow::Row;
  float Vec2::*along = isRow ? &Vec2::x : &Vec2::y;
  float Vec2::*across = isRow ? &Vec2::y : &Vec2::x;
  const Vec2 room = element.laidOut_ - element.pad.Sum();

  struct Part {
    Element* child;
    Vec2 size;
    float grow;
  };
  std::vector<Part> parts;
  float used = 0, grow = 0;
  for (const auto& object : element.GetObject().Children()) {
    Element* child = Laid(object);
    if (!child || child->outsideFlow) continue;
    const LayoutElement* wish = WishOf(*child);
    // A negative value means that the LayoutElement leaves the matter to the child's own `grow`.
    const float flexible = !wish ? -1 : isRow ? wish->flexibleWidth : wish->flexibleHeight;
    parts.push_back({child, SizeInFlow(*child, element, room), flexible >= 0 ? flexible : child->grow});
    used += parts.back().size.*along;
    grow += parts.back().grow;
  }
  if (parts.empty()) return;

  const float gaps = static_cast<float>(parts.size() - 1);
  float gap = element.gap.*along;
  // With a room of 500, three children of 100 and a gap of 10, the rest is 180. Spread makes the
  // gap 10 + 90, End starts 180 further on, Center 90.
  float rest = room.*along - used - gap * gaps;
  Vec2 at{element.pad.left, element.pad.top};
  const Vec2 start = at;
  if (isRow && rest < 0) {  // the longest gives way: texts can get smaller
    Part& longest =
        *std::max_element(parts.begin(), parts.end(), [](const Part& a, const Part& b) { return a.size.x < b.size.x; });
    // A width of its own is not touched; the row then sticks out. Otherwise children of 200 and
    // 150 in a room of 300 leave -50, the first shrinks to 150 and the rest becomes 0.
    if (!Coincide(*longest.child, along) || FitOf(*longest.child, along) == Fit::Content) {
      const float before = std::exchange(longest.size.x, std::max(longest.size.x + rest, 0.0f));
      rest += before - longest.size.x;
    }
  }
  // Growing children use up the whole rest in proportion, so `along` has no say then. A negative
  // rest counts as 0, so growing never makes a child shorter.
  if (grow > 0)
    for (Part& part : parts) part.size.*along += std::max(rest, 0.0f) * part.grow / grow;
  else if (element.along == Along::Spread && gaps > 0)
    gap += rest / gaps;
  else if (element.along != Along::Start)
    at.*along += element.along == Along::End ? rest : rest / 2;
  for (const Part& part : parts) {
    const float aside = room.*across - part.size.*across;
    at.*across = start.*across + (element.across == Across::Center ? aside / 2
                                  : element.across == Across::End  ? aside
                                                                   : 0);
    PlaceInFlow(*part.child, element, at, part.size);
    at.*along += part.size.*along + gap;
  }
}

namespace {

// Given columns win over given rows, which divide the count rounding up: 7 children in 3 rows need
// 3 columns. Otherwise one gap is added to the room, as the last cell needs none: (320 + 10) /
// (100 + 10) = 3. The small addition keeps rounding errors from costing a column, and at least 1
// keeps the divisions by the result valid.
int ColumnsOf(const Element& grid, float room, int count) {
  if (grid.columns > 0) return grid.columns;
  if (grid.rows > 0) return std::max(1, (count + grid.rows - 1) / grid.rows);
  return std::max(1, static_cast<int>(std::floor((room + grid.gap.x + 0.001f) / (grid.cellSize.x + grid.gap.x))));
}

int CountFlow(const Element& element) {
  int count = 0;
  for (const auto& object : element.GetObject().Children())
    if (const Element* child = Laid(object); child && !child->outsideFlow) ++count;
  return count;
}

}  // namespace

void Layout::PlaceGrid(Element& element) const {
  const int columns = ColumnsOf(element, element.laidOut_.x - element.pad.Across(), CountFlow(element));
  // Counts just the children in the flow, so hidden ones leave no hole.
  int index = 0;
  for (const auto& object : element.GetObject().Children()) {
    Element* child = Laid(object);
    if (!child || child->outsideFlow) continue;
    const int row = index / columns;
    const Vec2 cell{static_cast<float>(index % columns), static_cast<float>(row)};
    ++index;
    const Vec2 corner = Vec2{element.pad.left, element.pad.top} + cell * (element.cellSize + element.gap);
    PlaceInFlow(*child, element, corner, element.cellSize);
  }
}

// -1 marks a length that is still open. The element's own size comes first and a LayoutElement's
// wish replaces it; if both lengths are then known, the children aren't measured at all.
Vec2 Layout::Preferred(Element& element, float width) const {
  Vec2 fixed{-1, -1};
  for (float Vec2::*axis : kAxes)
    if (Coincide(element, axis) && FitOf(element, axis) != Fit::Content) fixed.*axis = element.ownSize.*axis;
  const LayoutElement* wish = WishOf(element);
  if (wish) {
    if (wish->preferredWidth >= 0) fixed.x = wish->preferredWidth;
    if (wish->preferredHeight >= 0) fixed.y = wish->preferredHeight;
  }
  if (fixed.x >= 0 && fixed.y >= 0) return fixed;

  const float inner = (fixed.x >= 0 ? fixed.x : width) - element.pad.Across();
  Vec2 content;
  const auto include = [&](Vec2 size) { content = {std::max(content.x, size.x), std::max(content.y, size.y)}; };
  for (const auto& component : element.GetObject().Components())
    if (component->GetType().role == Role::kGraphic && component->IsOn())
      include(static_cast<Graphic&>(*component).Preferred(inner, scale_));

  if (element.flow == Flow::Grid) {
    const int count = CountFlow(element);
    // No wider than there are children, so two of them in room for five ask for two columns. The
    // lower bound of 1 avoids dividing by 0 in an empty grid.
    const int columns = std::min(ColumnsOf(element, inner, count), std::max(count, 1));
    const int rows = (count + columns - 1) / columns;
    const Vec2 cells{static_cast<float>(columns), static_cast<float>(rows)};
    if (count) include(cells * (element.cellSize + element.gap) - element.gap);
  } else if (element.flow != Flow::None) {
    float Vec2::*along = element.flow == Flow::Row ? &Vec2::x : &Vec2::y;
    float Vec2::*across = element.flow == Flow::Row ? &Vec2::y : &Vec2::x;
    Vec2 line;
    int count = 0;
    for (const auto& object : element.GetObject().Children()) {
      Element* child = Laid(object);
      if (!child || child->outsideFlow) continue;
      const Vec2 size = Preferred(*child, inner);
      line.*along += size.*along + (count++ ? element.gap.*along : 0);
      line.*across = std::max(line.*across, size.*across);
    }
    include(line);
  } else {
    for (const auto& object : element.GetObject().Children()) {
      Element* child = Laid(object);
      if (!child) continue;
      // What only fills its parent doesn't stretch it.
      if (!Coincide(*child, &Vec2::x) && !Coincide(*child, &Vec2::y) && child->ownSize == Vec2{}) continue;
      const Vec2 size = Preferred(*child, Coincide(*child, &Vec2::x) ? inner : inner + child->ownSize.x);
      Vec2 needed;
      // Finds how long the parent must be for the child to fit. With an ownSize of -72, a
      // stretched child of 200 needs 272. One of 100 whose middle is 60 from the edge it is
      // anchored to needs 60 + 50 = 110. With anchors elsewhere its shift is ignored.
      for (float Vec2::*axis : kAxes) {
        const float pivot = child->pivot.*axis, at = child->anchoredPosition_.*axis, length = size.*axis;
        if (!Coincide(*child, axis))
          needed.*axis = length - child->ownSize.*axis;
        else if (child->anchorMin.*axis == 0)
          needed.*axis = at + (1 - pivot) * length;
        else if (child->anchorMin.*axis == 1)
          needed.*axis = pivot * length - at;
        else
          needed.*axis = length;
      }
      include(needed);
    }
  }
  content += element.pad.Sum();
  // Comes after the padding, so the minimum is for the whole element. It raises measured lengths;
  // a fixed one is returned unchanged.
  if (wish) include({wish->minWidth, wish->minHeight});
  return {fixed.x >= 0 ? fixed.x : content.x, fixed.y >= 0 ? fixed.y : content.y};
}

}  // namespace engine
