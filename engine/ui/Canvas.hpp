#pragma once
#include "engine/ui/Element.hpp"

namespace engine {

class Element;

/// How many units a screen has, and how they become pixels.
struct CanvasScale {
  Vec2 referenceSize;  ///< units of a screen of this shape
  float match;         ///< which side keeps its length on other shapes: 0 the width, 1 the height

  static CanvasScale For(Vec2 screen);  ///< wide screens and tablets, upright or lying
};

/// The top of a tree of elements. It fills the screen and gives the length of a unit; canvases of higher order lie in
/// front. One further down, inside another's elements, does nothing.
class Canvas : public Component {
 public:
  FIELDS(Canvas)
  FIELD(Vec2, referenceSize, 1920, 1080);
  FIELD(float, match, 1);
  FIELD(int, order, 0);

  float Scale() const;  ///< pixels a unit
  void Enable() override;
  /// Places all its elements now; else this happens before each drawing. With `only`, just those on the way down to it.
  void LayOut(const Element* only = nullptr);
};

}  // namespace engine
