/*
 * Drives a ClickListener by hand to check which callbacks a short and a long press produce, and in
 * what order.
 */
#include "framework/events/EventListener.hpp"

#include <gtest/gtest.h>

#include "engine/ui/UiStage.hpp"

namespace framework {
namespace {

class Events : public testing::Test {
 protected:
  Events() {
    stage.types.Add<ClickListener>();
    world.emplace(stage.types);
  }
  engine::UiStage stage;
  // Optional, so that the constructor can register ClickListener first and then build the world
  // from those types.
  std::optional<engine::World> world;
  std::string calls;
  engine::UiEvent event;
};

TEST_F(Events, ALongPressSuppressesItsClick) {
  ClickListener& listener = ClickListener::Get(world->Create("button"));
  listener.onClick = [&](engine::UiEvent&) { calls += "click "; };
  listener.onLongPress = [&](engine::Object&) { calls += "long "; };
  listener.onLongPressUp = [&](engine::UiEvent&) { calls += "up "; };
  const auto press = [&](float seconds) {
    listener.Handle(engine::UiEventKind::Down, event);
    for (float t = 0; t < seconds; t += 0.1f) world->Frame(0.1f);
    listener.Handle(engine::UiEventKind::Up, event);
    listener.Handle(engine::UiEventKind::Click, event);
  };
  press(0.5f);
  press(1.5f);
  listener.onLongPress = {};
  press(1.5f);
  // The 0.5 s press gives "click", the first 1.5 s press "long up", and the last one, with
  // onLongPress empty, "up click".
  EXPECT_EQ(calls, "click long up up click ");
}

}  // namespace
}  // namespace framework
