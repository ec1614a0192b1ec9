#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// Red, green, blue and alpha from 0 to 1, as screens show them (sRGB), not multiplied by alpha.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  static std::optional<Color> FromHex(std::string_view digits);  ///< RRGGBB or RRGGBBAA
  std::string ToHex() const;                                     ///< without alpha where that is 1
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

  constexpr Color operator+(const Color& o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
  constexpr Color operator-(const Color& o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
  constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
  bool operator==(const Color&) const = default;
};

}  // namespace engine
