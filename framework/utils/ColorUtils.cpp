/*
 * Converts between hex text and engine colours, turning the empty result of a failed parse into an
 * exception that quotes the text.
 */
#include "framework/utils/ColorUtils.hpp"

#include <stdexcept>

namespace framework {

engine::Color ColorUtils::HexToColor(std::string_view hex, float alpha) {
  // Digits after the sixth are ignored: "FF000080" is read as "FF0000", and alpha comes from the
  // parameter.
  const std::optional<engine::Color> color = engine::Color::FromHex(hex.substr(0, 6));
  if (!color) throw std::invalid_argument("'" + std::string(hex) + "' is no colour");
  return color->WithAlpha(alpha);
}

engine::Color ColorUtils::HexToColorTransparent(std::string_view hex) {
  const std::optional<engine::Color> color = engine::Color::FromHex(hex.substr(0, 8));
  // The length check rejects text without alpha digits, even if it parses as a colour.
  if (!color || hex.size() < 8) throw std::invalid_argument("'" + std::string(hex) + "' is no colour with alpha");
  return *color;
}

std::string ColorUtils::ColorToHex(const engine::Color& color) {
  const std::string text = color.ToHex();
  return text.size() == 6 ? text + "FF" : text;
}

}  // namespace framework
