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
                                              {SDL_SCANCODE_AC_BACK, Key::Escape},  // a phone's back button
                                              {SDL_SCANCODE_BACKSPACE, Key::Backspace},
                                              {SDL_SCANCODE_DELETE, Key::Delete},
                                              {SDL_SCANCODE_TAB, Key::Tab},
                                              {SDL_SCANCODE_SPACE, Key::Space},
                                              {SDL_SCANCODE_MINUS, Key::Minus},
                                              {SDL_SCANCODE_EQUALS, Key::Equals},
                                              {SDL_SCANCODE_KP_MINUS, Key::Minus},
                                              {SDL_SCANCODE_KP_PLUS, Key::Equals},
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
  Key negative;
  Key positive;
} kSticks[] = {{SDL_CONTROLLER_AXIS_LEFTX, Key::LeftStickLeft, Key::LeftStickRight},
               {SDL_CONTROLLER_AXIS_LEFTY, Key::LeftStickUp, Key::LeftStickDown},
               {SDL_CONTROLLER_AXIS_RIGHTX, Key::RightStickLeft, Key::RightStickRight},
               {SDL_CONTROLLER_AXIS_RIGHTY, Key::RightStickUp, Key::RightStickDown},
               {SDL_CONTROLLER_AXIS_TRIGGERLEFT, Key::None, Key::PadLeftTrigger},
               {SDL_CONTROLLER_AXIS_TRIGGERRIGHT, Key::None, Key::PadRightTrigger}};

Key KeyAtOffset(Key first, int offset) {
  return static_cast<Key>(static_cast<int>(first) + offset);
}

/// The keys for minus and plus, which prompts show as signs, wherever the keyboard layout has them.
Key SignOf(const SDL_Keysym& pressed) {
  const SDL_Keycode symbol = pressed.sym;
  if (symbol == SDLK_MINUS) return Key::Minus;
  if (symbol == SDLK_PLUS || symbol == SDLK_EQUALS) return Key::Equals;
  if (pressed.scancode == SDL_SCANCODE_UNKNOWN) return Key::None;
  // SDL calls the keys of the upper row by their digits, whatever signs they make. Where it finds no key for a sign,
  // that is one of them.
  const SDL_Scancode minus = SDL_GetScancodeFromKey(SDLK_MINUS);
  const SDL_Scancode plus = SDL_GetScancodeFromKey(SDLK_PLUS);
  const bool hasPlus = plus != SDL_SCANCODE_UNKNOWN || SDL_GetScancodeFromKey(SDLK_EQUALS) != SDL_SCANCODE_UNKNOWN;
  const bool isFrenchMinus = symbol == SDLK_6 && minus == SDL_SCANCODE_UNKNOWN;
  const bool isPlusPlace = symbol == SDLK_1 || symbol == SDLK_3 || symbol == SDLK_4;  // Swiss, Hungarian, Turkish
  if (pressed.scancode == minus || isFrenchMinus) return Key::Minus;
  return pressed.scancode == plus || (isPlusPlace && !hasPlus) ? Key::Equals : Key::None;
}

Key KeyOf(const SDL_Keysym& pressed) {
  // Letters and signs map by keycode, so they follow the keyboard layout; all other keys map by scancode.
  if (pressed.sym >= SDLK_a && pressed.sym <= SDLK_z) return KeyAtOffset(Key::A, pressed.sym - SDLK_a);
  if (const Key sign = SignOf(pressed); sign != Key::None) return sign;
  const SDL_Scancode code = pressed.scancode;
  if (code >= SDL_SCANCODE_A && code <= SDL_SCANCODE_Z) return KeyAtOffset(Key::A, code - SDL_SCANCODE_A);
  if (code >= SDL_SCANCODE_1 && code <= SDL_SCANCODE_0) return KeyAtOffset(Key::Alpha1, code - SDL_SCANCODE_1);
  if (code >= SDL_SCANCODE_KP_1 && code <= SDL_SCANCODE_KP_0)
    return KeyAtOffset(Key::Keypad1, code - SDL_SCANCODE_KP_1);
  if (code >= SDL_SCANCODE_F1 && code <= SDL_SCANCODE_F12) return KeyAtOffset(Key::F1, code - SDL_SCANCODE_F1);
  const auto* found = std::ranges::find(kKeys, code, &std::pair<SDL_Scancode, Key>::first);
  return found == std::end(kKeys) ? Key::None : found->second;
}

bool IsFullScreenKey(const SDL_Event& event) {
  if (event.type != SDL_KEYDOWN) return false;
  const Key key = KeyOf(event.key.keysym);
  return key == Key::F11 || (key == Key::Return && (event.key.keysym.mod & KMOD_ALT) != 0);
}

/// Inner and outer dead zone: worn sticks neither centre exactly nor reach their full deflection.
float ApplyDeadZone(int value) {
  constexpr float kInner = 0.2f;
  constexpr float kOuter = 0.95f;
  const float deflection = static_cast<float>(value) / SDL_JOYSTICK_AXIS_MAX;
  return std::copysign(std::clamp((std::abs(deflection) - kInner) / (kOuter - kInner), 0.0f, 1.0f), deflection);
}

}  // namespace

DeviceInput::DeviceInput(Input& input, SDL_Window* window) : input_(input), window_(window) {
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_EVENTS) != 0)
    LogWarning(std::string("no gamepads: ") + SDL_GetError());
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");   // the input method shows what is being composed
  if (SDL_IsTextInputActive()) SDL_StopTextInput();  // SDL starts it with the video system
  for (int i = 0; i < SDL_GetNumTouchDevices(); ++i)
    if (SDL_GetTouchDeviceType(SDL_GetTouchDevice(i)) == SDL_TOUCH_DEVICE_DIRECT) input.hasTouchScreen = true;
}

DeviceInput::~DeviceInput() {
  for (const auto& [id, pad] : pads_) SDL_GameControllerClose(pad.device);
  SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER | SDL_INIT_EVENTS);
}

DeviceInput::WindowEvents DeviceInput::Poll() {
  UpdateTextInput();  // first, or a letter that closely follows the click into a field would be lost
  WindowEvents events;
  for (SDL_Event event; SDL_PollEvent(&event);) {
    if (IsFullScreenKey(event)) {  // the game doesn't see it: Return would press a button
      if (event.key.repeat == 0) events.togglesFullScreen = true;
      continue;
    }
    if (event.type == SDL_QUIT) events.quit = true;
    if (event.type == SDL_WINDOWEVENT) events.needsRedraw = true;
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) events.focused = true;
    if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
      events.focused = false;
      input_.ReleaseAll();
      for (auto& [id, pad] : pads_) pad.values.clear();
    }
    Translate(event);
  }
  return events;
}

void DeviceInput::Translate(const SDL_Event& event) {
  switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: return input_.FeedKey(KeyOf(event.key.keysym), event.type == SDL_KEYDOWN);
    case SDL_TEXTINPUT: return input_.FeedText(event.text.text);
    case SDL_MOUSEWHEEL: return input_.FeedPointer(InputEvent::Wheel, {event.wheel.preciseX, event.wheel.preciseY});

    case SDL_MOUSEMOTION:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: return TranslateMouse(event);

    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: return TranslateFinger(event);

    case SDL_CONTROLLERDEVICEADDED:
      if (SDL_GameController* pad = SDL_GameControllerOpen(event.cdevice.which))
        pads_[SDL_JoystickInstanceID(SDL_GameControllerGetJoystick(pad))].device = pad;
      return;
    case SDL_CONTROLLERDEVICEREMOVED:
      if (const auto pad = pads_.extract(event.cdevice.which)) {
        SDL_GameControllerClose(pad.mapped().device);
        for (const auto& [control, value] : pad.mapped().values) FeedStrongest(control);
      }
      return;
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
      for (const auto& [button, key] : kPadButtons)
        if (button == event.cbutton.button)
          FeedPad(event.cbutton.which, {Key::None, key}, event.type == SDL_CONTROLLERBUTTONDOWN);
      return;
    case SDL_CONTROLLERAXISMOTION:
      for (const auto& [axis, negative, positive] : kSticks)
        if (axis == event.caxis.axis)
          FeedPad(event.caxis.which, {negative, positive}, ApplyDeadZone(event.caxis.value));
      return;
    default: return;
  }
}

void DeviceInput::TranslateMouse(const SDL_Event& event) {
  int width = 1;
  int height = 1;
  if (window_) SDL_GetWindowSize(window_, &width, &height);
  const auto toPixels = [&](int x, int y) {
    return ToPixels(static_cast<float>(x) / static_cast<float>(width),
                    static_cast<float>(y) / static_cast<float>(height));
  };
  const bool isDown = event.type == SDL_MOUSEBUTTONDOWN;
  if (event.type == SDL_MOUSEMOTION)
    input_.FeedPointer(InputEvent::PointerMove, toPixels(event.motion.x, event.motion.y));
  else if (event.button.button == SDL_BUTTON_LEFT)
    input_.FeedPointer(isDown ? InputEvent::PointerDown : InputEvent::PointerUp,
                       toPixels(event.button.x, event.button.y));
  else
    input_.FeedKey(event.button.button == SDL_BUTTON_RIGHT ? Key::MouseRight : Key::MouseMiddle, isDown);
}

void DeviceInput::TranslateFinger(const SDL_Event& event) {
  const int pointer = PointerOf(event.tfinger.fingerId);
  InputEvent::Kind kind = InputEvent::PointerMove;
  if (event.type == SDL_FINGERDOWN) kind = InputEvent::PointerDown;
  if (event.type == SDL_FINGERUP) {
    kind = InputEvent::PointerUp;
    fingers_[static_cast<size_t>(pointer - 1)] = kNoFinger;
  }
  input_.FeedPointer(kind, ToPixels(event.tfinger.x, event.tfinger.y), pointer);
}

void DeviceInput::FeedPad(int id, PadControl control, float value) {
  const auto pad = pads_.find(id);
  if (pad == pads_.end()) return;
  pad->second.values[control] = value;
  FeedStrongest(control);
}

void DeviceInput::FeedStrongest(PadControl control) {
  float strongest = 0;
  for (auto& [id, pad] : pads_)
    if (const float value = pad.values[control]; std::abs(value) > std::abs(strongest)) strongest = value;
  input_.FeedKey(control.negative, std::max(-strongest, 0.0f));
  input_.FeedKey(control.positive, std::max(strongest, 0.0f));
}

Vec2 DeviceInput::ToPixels(float x, float y) const {
  int width = 0;
  int height = 0;
  if (window_) SDL_GL_GetDrawableSize(window_, &width, &height);
  return {x * static_cast<float>(width), (1 - y) * static_cast<float>(height)};
}

int DeviceInput::PointerOf(int64_t finger) {
  auto slot = std::ranges::find(fingers_, finger);
  if (slot == fingers_.end()) slot = std::ranges::find(fingers_, kNoFinger);
  if (slot == fingers_.end()) slot = fingers_.insert(slot, finger);
  *slot = finger;
  return static_cast<int>(slot - fingers_.begin()) + 1;
}

/// Text input is only on while a text field has the focus: an input method would take the keys that drive the car.
void DeviceInput::UpdateTextInput() {
  if (textField_ == input_.textField || !window_) return;
  textField_ = input_.textField;
  if (!textField_) return SDL_StopTextInput();
  int height = 0;
  int pixelHeight = 0;
  SDL_GetWindowSize(window_, nullptr, &height);
  SDL_GL_GetDrawableSize(window_, nullptr, &pixelHeight);
  const float scale = static_cast<float>(height) / static_cast<float>(std::max(pixelHeight, 1));
  const auto scaled = [scale](float value) { return static_cast<int>(value * scale); };
  const SDL_Rect rect{scaled(textField_->x), height - scaled(textField_->Top()), scaled(textField_->width),
                      scaled(textField_->height)};
  SDL_SetTextInputRect(&rect);
  SDL_StartTextInput();
}

}  // namespace engine
