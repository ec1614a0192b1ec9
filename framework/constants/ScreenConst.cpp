/*
 * Asks the game world's screen for its size at each call, caching nothing, and formats it as text.
 */
#include "framework/constants/ScreenConst.hpp"

#include "engine/ui/elements/Screen.hpp"
#include "framework/GameWorld.hpp"

namespace framework {

engine::Vec2 ScreenConst::CurrResolution() {
  return engine::Screen::Of(GameWorld()).size;
}

std::string ScreenConst::GetCurrResolutionInfo() {
  const engine::Vec2 size = CurrResolution();
  // The casts cut off fractions: 1919.9 becomes "1919".
  return std::to_string(static_cast<int>(size.x)).append("x").append(std::to_string(static_cast<int>(size.y)));
}

}  // namespace framework
