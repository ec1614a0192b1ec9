#pragma once
#include "engine/ui/Graphic.hpp"

namespace engine {

/// A line through points, such as the outline of a track.
class Polyline : public Graphic {
 public:
  FIELDS_FROM(Polyline, Graphic)
  FIELD(std::vector<Vec2>, points);  ///< shares of the element's width, from its upper left corner, y down
  FIELD(float, lineWidth, 4);        ///< units, as those below
  FIELD(bool, closed);
  FIELD(float, cornerLength);  ///< how far from each point its corner is rounded
  FIELD(Color, lineColor, Element::kNoColor);
  FIELD(float, casingWidth);  ///< of a wider line behind it
  FIELD(Color, casingColor);

  Polyline() { hitTest = false; }
  void Draw(const PaintContext& context) override;

 private:
  std::vector<Vec2> Curve(const PaintContext& context) const;
};

}  // namespace engine
