/*
 * Falls back to the default 1920 x 1080 screen if the world provides none.
 */
#include "engine/ui/elements/Screen.hpp"

#include "engine/objects/World.hpp"

namespace engine {

Screen Screen::Of(const World& world) {
  const Screen* provided = world.FindService<Screen>();
  return provided ? *provided : Screen();
}

}  // namespace engine
