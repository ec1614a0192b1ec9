#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// An sRGB colour with straight (not premultiplied) alpha; channels range from 0 to 1.
struct Color {
  float r = 1;
  float g = 1;
  float b = 1;
  float a = 1;

  static std::optional<Color> FromHex(std::string_view digits);  ///< RRGGBB or RRGGBBAA
  std::string ToHex() const;                                     ///< omits alpha if it is 1
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

  constexpr Color operator+(const Color& o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
  constexpr Color operator-(const Color& o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
  constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
  bool operator==(const Color&) const = default;
};

}  // namespace engine
