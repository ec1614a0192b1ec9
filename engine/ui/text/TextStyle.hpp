#pragma once
#include "engine/math/Fields.hpp"
#include "engine/ui/text/Font.hpp"

namespace engine {

/// Font and typography settings. Templates refer to a named style in the theme.
struct TextStyle {
  FIELDS(TextStyle)
  FIELD(Fonts, fonts);
  FIELD(float, size, 31);    ///< canvas units
  FIELD(float, spacing);     ///< letter spacing in ems
  FIELD(float, lineHeight);  ///< ems; 0: the font's own
  FIELD(bool, capitals);
  FIELD(Color, color, 0, 0, 0, -1);  ///< alpha below 0: the element's ink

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
