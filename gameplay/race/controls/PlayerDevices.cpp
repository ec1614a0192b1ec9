#include "gameplay/race/controls/PlayerDevices.hpp"

#include <algorithm>

#include "engine/ui/elements/Screen.hpp"

namespace gameplay {

using engine::Key;

namespace {

/// Key::None for a name that isn't a key's own, as those of gamepads.
Key FindKey(const std::string& name) {
  static constexpr auto kNames = NamesOf(Key{});
  const auto found = std::ranges::find(kNames, name, [](const char* key) { return std::string_view(key); });
  return found == kNames.end() ? Key::None : static_cast<Key>(found - kNames.begin());
}

}  // namespace

// What is typed into an input field isn't meant for the car.

bool PlayerDevices::IsHeld(const std::string& key) const {
  const Key known = FindKey(key);
  if (known == Key::None) return GetInput().Axis(key) > 0.5f;
  return GetInput().IsHeld(known) && !GetInput().textField;
}

bool PlayerDevices::WentDown(const std::string& key) const {
  const Key known = FindKey(key);
  if (known == Key::None) return GetInput().WentDown(key);
  return GetInput().WentDown(known) && !GetInput().textField;
}

bool PlayerDevices::WentUp(const std::string& key) const {
  const Key known = FindKey(key);
  return known != Key::None ? GetInput().WentUp(known) : GetInput().WentUp(key);
}

engine::Vec2 PlayerDevices::Pointer() const {
  return GetInput().MousePosition() / engine::Screen::Of(world_).size;
}

}  // namespace gameplay
