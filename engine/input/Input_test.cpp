#include "engine/input/Input.hpp"

#include <SDL.h>
#include <gmock/gmock.h>

#include "engine/input/DeviceInput.hpp"

namespace engine {
namespace {

using testing::ElementsAre;

class InputTest : public testing::Test {
 protected:
  std::vector<TouchPhase> Phases() const {
    std::vector<TouchPhase> phases;
    for (const Touch& touch : input.Touches()) phases.push_back(touch.phase);
    return phases;
  }

  ComponentTypes types;
  World world{types};
  Input& input = world.AddSystem<Input>(world);
};

TEST_F(InputTest, KeyEdgesLastOneFrame) {
  input.FeedKey(Key::Space, 1);
  EXPECT_FALSE(input.IsHeld(Key::Space)) << "queued until the next frame";
  world.Frame(0.02f);
  EXPECT_TRUE(input.IsHeld(Key::Space) && input.WentDown(Key::Space));
  input.FeedKey(Key::Space, 1);  // key repeat
  world.Frame(0.02f);
  EXPECT_TRUE(input.IsHeld(Key::Space) && !input.WentDown(Key::Space));
  input.FeedKey(Key::Space, 0);
  input.FeedKey(Key::A, 1);
  input.FeedKey(Key::A, 0);
  world.Frame(0.02f);
  EXPECT_TRUE(input.WentUp(Key::Space) && !input.IsHeld(Key::Space));
  EXPECT_TRUE(input.WentDown(Key::A) && input.WentUp(Key::A)) << "a tap within one frame isn't lost";
}

TEST_F(InputTest, NamedAxesReadKeysAndPads) {
  const struct {
    Key key;
    float value;
    std::string_view axis;
    float expected;
  } cases[] = {{Key::LeftArrow, 1, "Horizontal", -1},
               {Key::LeftStickRight, 0.5f, "Horizontal", 0.5f},
               {Key::UpArrow, 1, "Vertical", 1},
               {Key::Space, 1, "Jump", 1},
               {Key::PadLeftTrigger, 0.3f, "Xbox_TriggerLeft", 0.3f},
               {Key::PadDown, 1, "PS4_DPadVertical", -1},
               {Key::PadA, 1, "PS4_A", 1},
               {Key::PadA, 1, "Xbox_Nothing", 0},
               {Key::PadA, 1, "", 0}};
  for (const auto& [key, value, axis, expected] : cases) {
    input.FeedKey(key, value);
    world.Frame(0);
    EXPECT_EQ(input.Axis(axis), expected) << axis;
    input.FeedKey(key, 0);
    world.Frame(0);
    EXPECT_EQ(input.Axis(axis), 0) << axis;
    EXPECT_EQ(input.WentUp(axis), expected != 0) << axis;
  }
  input.FeedPointer(InputEvent::Wheel, {0, -2});
  world.Frame(0);
  EXPECT_FLOAT_EQ(input.Axis("Mouse ScrollWheel"), -0.2f);
  world.Frame(0);
  EXPECT_EQ(input.Axis("Mouse ScrollWheel"), 0);
}

TEST_F(InputTest, TouchesPassThroughTheirPhases) {
  input.FeedPointer(InputEvent::PointerDown, {10, 20}, 1);
  world.Frame(0.02f);
  EXPECT_THAT(Phases(), ElementsAre(TouchPhase::Began));
  EXPECT_TRUE(input.WentDown(Key::MouseLeft)) << "the first finger emulates the mouse";
  input.FeedPointer(InputEvent::PointerMove, {13, 24}, 1);
  input.FeedPointer(InputEvent::PointerDown, {50, 50}, 2);
  input.FeedPointer(InputEvent::PointerUp, {51, 50}, 2);  // within the same frame
  world.Frame(0.02f);
  EXPECT_THAT(Phases(), ElementsAre(TouchPhase::Moved, TouchPhase::Began));
  EXPECT_EQ(input.Touches()[0].moved, Vec2(3, 4));
  EXPECT_EQ(input.MousePosition(), Vec2(13, 24));
  world.Frame(0.02f);
  EXPECT_THAT(Phases(), ElementsAre(TouchPhase::Stationary, TouchPhase::Ended));
  input.ReleaseAll();
  world.Frame(0.02f);
  EXPECT_THAT(Phases(), ElementsAre(TouchPhase::Canceled));
  world.Frame(0.02f);
  EXPECT_TRUE(input.Touches().empty());
  EXPECT_FALSE(input.IsHeld(Key::MouseLeft));
}

TEST_F(InputTest, TranslatesSdlKeyboardAndGamepadEvents) {
  DeviceInput device(input, nullptr);
  const int index = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                              SDL_CONTROLLER_BUTTON_MAX, 0);
  ASSERT_GE(index, 0) << SDL_GetError();
  SDL_Joystick* stick = SDL_JoystickOpen(index);
  const auto frame = [&] {
    const DeviceInput::WindowEvents events = device.Poll();
    world.Frame(0.02f);
    return events;
  };
  frame();
  SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_LEFTX, -32768);
  SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_LEFTY, 3000);  // inside the dead zone
  SDL_JoystickSetVirtualButton(stick, SDL_CONTROLLER_BUTTON_START, 1);
  frame();
  EXPECT_EQ(input.Axis("Horizontal"), -1);
  EXPECT_EQ(input.Axis("Vertical"), 0);
  EXPECT_TRUE(input.WentDown(Key::PadMenu));
  SDL_JoystickClose(stick);
  SDL_JoystickDetachVirtual(index);
  frame();
  EXPECT_FALSE(input.IsHeld(Key::PadMenu)) << "unplugging releases all buttons";

  SDL_Event event{};
  event.type = SDL_KEYDOWN;
  event.key.keysym = {SDL_SCANCODE_Y, SDLK_z, 0, 0};  // a German keyboard
  SDL_PushEvent(&event);
  event.key.keysym = {SDL_SCANCODE_RIGHT, SDLK_RIGHT, 0, 0};
  SDL_PushEvent(&event);
  event.type = SDL_QUIT;
  SDL_PushEvent(&event);
  EXPECT_TRUE(frame().quit);
  EXPECT_TRUE(input.IsHeld(Key::Z) && input.IsHeld(Key::RightArrow));
}

}  // namespace
}  // namespace engine
