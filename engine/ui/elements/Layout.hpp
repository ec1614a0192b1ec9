#pragma once
#include "engine/ui/elements/Element.hpp"

namespace engine {

class Graphic;

/// One layout pass over a canvas: resolves anchors, rows, columns and grids, measuring content where sizes depend on
/// it.
class Layout {
 public:
  /// `scale` is pixels per unit, which text measurement needs. `safeInset` is the safe area's inset per side in units.
  /// With `only`, the pass skips everything that this element doesn't depend on, and includes it even if it is
  /// inactive.
  Layout(float scale, Vec2 safeInset, const Element* only) : scale_(scale), safeInset_(safeInset), only_(only) {}

  void LayOutRoot(Element& root, Vec2 size) const;

 private:
  void SetRect(Element& element, Vec2 position, Vec2 size) const;
  void PlaceChildren(Element& element) const;
  void PlaceByAnchors(Element& child, const Element& parent) const;
  void PlaceRowOrColumn(Element& element) const;
  void PlaceGrid(Element& element) const;
  /// `corner` is the child's upper left corner relative to the parent's, y down.
  void PlaceInFlow(Element& child, const Element& parent, Vec2 corner, Vec2 size) const;
  Vec2 SizeInFlow(Element& child, const Element& parent, Vec2 available) const;
  Vec2 Measure(Element& element, float width) const;
  Vec2 MeasureChildren(Element& element, float width) const;
  Vec2 MeasureRowOrColumn(Element& element, float width) const;
  Vec2 MeasureAround(Element& child, float width) const;

  const float scale_;
  const Vec2 safeInset_;
  const Element* const only_;
};

}  // namespace engine
