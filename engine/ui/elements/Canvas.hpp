#pragma once
#include "engine/ui/elements/Element.hpp"

namespace engine {

class Element;

/// The reference resolution that maps canvas units to pixels.
struct CanvasScale {
  Vec2 referenceSize;  ///< in canvas units
  float match;         ///< the side that stays constant at other aspect ratios: 0 width, 1 height
  float minWidth;      ///< canvas units that fit even into a narrow window

  static CanvasScale For(Vec2 screen);  ///< picks phone or tablet, landscape or portrait
};

/// The root of a tree of elements. It fills the screen and sets the UI scale. Canvases with a higher order draw in
/// front; a nested canvas has no effect.
class Canvas : public Component {
 public:
  FIELDS(Canvas)
  FIELD(Vec2, referenceSize, 1920, 1080);
  FIELD(float, match, 1);
  FIELD(float, minWidth, 0);
  FIELD(int, order, 0);

  void Use(const CanvasScale& scale);
  float Scale() const;  ///< pixels per unit
  void Enable() override;
  /// Runs layout now instead of before the next draw. With `only`, just the path down to that element is laid out.
  void LayOut(const Element* only = nullptr);
};

}  // namespace engine
