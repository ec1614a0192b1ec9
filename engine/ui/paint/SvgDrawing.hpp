#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Value.hpp"
#include "engine/math/Color.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// A vector image in a subset of SVG, rasterized with FreeType at the exact size at which it is shown. Supports path,
/// rect, circle, ellipse, line, polyline, polygon and g, with solid fills and strokes. Other elements, transforms,
/// styles and opacity are reported as errors.
class SvgDrawing {
 public:
  /// Errors go to the report.
  static SvgDrawing Read(const std::string& text, Report& report);

  /// Rasterizes it top row first: 8-bit coverage if monochrome, otherwise premultiplied RGBA. `lineWidth` overrides the
  /// stroke width of a monochrome drawing, in its own units; 0 keeps it.
  std::vector<uint8_t> Render(int width, int height, float lineWidth) const;
  bool IsColored() const { return colored_; }  ///< if not, it is a mask that the user tints
  Vec2 Size() const { return nominalSize_; }   ///< the width and height attributes, or the view box

 private:
  struct Segment {
    char kind;  ///< M, L, C or Z
    std::array<Vec2, 3> points;
  };
  struct Shape {
    std::vector<Segment> path;
    bool hasFill = false;
    bool hasStroke = false;
    Color fill;
    Color stroke;
    float width = 2;
    bool round = false;
  };
  class PathReader;
  class Rasterizer;
  Shape ReadStyle(const std::string& tag, Shape inherited);

  std::vector<Shape> shapes_;
  Vec2 viewBox_{24, 24};
  Vec2 nominalSize_{24, 24};
  bool colored_ = false;
};

}  // namespace engine
