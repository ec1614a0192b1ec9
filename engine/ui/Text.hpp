#pragma once
#include "engine/ui/Graphic.hpp"
#include "engine/ui/text/TextBlock.hpp"

namespace engine {

enum class TextAlign : uint8_t {
  UpperLeft,
  UpperCenter,
  UpperRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  LowerLeft,
  LowerCenter,
  LowerRight
};
constexpr auto NamesOf(TextAlign) {
  return std::to_array<const char*>({"UpperLeft", "UpperCenter", "UpperRight", "MiddleLeft", "MiddleCenter",
                                     "MiddleRight", "LowerLeft", "LowerCenter", "LowerRight"});
}

/// Letters in one or several lines. The text may hold <size=34>...</size> and <color=#RRGGBB>...</color>.
class Text : public Graphic {
 public:
  FIELDS_FROM(Text, Graphic)
  FIELD(std::string, text);
  FIELD(TextStyle, style);
  FIELD(Color, color, Element::kNoColor);  ///< alpha below 0: that of its style or element
  FIELD(TextAlign, align, TextAlign::MiddleLeft);
  FIELD(bool, wrap);         ///< breaks lines that are too long
  FIELD(float, shrink);      ///< a text that doesn't fit gets smaller, down to this size; 0: it doesn't
  FIELD(bool, marks, true);  ///< off for what players wrote

  // In templates these replace values of the style.
  FIELD(Length, textSize);
  FIELD(Length, spacing);
  FIELD(Length, lineHeight);

  Vec2 PreferredSize();      ///< in units, in one line unless it wraps
  Color ShownColor() const;  ///< its own, or the one that it takes over

  int caret = -1;                        ///< byte of the text before which a bar stands; below 0: none
  size_t CharacterAt(Vec2 screenPoint);  ///< the byte where a press on the text puts the caret

  void Loaded() override;
  Vec2 Preferred(float width, float scale) override;
  void Draw(const PaintContext& context) override;

  /// The letters as they are now, and where their block's upper left corner stands.
  const TextBlock& Lay(Vec2 room, float scale);
  Vec2 CornerOf(const TextBlock& block, const PaintContext& context) const;

 private:
  void DrawCaret(const TextBlock& block, Vec2 corner, const PaintContext& context, const Color& own) const;

  struct Laid {
    std::string text;
    TextStyle style;
    Vec2 room{-1, -1};
    float scale = 0;
    bool wrap = false, marks = false;
    TextBlock block;
  };
  Laid laid_[2];  ///< the last two: layout may ask for another width than the one that it gives
};

}  // namespace engine
