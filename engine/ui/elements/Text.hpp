#pragma once
#include "engine/ui/elements/Graphic.hpp"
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

/// Single- or multi-line text. Supports the rich text tags <size=34>...</size> and <color=#RRGGBB>...</color>.
class Text : public Graphic {
 public:
  FIELDS_FROM(Text, Graphic)
  FIELD(std::string, text);
  FIELD(TextStyle, style);
  FIELD(Color, color, Element::kNoColor);  ///< alpha below 0: inherited from the style or element
  FIELD(TextAlign, align, TextAlign::MiddleLeft);
  FIELD(bool, wrap);         ///< word wrap
  FIELD(float, shrink);      ///< minimum font size for shrink-to-fit; 0: off
  FIELD(bool, marks, true);  ///< parse rich text tags; turn it off for user input

  // Template shorthands that override the style.
  FIELD(Length, textSize);
  FIELD(Length, spacing);
  FIELD(Length, lineHeight);

  Vec2 PreferredSize();      ///< in units
  Color ShownColor() const;  ///< after inheritance

  int caret = -1;             ///< byte offset of the caret; below 0: hidden
  size_t selectionBegin = 0;  ///< byte offsets of the highlighted text
  size_t selectionEnd = 0;
  size_t CaretIndexAt(Vec2 screenPoint);  ///< byte offset for a click

  void Loaded() override;
  Vec2 Measure(float width, float scale) override;
  void Draw(const PaintContext& context) override;

  /// The cached text layout for the available size, and the screen position of its upper left corner.
  const TextBlock& GetLayout(Vec2 available, float scale);
  Vec2 OriginOf(const TextBlock& block, const PaintContext& context) const;

 private:
  void DrawEditing(const TextBlock& block, Vec2 origin, const PaintContext& context, const Color& textColor) const;

  struct CachedLayout {
    std::string text;
    TextStyle style;
    Vec2 available{-1, -1};
    float scale = 0;
    bool wrap = false;
    bool marks = false;
    TextBlock block;
  };
  CachedLayout cache_[2];  ///< two entries, as layout may measure at one width and assign another
};

}  // namespace engine
