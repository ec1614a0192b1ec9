#pragma once
#include "engine/ui/elements/Graphic.hpp"

namespace engine {

/// A circular arc for gauges, inscribed in its element.
class Arc : public Graphic {
 public:
  FIELDS_FROM(Arc, Graphic)
  FIELD(float, from, 180);  ///< degrees, counterclockwise from +x
  FIELD(float, to);
  FIELD(float, lineWidth, 10);
  FIELD(Color, arcColor, Element::kNoColor);
  FIELD(float, arcAmount, 1);  ///< visible fraction, starting at `from`

  Arc() { hitTest = false; }
  void Draw(const PaintContext& context) override;
};

}  // namespace engine
