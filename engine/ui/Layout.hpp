#pragma once
#include "engine/ui/Element.hpp"

namespace engine {

class Graphic;

/// One pass over the elements of a canvas that gives each its size and place.
class Layout {
 public:
  /// `scale`: pixels a unit, for texts, whose letters have whole sizes. `notch`: units that are lost on each side.
  /// With `only`, it leaves out all that this element's size and place don't depend on, and takes it even when
  /// inactive.
  Layout(float scale, Vec2 notch, const Element* only) : scale_(scale), notch_(notch), only_(only) {}

  void PlaceTop(Element& top, Vec2 size) const;

 private:
  void Put(Element& element, Vec2 position, Vec2 size) const;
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
  const Element* const only_;
};

}  // namespace engine
