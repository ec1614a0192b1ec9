#pragma once
#include "engine/ui/elements/Graphic.hpp"

namespace engine {

/// The selection and focus indicator, drawn like a slot of a starting grid: a top line with two short legs.
class StartBox : public Graphic {
 public:
  FIELDS_FROM(StartBox, Graphic)
  static constexpr float kDistance = 14;  ///< from the element to the outer edge of the box

  FIELD(Color, boxColor);
  FIELD(float, distance, kDistance);
  FIELD(float, line, 6);
  FIELD(float, leg, 62);

  StartBox() { hitTest = false; }
  void Draw(const PaintContext& context) override { Draw(context, boxColor, distance, line, leg); }
  static void Draw(const PaintContext& context, const Color& color, float distance = kDistance, float line = 6,
                   float leg = 62);
};

}  // namespace engine
