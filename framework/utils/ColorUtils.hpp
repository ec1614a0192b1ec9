#pragma once
#include <string>
#include <string_view>

#include "engine/math/Color.hpp"

namespace framework {

/// Hex colours as the tables write them, without "#". Invalid text throws.
namespace ColorUtils {
engine::Color HexToColor(std::string_view hex, float alpha = 1);

// The game doesn't use these yet.
engine::Color HexToColorTransparent(std::string_view hex);  ///< RRGGBBAA
std::string ColorToHex(const engine::Color& color);         ///< always eight digits
}  // namespace ColorUtils

}  // namespace framework
