#pragma once
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Value.hpp"
#include "engine/math/Color.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// A small drawing, as icons are, that is rendered at exactly the size in which it is shown. Reads the path, circle,
/// ellipse and rect of SVG files with fill and stroke; no groups, gradients or text.
class SvgDrawing {
 public:
  /// Faults go to the report.
  static SvgDrawing Read(const std::string& text, Report& report);

  /// Fits it into `width` x `height` pixels, rows running down. One byte of coverage a pixel when it has one colour,
  /// else four of colour multiplied by alpha. `lineWidth` in its own units; 0: as drawn.
  std::vector<uint8_t> Render(int width, int height, float lineWidth) const;
  bool IsColored() const { return colored_; }  ///< else it takes the colour of its place
  Vec2 Size() const { return shown_; }         ///< its width and height, else its own units

 private:
  struct Segment {
    char kind;  ///< M, L, C or Z
    std::array<Vec2, 3> points;
  };
  struct Shape {
    std::vector<Segment> path;
    bool hasFill = false, hasStroke = false;
    Color fill, stroke;
    float width = 2;
    bool round = true;
  };
  class PathReader;

  std::vector<Shape> shapes_;
  Vec2 size_{24, 24}, shown_{24, 24};
  bool colored_ = false;
};

}  // namespace engine
