#pragma once
#include <string>

#include "engine/ui/text/TextStyle.hpp"

namespace engine {

/// A text laid out in lines of letters. Pixels, y down, from its upper left corner.
struct TextBlock {
  struct Glyph {
    const Font* font;
    uint32_t index;
    float size;
    Vec2 pen;     ///< y is that of the baseline
    Color color;  ///< alpha below 0: that of the whole text
    bool isSpace;
    uint32_t at;  ///< the byte of the text that it stands for, without marks; in capitals roughly
  };
  struct Line {
    size_t begin, end;  ///< letters
    float width;        ///< without blanks at its end
  };
  std::vector<Glyph> glyphs;
  std::vector<Line> lines;
  Vec2 size;
  float lineHeight = 0;
  bool cutsWord = false;  ///< one was longer than a whole line

  /// With `marks`, the text may hold <size=34>...</size> and <color=#RRGGBB>...</color>.
  /// `scale`: pixels a unit. Lines break where they pass `width` pixels; 0: only at line ends of the text.
  static TextBlock LayOut(const std::string& text, const TextStyle& style, float scale, float width, bool marks = true);
};

}  // namespace engine
