#pragma once
#include "engine/ui/Graphic.hpp"

namespace engine {

/// A part of a ring, as gauges have them. Its middle is that of the element, its outer edge touches the sides.
class Arc : public Graphic {
 public:
  FIELDS_FROM(Arc, Graphic)
  FIELD(float, from, 180);  ///< degrees from the right, anticlockwise
  FIELD(float, to);
  FIELD(float, lineWidth, 10);
  FIELD(Color, arcColor, Element::kNoColor);
  FIELD(float, arcAmount, 1);  ///< the share that shows, beginning at `from`

  Arc() { hitTest = false; }
  void Draw(const PaintContext& context) override;
};

}  // namespace engine
