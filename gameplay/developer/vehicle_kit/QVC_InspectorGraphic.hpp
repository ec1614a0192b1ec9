#pragma once
#include "engine/math/Vec.hpp"
#include "engine/render/Picture.hpp"

namespace gameplay {

/// A small graph, drawn pixel by pixel into a picture. Positions are pixels from the lower left corner.
///
/// The constructor paints the background and the grid. Draw marks and curves afterwards.
class QVC_InspectorGraphic {
 public:
  struct Axis {
    float start = 0;          ///< the value at the plot area's left or bottom edge
    float range = 1;          ///< the span of the plot area
    float linesDistance = 1;  ///< grid spacing
    int decimals = 0;         ///< of the grid labels
  };
  /// The side of its anchor on which a text lies.
  enum class Alignment { Left, Center, Right };
  struct TextStyle {
    float fontSize = 1;  ///< scale of the atlas's glyphs
    float spacing = 0;
    engine::Color color;
    bool isRotated = false;  ///< runs upwards
  };
  static constexpr float kBorder = 30;  ///< px around the plot area

  /// `charTable` is the glyph atlas of tools/content/kit/sprites.py.
  QVC_InspectorGraphic(int size, const Axis& x, const Axis& y, engine::Asset<engine::Picture> charTable);

  const engine::Asset<engine::Picture>& GetPicture() const { return curveBrush_; }
  float Size() const { return size_; }
  float PixelX(float value) const { return (value - x_.start) * PlotSize() / x_.range + kBorder; }
  float PixelY(float value) const { return (value - y_.start) * PlotSize() / y_.range + kBorder; }

  /// Plots a function with one sample per pixel of the picture's width.
  void DrawCurve(const std::function<float(float)>& function, const engine::Color& color);
  void DrawLine(engine::Vec2 from, engine::Vec2 to, const engine::Color& color);  ///< without its end point
  void DrawVertical(float x, const engine::Color& color);
  void DrawHorizontal(float y, const engine::Color& color);
  void DrawString(std::string_view text, Alignment alignment, engine::Vec2 anchor, const TextStyle& style);

 private:
  float PlotSize() const { return size_ - 2 * kBorder; }
  void CreateBackground();
  void DrawGlyph(char32_t character, engine::Vec2 origin, const TextStyle& style);
  /// Writes a pixel that lies strictly inside the picture less a margin.
  void SetPixel(engine::Vec2 position, const engine::Color& color, float margin);

  float size_;
  Axis x_;
  Axis y_;
  engine::Asset<engine::Picture> curveBrush_;
  engine::Asset<engine::Picture> charTable_;
};

}  // namespace gameplay
