#include "engine/input/Input.hpp"

#include <algorithm>
#include <array>
#include <span>

namespace engine {
namespace {

struct NamedAxis {
  std::string_view name;
  std::array<Key, 3> negative;  ///< padded with Key::None, which is never down
  std::array<Key, 3> positive;
};

const NamedAxis kAxes[] = {
    {"Horizontal", {Key::LeftArrow, Key::A, Key::LeftStickLeft}, {Key::RightArrow, Key::D, Key::LeftStickRight}},
    {"Vertical", {Key::DownArrow, Key::S, Key::LeftStickDown}, {Key::UpArrow, Key::W, Key::LeftStickUp}},
    {"Jump", {}, {Key::Space, Key::PadY}},
};

/// Settings prefix these with a gamepad family. SDL reports buttons by position, not by label, so one table serves
/// both.
const NamedAxis kPadAxes[] = {
    {"Horizontal", {Key::LeftStickLeft}, {Key::LeftStickRight}},
    {"Vertical", {Key::LeftStickDown}, {Key::LeftStickUp}},
    {"MouseX", {Key::RightStickLeft}, {Key::RightStickRight}},
    {"MouseY", {Key::RightStickDown}, {Key::RightStickUp}},
    {"TriggerLeft", {}, {Key::PadLeftTrigger}},
    {"TriggerRight", {}, {Key::PadRightTrigger}},
    {"DPadHorizontal", {Key::PadLeft}, {Key::PadRight}},
    {"DPadVertical", {Key::PadDown}, {Key::PadUp}},
    {"A", {}, {Key::PadA}},
    {"B", {}, {Key::PadB}},
    {"X", {}, {Key::PadX}},
    {"Y", {}, {Key::PadY}},
    {"LB", {}, {Key::PadLeftBumper}},
    {"RB", {}, {Key::PadRightBumper}},
    {"Back", {}, {Key::PadBack}},
    {"ClickLeft", {}, {Key::PadLeftClick}},
    {"ClickRight", {}, {Key::PadRightClick}},
};

const NamedAxis& FindAxis(std::string_view name) {
  static const NamedAxis kNone{};
  const auto find = [&](std::span<const NamedAxis> axes) -> const NamedAxis& {
    for (const NamedAxis& axis : axes)
      if (axis.name == name) return axis;
    return kNone;
  };
  for (const std::string_view family : {"Xbox_", "PS4_"})
    if (name.starts_with(family)) {
      name.remove_prefix(family.size());
      return find(kPadAxes);
    }
  return find(kAxes);
}

TouchPhase PhaseAfter(InputEvent::Kind kind) {
  switch (kind) {
    case InputEvent::PointerMove: return TouchPhase::Moved;
    case InputEvent::PointerUp: return TouchPhase::Ended;
    default: return TouchPhase::Canceled;
  }
}

}  // namespace

void Input::FeedKey(Key key, float value) {
  if (key == Key::None) return;
  InputEvent event;
  event.key = key;
  event.value = value;
  Feed(std::move(event));
}

void Input::FeedPointer(InputEvent::Kind kind, Vec2 position, int pointer) {
  InputEvent event;
  event.kind = kind;
  event.pointer = pointer;
  event.position = position;
  Feed(event);
}

void Input::FeedText(std::string text) {
  InputEvent event;
  event.kind = InputEvent::Text;
  event.text = std::move(text);
  Feed(std::move(event));
}

void Input::ReleaseAll() {
  for (size_t i = 0; i < keys_.size(); ++i)
    if (keys_[i].value > 0 && static_cast<Key>(i) != Key::MouseLeft) FeedKey(static_cast<Key>(i), 0);
  if (IsHeld(Key::MouseLeft) && touches_.empty()) FeedPointer(InputEvent::PointerCancel, mouse_);
  for (const Touch& touch : touches_) FeedPointer(InputEvent::PointerCancel, touch.position, touch.pointer);
}

void Input::BeginFrame() {
  for (State& key : keys_) key = {.value = key.value};
  wheel_ = 0;
  std::erase_if(touches_, [](const Touch& touch) { return touch.phase >= TouchPhase::Ended; });
  for (Touch& touch : touches_) {
    touch.phase = TouchPhase::Stationary;
    touch.moved = {};
    touch.seconds += world_.RealDelta();
  }
  for (const InputEvent& event : std::exchange(deferred_, {})) ApplyTouch(event);
  events_.clear();
  events_.swap(queued_);
  for (const InputEvent& event : events_) Apply(event);
}

void Input::Apply(const InputEvent& event) {
  switch (event.kind) {
    case InputEvent::KeyChange: return Set(event.key, event.value);
    case InputEvent::Wheel: wheel_ += event.position.y; return;
    case InputEvent::Text: return;
    default: break;
  }
  if (event.pointer != InputEvent::kMouse) ApplyTouch(event);
  const bool isPrimary = touches_.empty() || touches_.front().pointer == event.pointer;
  if (!isPrimary) return;
  if (event.kind != InputEvent::PointerCancel) mouse_ = event.position;
  if (event.kind != InputEvent::PointerMove) Set(Key::MouseLeft, event.kind == InputEvent::PointerDown);
}

void Input::ApplyTouch(const InputEvent& event) {
  const auto touch = std::ranges::find(touches_, event.pointer, &Touch::pointer);
  if (event.kind == InputEvent::PointerDown) {
    hasTouchScreen = true;
    if (touch != touches_.end()) touches_.erase(touch);
    touches_.push_back({event.pointer, TouchPhase::Began, event.position, {}, 0});
    return;
  }
  if (touch == touches_.end()) return;
  if (touch->phase == TouchPhase::Began) {
    if (event.kind != InputEvent::PointerMove) deferred_.push_back(event);
  } else {
    touch->phase = PhaseAfter(event.kind);
  }
  if (event.kind == InputEvent::PointerCancel) return;
  touch->moved += event.position - touch->position;
  touch->position = event.position;
  touch->seconds = world_.RealDelta();
}

void Input::Set(Key key, float value) {
  State& state = keys_[Index(key)];
  if (value > 0 && state.value == 0) state.wentDown = true;
  if (value == 0 && state.value > 0) state.wentUp = true;
  state.value = value;
}

float Input::Axis(std::string_view name) const {
  constexpr float kValuePerNotch = 0.1f;
  if (name == "Mouse ScrollWheel") return wheel_ * kValuePerNotch;
  const NamedAxis& axis = FindAxis(name);
  float value = 0;
  for (const Key key : axis.positive) value += Value(key);
  for (const Key key : axis.negative) value -= Value(key);
  return std::clamp(value, -1.0f, 1.0f);
}

bool Input::WentDown(std::string_view name) const {
  const NamedAxis& axis = FindAxis(name);
  const auto pressed = [this](Key key) { return WentDown(key); };
  return std::ranges::any_of(axis.positive, pressed) || std::ranges::any_of(axis.negative, pressed);
}

bool Input::WentUp(std::string_view name) const {
  const NamedAxis& axis = FindAxis(name);
  const auto released = [this](Key key) { return WentUp(key); };
  return std::ranges::any_of(axis.positive, released) || std::ranges::any_of(axis.negative, released);
}

}  // namespace engine
