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

/// A simulated gamepad. Those that come later have to go first.
class VirtualPad {
 public:
  VirtualPad()
      : index_(SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                         SDL_CONTROLLER_BUTTON_MAX, 0)),
        joystick_(SDL_JoystickOpen(index_)) {
    EXPECT_TRUE(joystick_) << SDL_GetError();
  }
  ~VirtualPad() {
    SDL_JoystickClose(joystick_);
    SDL_JoystickDetachVirtual(index_);
  }
  VirtualPad(const VirtualPad&) = delete;

  void Move(SDL_GameControllerAxis axis, int16_t value) const { SDL_JoystickSetVirtualAxis(joystick_, axis, value); }
  void Press(SDL_GameControllerButton button, bool isDown = true) const {
    SDL_JoystickSetVirtualButton(joystick_, button, isDown);
  }

 private:
  const int index_;
  SDL_Joystick* const joystick_;
};

class DeviceInputTest : public InputTest {
 protected:
  DeviceInput::WindowEvents Frame() {
    const DeviceInput::WindowEvents events = device.Poll();
    world.Frame(0.02f);
    return events;
  }
  static void PressKey(SDL_Scancode scancode, SDL_Keycode symbol) {
    SDL_Event event{};
    event.type = SDL_KEYDOWN;
    event.key.keysym = {scancode, symbol, 0, 0};
    SDL_PushEvent(&event);
  }

  DeviceInput device{input, nullptr};
};

TEST_F(DeviceInputTest, TranslatesSdlKeyboardAndGamepadEvents) {
  VirtualPad pad;
  Frame();
  pad.Move(SDL_CONTROLLER_AXIS_LEFTX, SDL_JOYSTICK_AXIS_MIN);
  pad.Move(SDL_CONTROLLER_AXIS_LEFTY, 3000);  // inside the dead zone
  pad.Press(SDL_CONTROLLER_BUTTON_START);
  Frame();
  EXPECT_EQ(input.Axis("Horizontal"), -1);
  EXPECT_EQ(input.Axis("Vertical"), 0);
  EXPECT_TRUE(input.WentDown(Key::PadMenu));

  PressKey(SDL_SCANCODE_Y, SDLK_z);  // a German keyboard
  PressKey(SDL_SCANCODE_RIGHT, SDLK_RIGHT);
  SDL_Event quit{};
  quit.type = SDL_QUIT;
  SDL_PushEvent(&quit);
  EXPECT_TRUE(Frame().quit);
  EXPECT_TRUE(input.IsHeld(Key::Z) && input.IsHeld(Key::RightArrow));
}

TEST_F(DeviceInputTest, FindsMinusAndPlusOnAnyKeyboard) {
  const struct {
    SDL_Scancode scancode;
    SDL_Keycode symbol;
    Key expected;
  } cases[] = {{SDL_SCANCODE_EQUALS, SDLK_EQUALS, Key::Equals},
               {SDL_SCANCODE_KP_MINUS, SDLK_KP_MINUS, Key::Minus},
               {SDL_SCANCODE_KP_PLUS, SDLK_KP_PLUS, Key::Equals},
               {SDL_SCANCODE_SLASH, SDLK_MINUS, Key::Minus},  // German, as the next one
               {SDL_SCANCODE_RIGHTBRACKET, SDLK_PLUS, Key::Equals},
               {SDL_SCANCODE_MINUS, SDLK_PLUS, Key::Equals}};  // Swedish
  for (const auto& [scancode, symbol, expected] : cases) {
    PressKey(scancode, symbol);
    Frame();
    EXPECT_TRUE(input.WentDown(expected)) << SDL_GetScancodeName(scancode);
    input.ReleaseAll();
    Frame();
  }
}

class WindowInputTest : public InputTest {
 protected:
  WindowInputTest() {
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "dummy", SDL_HINT_OVERRIDE);
    EXPECT_EQ(SDL_VideoInit(nullptr), 0) << SDL_GetError();
    window = SDL_CreateWindow("", 0, 0, 64, 64, 0);
    device.emplace(input, window);
  }
  ~WindowInputTest() override {
    device.reset();
    SDL_DestroyWindow(window);
    SDL_VideoQuit();
  }
  SDL_Window* window;
  std::optional<DeviceInput> device;
};

TEST_F(WindowInputTest, TextInputIsOnOnlyInATextField) {  // an input method would take the keys that drive the car
  const std::optional<Rect> none;
  const std::optional<Rect> field = Rect{0, 0, 10, 10};
  for (const std::optional<Rect>& focused : {none, field, none}) {
    input.textField = focused;
    device->Poll();
    EXPECT_EQ(SDL_IsTextInputActive() == SDL_TRUE, focused.has_value());
  }
}

TEST_F(WindowInputTest, MouseFingersAndTextArrive) {
  SDL_Event event{};
  const auto push = [&event](uint32_t type) {
    event.type = type;
    SDL_PushEvent(&event);
    event = {};
  };
  const auto frame = [this] {
    device->Poll();
    world.Frame(0.02f);
  };
  event.button.button = SDL_BUTTON_LEFT;
  event.button.x = 16;
  event.button.y = 8;
  push(SDL_MOUSEBUTTONDOWN);
  event.wheel.preciseY = 1;
  push(SDL_MOUSEWHEEL);
  event.text.text[0] = 'a';
  push(SDL_TEXTINPUT);
  frame();
  EXPECT_TRUE(input.WentDown(Key::MouseLeft));
  EXPECT_EQ(input.MousePosition(), Vec2(16, 56)) << "counted from the lower edge";
  EXPECT_GT(input.Axis("Mouse ScrollWheel"), 0);
  EXPECT_EQ(input.Events().back().text, "a");

  push(SDL_FINGERDOWN);
  frame();
  EXPECT_THAT(Phases(), ElementsAre(TouchPhase::Began));
  push(SDL_FINGERUP);
  frame();
  EXPECT_THAT(Phases(), ElementsAre(TouchPhase::Ended));
}

TEST_F(DeviceInputTest, ADeviceReleasesOnlyWhatItHeldAlone) {
  const VirtualPad pad;
  std::optional<VirtualPad> other(std::in_place);
  Frame();
  PressKey(SDL_SCANCODE_UP, SDLK_UP);
  pad.Press(SDL_CONTROLLER_BUTTON_A);
  pad.Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, SDL_JOYSTICK_AXIS_MAX);
  pad.Move(SDL_CONTROLLER_AXIS_LEFTX, SDL_JOYSTICK_AXIS_MIN);
  other->Press(SDL_CONTROLLER_BUTTON_A);
  other->Press(SDL_CONTROLLER_BUTTON_B);
  Frame();

  other->Press(SDL_CONTROLLER_BUTTON_A, false);
  other->Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, SDL_JOYSTICK_AXIS_MIN + 262);  // trembles by 0.4 %
  other->Move(SDL_CONTROLLER_AXIS_LEFTX, 12000);
  Frame();
  EXPECT_EQ(input.Axis("Horizontal"), -1) << "the stronger deflection counts";
  EXPECT_TRUE(input.IsHeld(Key::PadA));
  EXPECT_EQ(input.Value(Key::PadRightTrigger), 1);

  other.reset();
  Frame();
  EXPECT_FALSE(input.IsHeld(Key::PadB)) << "a lost pad releases its buttons";
  EXPECT_TRUE(input.IsHeld(Key::PadA) && input.IsHeld(Key::UpArrow));
  EXPECT_EQ(input.Value(Key::PadRightTrigger), 1);
}

TEST_F(DeviceInputTest, AnIdlePadDoesNotBringBackWhatTheLostFocusReleased) {
  const VirtualPad pad;
  const VirtualPad other;
  Frame();
  pad.Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, SDL_JOYSTICK_AXIS_MAX);
  Frame();
  SDL_Event event{};
  event.type = SDL_WINDOWEVENT;
  event.window.event = SDL_WINDOWEVENT_FOCUS_LOST;
  SDL_PushEvent(&event);
  other.Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, SDL_JOYSTICK_AXIS_MIN + 262);
  Frame();
  EXPECT_FALSE(input.IsHeld(Key::PadRightTrigger));
}

}  // namespace
}  // namespace engine
