/*
 * Feeds a keyboard key and a gamepad button into an input system and checks how PlayerDevices
 * reports them by name.
 */
#include "gameplay/race/controls/PlayerDevices.hpp"

#include <gtest/gtest.h>

namespace gameplay {
namespace {

TEST(PlayerDevices, KnowKeysAndGamepadsByName) {
  const engine::ComponentTypes types;
  engine::World world(types);
  auto& input = world.AddSystem<engine::Input>(world);
  const PlayerDevices devices(world);
  input.FeedKey(engine::Key::W, 1);
  input.FeedKey(engine::Key::PadX, 1);
  world.Frame(0);
  for (const char* held : {"W", "Xbox_X", "PS4_X"}) {
    EXPECT_TRUE(devices.IsHeld(held)) << held;
    EXPECT_TRUE(devices.WentDown(held)) << held;
    EXPECT_FALSE(devices.WentUp(held)) << held;
  }
  // Unknown names are read as axes, which must not exceed 0.5 here.
  for (const char* free : {"S", "Xbox_Y", "", "no such key"}) EXPECT_FALSE(devices.IsHeld(free)) << free;
  EXPECT_EQ(devices.Axis("Vertical"), 1);
}

}  // namespace
}  // namespace gameplay
