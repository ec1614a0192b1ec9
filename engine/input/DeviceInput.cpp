#include "engine/input/DeviceInput.hpp"

#include <SDL.h>

#include <algorithm>
#include <cmath>

#include "engine/core/Log.hpp"

namespace engine {
namespace {

constexpr int64_t kNoFinger = -1;

const std::pair<SDL_Scancode, Key> kKeys[] = {{SDL_SCANCODE_UP, Key::UpArrow},
                                              {SDL_SCANCODE_DOWN, Key::DownArrow},
                                              {SDL_SCANCODE_LEFT, Key::LeftArrow},
                                              {SDL_SCANCODE_RIGHT, Key::RightArrow},
                                              {SDL_SCANCODE_HOME, Key::Home},
                                              {SDL_SCANCODE_END, Key::End},
                                              {SDL_SCANCODE_PAGEUP, Key::PageUp},
                                              {SDL_SCANCODE_PAGEDOWN, Key::PageDown},
                                              {SDL_SCANCODE_RETURN, Key::Return},
                                              {SDL_SCANCODE_KP_ENTER, Key::Return},
                                              {SDL_SCANCODE_ESCAPE, Key::Escape},
                                              {SDL_SCANCODE_AC_BACK, Key::Escape},  // "back" of a phone
                                              {SDL_SCANCODE_BACKSPACE, Key::Backspace},
                                              {SDL_SCANCODE_DELETE, Key::Delete},
                                              {SDL_SCANCODE_TAB, Key::Tab},
                                              {SDL_SCANCODE_SPACE, Key::Space},
                                              {SDL_SCANCODE_MINUS, Key::Minus},
                                              {SDL_SCANCODE_EQUALS, Key::Equals},
                                              {SDL_SCANCODE_COMMA, Key::Comma},
                                              {SDL_SCANCODE_PERIOD, Key::Period},
                                              {SDL_SCANCODE_GRAVE, Key::BackQuote},
                                              {SDL_SCANCODE_LSHIFT, Key::LeftShift},
                                              {SDL_SCANCODE_RSHIFT, Key::RightShift},
                                              {SDL_SCANCODE_LCTRL, Key::LeftControl},
                                              {SDL_SCANCODE_RCTRL, Key::RightControl},
                                              {SDL_SCANCODE_LALT, Key::LeftAlt},
                                              {SDL_SCANCODE_RALT, Key::RightAlt}};

const std::pair<SDL_GameControllerButton, Key> kPadButtons[] = {
    {SDL_CONTROLLER_BUTTON_A, Key::PadA},
    {SDL_CONTROLLER_BUTTON_B, Key::PadB},
    {SDL_CONTROLLER_BUTTON_X, Key::PadX},
    {SDL_CONTROLLER_BUTTON_Y, Key::PadY},
    {SDL_CONTROLLER_BUTTON_BACK, Key::PadBack},
    {SDL_CONTROLLER_BUTTON_START, Key::PadMenu},
    {SDL_CONTROLLER_BUTTON_LEFTSTICK, Key::PadLeftClick},
    {SDL_CONTROLLER_BUTTON_RIGHTSTICK, Key::PadRightClick},
    {SDL_CONTROLLER_BUTTON_LEFTSHOULDER, Key::PadLeftBumper},
    {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, Key::PadRightBumper},
    {SDL_CONTROLLER_BUTTON_DPAD_UP, Key::PadUp},
    {SDL_CONTROLLER_BUTTON_DPAD_DOWN, Key::PadDown},
    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, Key::PadLeft},
    {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, Key::PadRight}};

const struct {
  SDL_GameControllerAxis axis;
  Key negative, positive;
} kSticks[] = {{SDL_CONTROLLER_AXIS_LEFTX, Key::LeftStickLeft, Key::LeftStickRight},
               {SDL_CONTROLLER_AXIS_LEFTY, Key::LeftStickUp, Key::LeftStickDown},
               {SDL_CONTROLLER_AXIS_RIGHTX, Key::RightStickLeft, Key::RightStickRight},
               {SDL_CONTROLLER_AXIS_RIGHTY, Key::RightStickUp, Key::RightStickDown},
               {SDL_CONTROLLER_AXIS_TRIGGERLEFT, Key::None, Key::PadLeftTrigger},
               {SDL_CONTROLLER_AXIS_TRIGGERRIGHT, Key::None, Key::PadRightTrigger}};

Key After(Key first, int steps) {
  return static_cast<Key>(static_cast<int>(first) + steps);
}

Key KeyOf(const SDL_Keysym& pressed) {
  // Letters go by what is printed on the key, on keyboards that have them; all else by its place.
  if (pressed.sym >= SDLK_a && pressed.sym <= SDLK_z) return After(Key::A, pressed.sym - SDLK_a);
  const SDL_Scancode code = pressed.scancode;
  if (code >= SDL_SCANCODE_A && code <= SDL_SCANCODE_Z) return After(Key::A, code - SDL_SCANCODE_A);
  if (code >= SDL_SCANCODE_1 && code <= SDL_SCANCODE_0) return After(Key::Alpha1, code - SDL_SCANCODE_1);
  if (code >= SDL_SCANCODE_KP_1 && code <= SDL_SCANCODE_KP_0) return After(Key::Keypad1, code - SDL_SCANCODE_KP_1);
  if (code >= SDL_SCANCODE_F1 && code <= SDL_SCANCODE_F12) return After(Key::F1, code - SDL_SCANCODE_F1);
  const auto* found = std::ranges::find(kKeys, code, &std::pair<SDL_Scancode, Key>::first);
  return found == std::end(kKeys) ? Key::None : found->second;
}

/// Worn sticks don't come to rest quite in the middle, nor reach quite the end.
float Steady(int value) {
  constexpr float kRest = 0.2f, kEnd = 0.95f;
  return std::clamp((std::abs(value / 32767.0f) - kRest) / (kEnd - kRest), 0.0f, 1.0f);
}

}  // namespace

DeviceInput::DeviceInput(Input& input, SDL_Window* window) : input_(input), window_(window) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_EVENTS) != 0)
    LogWarning(std::string("no gamepads: ") + SDL_GetError());
  if (!SDL_HasScreenKeyboardSupport()) SDL_StartTextInput();
}

DeviceInput::~DeviceInput() {
  for (const auto& [id, pad] : pads_) SDL_GameControllerClose(pad);
  SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_EVENTS);
}

DeviceInput::News DeviceInput::Poll() {
  News news;
  for (SDL_Event event; SDL_PollEvent(&event);) {
    if (event.type == SDL_QUIT) news.quit = true;
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) news.focused = true;
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
      news.focused = false;
      input_.ReleaseAll();
    }
    Take(event);
  }
  FollowTextField();
  return news;
}

void DeviceInput::Take(const SDL_Event& event) {
  const auto mouseKind = event.type == SDL_MOUSEBUTTONDOWN ? InputEvent::PointerDown : InputEvent::PointerUp;
  switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: return input_.FeedKey(KeyOf(event.key.keysym), event.type == SDL_KEYDOWN);
    case SDL_TEXTINPUT: return input_.FeedText(event.text.text);
    case SDL_MOUSEWHEEL: return input_.FeedPointer(InputEvent::Wheel, {event.wheel.preciseX, event.wheel.preciseY});

    case SDL_MOUSEMOTION:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
      int width = 1, height = 1;
      if (window_) SDL_GetWindowSize(window_, &width, &height);
      const bool moves = event.type == SDL_MOUSEMOTION;
      const Vec2 at = ToPixels((moves ? event.motion.x : event.button.x) / static_cast<float>(width),
                               (moves ? event.motion.y : event.button.y) / static_cast<float>(height));
      if (moves) return input_.FeedPointer(InputEvent::PointerMove, at);
      if (event.button.button == SDL_BUTTON_LEFT) return input_.FeedPointer(mouseKind, at);
      const Key button = event.button.button == SDL_BUTTON_RIGHT ? Key::MouseRight : Key::MouseMiddle;
      return input_.FeedKey(button, event.type == SDL_MOUSEBUTTONDOWN);
    }

    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
      const int pointer = PointerOf(event.tfinger.fingerId);
      const auto kind = event.type == SDL_FINGERDOWN     ? InputEvent::PointerDown
                        : event.type == SDL_FINGERMOTION ? InputEvent::PointerMove
                                                         : InputEvent::PointerUp;
      if (event.type == SDL_FINGERUP) fingers_[static_cast<size_t>(pointer - 1)] = kNoFinger;
      return input_.FeedPointer(kind, ToPixels(event.tfinger.x, event.tfinger.y), pointer);
    }

    case SDL_CONTROLLERDEVICEADDED:
      if (SDL_GameController* pad = SDL_GameControllerOpen(event.cdevice.which))
        pads_[SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad))] = pad;
      return;
    case SDL_CONTROLLERDEVICEREMOVED:
      if (const auto pad = pads_.find(event.cdevice.which); pad != pads_.end()) {
        SDL_GameControllerClose(pad->second);
        pads_.erase(pad);
        input_.ReleaseAll();
      }
      return;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      for (const auto& [button, key] : kPadButtons)
        if (button == event.cbutton.button) input_.FeedKey(key, event.type == SDL_CONTROLLERBUTTONDOWN);
      return;
    case SDL_CONTROLLERAXISMOTION:
      for (const auto& [axis, negative, positive] : kSticks)
        if (axis == event.caxis.axis) TakeStick(negative, positive, event.caxis.value);
      return;
    default: return;
  }
}

void DeviceInput::TakeStick(Key negative, Key positive, int value) {
  input_.FeedKey(negative, value < 0 ? Steady(value) : 0);
  input_.FeedKey(positive, value > 0 ? Steady(value) : 0);
}

Vec2 DeviceInput::ToPixels(float x, float y) const {
  int width = 0, height = 0;
  if (window_) SDL_GL_GetDrawableSize(window_, &width, &height);
  return {x * static_cast<float>(width), (1 - y) * static_cast<float>(height)};
}

int DeviceInput::PointerOf(int64_t finger) {
  auto at = std::ranges::find(fingers_, finger);
  if (at == fingers_.end()) at = std::ranges::find(fingers_, kNoFinger);
  if (at == fingers_.end()) at = fingers_.insert(at, finger);
  *at = finger;
  return static_cast<int>(at - fingers_.begin()) + 1;
}

void DeviceInput::FollowTextField() {
  if (textField_ == input_.textField || !window_) return;
  textField_ = input_.textField;
  if (!textField_) {
    if (SDL_HasScreenKeyboardSupport()) SDL_StopTextInput();
    return;
  }
  int height = 0, pixels = 0;
  SDL_GetWindowSize(window_, nullptr, &height);
  SDL_GL_GetDrawableSize(window_, nullptr, &pixels);
  const float scale = static_cast<float>(height) / static_cast<float>(std::max(pixels, 1));
  const auto scaled = [scale](float value) { return static_cast<int>(value * scale); };
  const SDL_Rect place{scaled(textField_->x), height - scaled(textField_->Top()), scaled(textField_->width),
                       scaled(textField_->height)};
  SDL_SetTextInputRect(&place);
  SDL_StartTextInput();
}

}  // namespace engine
