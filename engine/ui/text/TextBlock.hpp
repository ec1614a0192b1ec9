#pragma once
#include <string>

#include "engine/ui/text/TextStyle.hpp"

namespace engine {

/// Shaped and line-broken text. Coordinates are pixels from its upper left corner, y down.
struct TextBlock {
  struct Glyph {
    const Font* font;
    uint32_t index;
    float size;
    Vec2 pen;     ///< on the baseline
    float right;  ///< edge of its room in the line
    Color color;  ///< alpha below 0: the text's colour
    bool isSpace;
    bool isRightToLeft;
    uint32_t byteOffset;  ///< in the text without tags; approximate after upper-casing
  };
  struct Line {
    size_t begin;  ///< range of glyphs
    size_t end;
    float width;  ///< without trailing spaces
  };
  std::vector<Glyph> glyphs;  ///< from left to right in each line
  std::vector<Line> lines;
  Vec2 size;
  float lineHeight = 0;
  bool breaksWord = false;  ///< a word was wider than a line

  /// `richText` enables the tags <size=34>...</size> and <color=#RRGGBB>...</color>. `scale` is pixels per unit. Lines
  /// wrap at `width` pixels; 0 turns wrapping off.
  static TextBlock LayOut(const std::string& text, const TextStyle& style, float scale, float width,
                          bool richText = true);
};

}  // namespace engine
