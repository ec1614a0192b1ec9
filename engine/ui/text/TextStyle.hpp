#pragma once
#include "engine/math/Fields.hpp"
#include "engine/ui/text/Font.hpp"

namespace engine {

/// The cut of a text. Files name one of the theme, which is a map of these fields.
struct TextStyle {
  FIELDS(TextStyle)
  FIELD(Fonts, fonts);       ///< the second and further ones help out with letters that the first lacks
  FIELD(float, size, 31);    ///< canvas units
  FIELD(float, spacing);     ///< ems between letters
  FIELD(float, lineHeight);  ///< ems; 0 takes the font's own
  FIELD(bool, capitals);
  FIELD(Color, color, 0, 0, 0, -1);  ///< alpha below 0: the element's

  bool operator==(const TextStyle&) const = default;
};

template <>
struct Codec<TextStyle> {
  static constexpr const char* kName = "a text style of the theme";
  static bool Read(const Value& from, TextStyle& to, Loader& loader);
  static void Write(const TextStyle& from, Value& to);
  static bool Equal(const TextStyle& a, const TextStyle& b) { return a == b; }
};

}  // namespace engine
