#pragma once
#include "engine/ui/elements/Graphic.hpp"

namespace engine {

/// An anti-aliased line strip with corners rounded by quadratic Bézier curves, such as a track outline.
class Polyline : public Graphic {
 public:
  FIELDS_FROM(Polyline, Graphic)
  FIELD(std::vector<Vec2>, points);  ///< fractions of the element's width from its upper left corner, y down
  FIELD(float, lineWidth, 4);        ///< units, like the other lengths
  FIELD(bool, closed);
  FIELD(float, cornerLength);  ///< distance from a point at which rounding starts
  FIELD(Color, lineColor, Element::kNoColor);
  FIELD(float, casingWidth);  ///< width of an outline behind the line
  FIELD(Color, casingColor);

  Polyline() { hitTest = false; }
  void Draw(const PaintContext& context) override;

 private:
  std::vector<Vec2> Tessellate(const PaintContext& context) const;
};

}  // namespace engine
