#pragma once
#include "engine/ui/Element.hpp"

namespace engine {

class Graphic;

/// One pass over the elements of a canvas that gives each its size and place.
class Layout {
 public:
  /// `scale`: pixels a unit, for texts, whose letters have whole sizes. `notch`: units that are lost on each side.
  Layout(float scale, Vec2 notch) : scale_(scale), notch_(notch) {}

  void PlaceTop(Element& top, Vec2 size) const;

 private:
  void PlaceChildren(Element& element) const;
  void PlaceByAnchors(Element& child, const Element& parent) const;
  void PlaceLine(Element& element) const;
  void PlaceGrid(Element& element) const;
  /// In the flow: `corner` is the child's upper left one, from that of its parent, y down.
  void PlaceInFlow(Element& child, const Element& parent, Vec2 corner, Vec2 size) const;
  Vec2 SizeInFlow(Element& child, const Element& parent, Vec2 room) const;
  Vec2 Preferred(Element& element, float width) const;

  const float scale_;
  const Vec2 notch_;
};

}  // namespace engine
