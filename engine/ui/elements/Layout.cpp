/*
 * Computes the size and position of elements in two interleaved directions. Measuring goes up:
 * Measure asks graphics and children for their preferred sizes and stores nothing. Placing goes
 * down: PlaceChildren picks anchors, a row or column, or a grid, and each of these ends in
 * SetRect, which stores the result and continues with the children of that element. A parent's
 * `layoutSize_` must therefore be set before its children are placed. If `only_` is set, the
 * descent follows just the path to that element.
 */
#include "engine/ui/elements/Layout.hpp"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory_resource>
#include <span>
#include <utility>

#include "engine/ui/elements/Graphic.hpp"
#include "engine/ui/elements/LayoutElement.hpp"

namespace engine {

namespace {

// Pointers to members let the same code handle either axis, as in `size.*axis`.
constexpr float Vec2::*kAxes[] = {&Vec2::x, &Vec2::y};

// If they coincide, `ownSize` is the whole length on this axis; otherwise the element stretches
// with its parent.
bool AnchorsCoincide(const Element& element, float Vec2::*axis) {
  return element.anchorMin.*axis == element.anchorMax.*axis;
}

Fit FitOf(const Element& element, float Vec2::*axis) {
  return axis == &Vec2::x ? element.fitWidth : element.fitHeight;
}

// Null for an inactive child as well as for one without an element, so callers need a single
// check.
Element* ActiveElement(const std::unique_ptr<Object>& child) {
  return child->IsActiveSelf() ? child->Get<Element>() : nullptr;
}

// The first enabled one counts. The cast relies on the role being used only by LayoutElement and
// its subclasses.
const LayoutElement* LayoutElementOf(const Element& element) {
  for (const auto& component : element.GetObject().Components())
    if (component->GetType().role == Role::kLayoutElement && component->IsOn())
      return static_cast<const LayoutElement*>(component.get());
  return nullptr;
}

}  // namespace

// Sets no position: where the root object sits is left to the caller.
void Layout::LayOutRoot(Element& root, Vec2 size) const {
  root.layoutSize_ = size;
  PlaceChildren(root);
}

void Layout::SetRect(Element& element, Vec2 position, Vec2 size) const {
  element.layoutSize_ = size;
  // Write the position only when it changes, so that tweens can move the object in between.
  if (position.x != element.layoutPosition_.x || position.y != element.layoutPosition_.y) {
    element.layoutPosition_ = position;
    Object& object = element.GetObject();
    object.SetLocalPosition({position.x, position.y, object.LocalPosition().z});
  }
  // Runs even if the position is unchanged, because the size or something below may have changed.
  PlaceChildren(element);
}

void Layout::PlaceChildren(Element& element) const {
  // Climbs from the target to the direct child of this element that leads to it. Null means that
  // this element isn't above the target, so the descent ends here; that also holds for the target
  // itself.
  const Object* ancestor = only_ ? &only_->GetObject() : nullptr;
  while (ancestor && ancestor->Parent() != &element.GetObject()) ancestor = ancestor->Parent();
  if (only_ && !ancestor) return;
  // A flow places all its children even for a single target, since their positions depend on each
  // other.
  if (element.flow == Flow::Row || element.flow == Flow::Column) PlaceRowOrColumn(element);
  if (element.flow == Flow::Grid) PlaceGrid(element);
  const auto isAnchored = [&](const Element& child) { return element.flow == Flow::None || child.outsideFlow; };
  if (!only_) {
    for (const auto& object : element.GetObject().Children())
      if (Element* child = ActiveElement(object); child && isAnchored(*child)) PlaceByAnchors(*child, element);
    return;
  }
  Element& child = *ancestor->Get<Element>();
  if (isAnchored(child)) return PlaceByAnchors(child, element);
  if (ancestor->IsActiveSelf()) return;  // already placed by the flow
  // The flow skips inactive children. One on the path still gets a size, at its last position, so
  // that its size can be queried while it is hidden.
  const Vec2 available = element.layoutSize_ - element.pad.Sum();
  SetRect(child, child.layoutPosition_,
          element.flow == Flow::Grid ? element.cellSize : SizeInFlow(child, element, available));
}

void Layout::PlaceByAnchors(Element& child, const Element& parent) const {
  const Vec2 available = parent.layoutSize_;
  const Vec2 anchorPoint = child.AnchorPoint(available, parent.pivot);
  // Must come before `anchoredPosition_` is read, or a move made by code would be overwritten.
  child.SyncFromTransform(anchorPoint);
  // Anchors 0 to 1 in a parent 1000 wide, with an own size of -72, give 928.
  Vec2 size = available * (child.anchorMax - child.anchorMin) + child.ownSize;
  Vec2 position = anchorPoint + child.anchoredPosition_;
  if (child.safe) {
    size -= safeInset_ * 2;
    // Keeps the inset symmetrical for any pivot: an inset of 30 moves a pivot of 0 by 30, a pivot
    // of 0.5 not at all and a pivot of 1 by -30.
    position += safeInset_ - safeInset_ * 2 * child.pivot;
  }
  if (child.fitWidth == Fit::Content || child.fitHeight == Fit::Content) {
    // A width that is already settled limits the content, so that the height accounts for wrapped
    // text.
    const Vec2 preferred = Measure(child, child.fitWidth == Fit::Content ? available.x : size.x);
    if (child.fitWidth == Fit::Content) size.x = preferred.x;
    if (child.fitHeight == Fit::Content) size.y = preferred.y;
  }
  SetRect(child, position, size);
}

// `corner` is the child's top left corner, measured right and down from that of the parent. The
// result is relative to the parent's pivot, with y up. With centred pivots, a child of 40 by 20 at
// corner (10, 5) in a parent of 200 by 100 lands at (-70, 35).
void Layout::PlaceInFlow(Element& child, const Element& parent, Vec2 corner, Vec2 size) const {
  const Vec2 pivot = parent.pivot;
  const Vec2 available = parent.layoutSize_;
  const Vec2 position{corner.x + child.pivot.x * size.x - pivot.x * available.x,
                      (1 - pivot.y) * available.y - corner.y - (1 - child.pivot.y) * size.y};
  SetRect(child, position, size);
}

Vec2 Layout::SizeInFlow(Element& child, const Element& parent, Vec2 available) const {
  Vec2 size = Measure(child, available.x);
  for (float Vec2::*axis : kAxes) {
    // An explicit size stays as measured, even with Across::Stretch.
    if (AnchorsCoincide(child, axis)) continue;
    if (FitOf(child, axis) == Fit::Anchors)
      size.*axis = available.*axis * (child.anchorMax.*axis - child.anchorMin.*axis) + child.ownSize.*axis;
    else if ((axis == &Vec2::x) == (parent.flow == Flow::Column))
      size.*axis = parent.across == Across::Stretch ? available.*axis : std::min(size.*axis, available.*axis);
  }
  return size;
}

namespace {

/// A child of a row or column that is being laid out.
struct FlowItem {
  Element* child;
  Vec2 size;
  float grow;
};

struct Spacing {
  float start = 0;  ///< before the first child
  float gap = 0;    ///< between two
};

// A negative flexible value counts as not given and falls back to the element's own weight.
float GrowthOf(const Element& child, bool isRow) {
  const LayoutElement* preferred = LayoutElementOf(child);
  if (!preferred) return child.grow;
  const float flexible = isRow ? preferred->flexibleWidth : preferred->flexibleHeight;
  return flexible >= 0 ? flexible : child.grow;
}

/// In a row that overflows, the widest child gives way, as text can. Returns the width gained.
float ShrinkWidest(std::span<FlowItem> items, float excess) {
  // Needs at least one item. If the widest has an explicit width, nothing shrinks, and no other
  // child is tried. Widths of 120 and 80 in a space of 150 without a gap become 70 and 80.
  FlowItem& widest = *std::ranges::max_element(items, {}, [](const FlowItem& item) { return item.size.x; });
  if (AnchorsCoincide(*widest.child, &Vec2::x) && FitOf(*widest.child, &Vec2::x) != Fit::Content) return 0;
  const float before = std::exchange(widest.size.x, std::max(widest.size.x - excess, 0.0f));
  return before - widest.size.x;
}

/// Gives the free space to the children that grow; without any, to the gaps or the ends.
Spacing UseFreeSpace(const Element& element, float Vec2::*along, std::span<FlowItem> items, float freeSpace) {
  Spacing spacing{.gap = element.gap.*along};
  float grow = 0;
  for (const FlowItem& item : items) grow += item.grow;
  if (grow > 0) {
    // Weights of 1 and 2 share 90 units as 30 and 60. A shortage isn't passed on to them.
    for (FlowItem& item : items) item.size.*along += std::max(freeSpace, 0.0f) * item.grow / grow;
  } else if (element.along == Along::Spread && items.size() > 1) {
    spacing.gap += freeSpace / static_cast<float>(items.size() - 1);
  } else if (element.along != Along::Start) {
    // A lone child with Along::Spread also ends up here and is centred. With a shortage, the start
    // turns negative, so centred children overflow equally at both ends.
    spacing.start = element.along == Along::End ? freeSpace : freeSpace / 2;
  }
  return spacing;
}

}  // namespace

void Layout::PlaceRowOrColumn(Element& element) const {
  const bool isRow = element.flow == Flow::Row;
  float Vec2::*along = isRow ? &Vec2::x : &Vec2::y;
  float Vec2::*across = isRow ? &Vec2::y : &Vec2::x;
  const Vec2 available = element.layoutSize_ - element.pad.Sum();

  std::array<std::byte, 512> buffer;  // enough for most rows, which are laid out in every frame
  std::pmr::monotonic_buffer_resource arena(buffer.data(), buffer.size());
  std::pmr::vector<FlowItem> items(&arena);
  // Reserving avoids regrowth, which would waste the arena because it doesn't reuse freed memory.
  // Larger lists continue on the heap.
  items.reserve(element.GetObject().Children().size());
  float used = 0;
  for (const auto& object : element.GetObject().Children()) {
    Element* child = ActiveElement(object);
    if (!child || child->outsideFlow) continue;
    items.push_back({child, SizeInFlow(*child, element, available), GrowthOf(*child, isRow)});
    used += items.back().size.*along;
  }
  // The code below needs an item: `items.size() - 1` would wrap around, and ShrinkWidest needs a
  // maximum.
  if (items.empty()) return;

  float freeSpace = available.*along - used - element.gap.*along * static_cast<float>(items.size() - 1);
  // Only rows shrink a child; a column that is too long overflows.
  if (isRow && freeSpace < 0) freeSpace += ShrinkWidest(items, -freeSpace);
  const Spacing spacing = UseFreeSpace(element, along, items, freeSpace);
  const Vec2 start{element.pad.left, element.pad.top};
  Vec2 cursor = start;
  cursor.*along += spacing.start;
  for (const FlowItem& item : items) {
    // Negative for a child larger than the space, which then overflows equally on both sides if
    // centred.
    const float crossSpace = available.*across - item.size.*across;
    cursor.*across = start.*across;
    if (element.across == Across::Center) cursor.*across += crossSpace / 2;
    if (element.across == Across::End) cursor.*across += crossSpace;
    PlaceInFlow(*item.child, element, cursor, item.size);
    cursor.*along += item.size.*along + spacing.gap;
  }
}

namespace {

int ColumnsOf(const Element& grid, float available, int count) {
  if (grid.columns > 0) return grid.columns;
  // Rounds up: 7 children in 3 rows need 3 columns. At least 1, as callers divide by the result.
  if (grid.rows > 0) return std::max(1, (count + grid.rows - 1) / grid.rows);
  // The last column needs no gap, so one gap is added to the space: 320 units with cells of 100
  // and a gap of 10 give 330 / 110 = 3. The small addend keeps rounding errors from losing a
  // column that fits exactly.
  return std::max(1, static_cast<int>(std::floor((available + grid.gap.x + 0.001f) / (grid.cellSize.x + grid.gap.x))));
}

// Has to skip the same children as PlaceGrid, or the number of columns wouldn't match the cells
// used.
int CountFlowChildren(const Element& element) {
  int count = 0;
  for (const auto& object : element.GetObject().Children())
    if (const Element* child = ActiveElement(object); child && !child->outsideFlow) ++count;
  return count;
}

}  // namespace

void Layout::PlaceGrid(Element& element) const {
  const int columns = ColumnsOf(element, element.layoutSize_.x - element.pad.Horizontal(), CountFlowChildren(element));
  int index = 0;
  for (const auto& object : element.GetObject().Children()) {
    Element* child = ActiveElement(object);
    if (!child || child->outsideFlow) continue;
    const int row = index / columns;
    const Vec2 cell{static_cast<float>(index % columns), static_cast<float>(row)};
    // Counts only placed children, so hidden ones leave no hole. With 3 columns, index 4 goes to
    // row 1, column 1.
    ++index;
    const Vec2 corner = Vec2{element.pad.left, element.pad.top} + cell * (element.cellSize + element.gap);
    PlaceInFlow(*child, element, corner, element.cellSize);
  }
}

static Vec2 Larger(Vec2 a, Vec2 b) {
  return {std::max(a.x, b.x), std::max(a.y, b.y)};
}

static Vec2 MeasureGrid(const Element& element, float width) {
  const int count = CountFlowChildren(element);
  if (count == 0) return {};
  // Columns that stay empty take no space. 5 children in 3 columns need (5 + 2) / 3 = 2 rows.
  const int columns = std::min(ColumnsOf(element, width, count), count);
  const int rows = (count + columns - 1) / columns;
  const Vec2 cells{static_cast<float>(columns), static_cast<float>(rows)};
  return cells * (element.cellSize + element.gap) - element.gap;
}

Vec2 Layout::MeasureRowOrColumn(Element& element, float width) const {
  float Vec2::*along = element.flow == Flow::Row ? &Vec2::x : &Vec2::y;
  float Vec2::*across = element.flow == Flow::Row ? &Vec2::y : &Vec2::x;
  Vec2 line;
  int count = 0;
  for (const auto& object : element.GetObject().Children()) {
    Element* child = ActiveElement(object);
    if (!child || child->outsideFlow) continue;
    // Each child is offered the full width, not what its siblings leave over.
    const Vec2 size = Measure(*child, width);
    // The gap counts from the second child on: three of 50 with a gap of 10 make 170.
    line.*along += size.*along + (count++ ? element.gap.*along : 0);
    line.*across = std::max(line.*across, size.*across);
  }
  return line;
}

/// The size that a parent needs to hold a child which is placed by its anchors.
Vec2 Layout::MeasureAround(Element& child, float width) const {
  // A stretched child gets the width that its anchors would leave it, so that text wraps as it
  // will when placed.
  const Vec2 size = Measure(child, AnchorsCoincide(child, &Vec2::x) ? width : width + child.ownSize.x);
  Vec2 needed;
  for (float Vec2::*axis : kAxes) {
    const float pivot = child.pivot.*axis;
    const float cursor = child.anchoredPosition_.*axis;
    const float length = size.*axis;
    if (!AnchorsCoincide(child, axis))
      needed.*axis = length - child.ownSize.*axis;
    else if (child.anchorMin.*axis == 0)
      needed.*axis = cursor + (1 - pivot) * length;
    else if (child.anchorMin.*axis == 1)
      needed.*axis = pivot * length - cursor;
    else
      needed.*axis = length;
  }
  return needed;
}

Vec2 Layout::MeasureChildren(Element& element, float width) const {
  if (element.flow == Flow::Grid) return MeasureGrid(element, width);
  if (element.flow != Flow::None) return MeasureRowOrColumn(element, width);
  Vec2 content;
  for (const auto& object : element.GetObject().Children()) {
    Element* child = ActiveElement(object);
    if (!child) continue;
    // A child that just fills its parent doesn't contribute to its size.
    const bool isFilling =
        !AnchorsCoincide(*child, &Vec2::x) && !AnchorsCoincide(*child, &Vec2::y) && child->ownSize == Vec2{};
    if (!isFilling) content = Larger(content, MeasureAround(*child, width));
  }
  return content;
}

Vec2 Layout::Measure(Element& element, float width) const {
  // Below 0 means that the content decides. A LayoutElement's preferred size overrides the
  // element's own.
  Vec2 fixed{-1, -1};
  for (float Vec2::*axis : kAxes)
    if (AnchorsCoincide(element, axis) && FitOf(element, axis) != Fit::Content) fixed.*axis = element.ownSize.*axis;
  const LayoutElement* preferred = LayoutElementOf(element);
  if (preferred) {
    if (preferred->preferredWidth >= 0) fixed.x = preferred->preferredWidth;
    if (preferred->preferredHeight >= 0) fixed.y = preferred->preferredHeight;
  }
  if (fixed.x >= 0 && fixed.y >= 0) return fixed;

  // Padding is taken off before the content is measured and added back once afterwards.
  const float inner = (fixed.x >= 0 ? fixed.x : width) - element.pad.Horizontal();
  Vec2 content;
  for (const auto& component : element.GetObject().Components())
    if (component->GetType().role == Role::kGraphic && component->IsOn())
      content = Larger(content, static_cast<Graphic&>(*component).Measure(inner, scale_));
  // Graphics and children overlap, so the largest counts, not the sum.
  content = Larger(content, MeasureChildren(element, inner)) + element.pad.Sum();
  // The minimum includes the padding and affects only axes sized by content.
  if (preferred) content = Larger(content, {preferred->minWidth, preferred->minHeight});
  return {fixed.x >= 0 ? fixed.x : content.x, fixed.y >= 0 ? fixed.y : content.y};
}

}  // namespace engine
