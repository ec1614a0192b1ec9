#pragma once
#include <algorithm>

#include "engine/input/Input.hpp"
#include "gameplay/base/device_input/InputComponents.hpp"

namespace gameplay {

/// For a popup during which the race goes on: arrows and D-pad move its focus, but the stick only steers the car.
class RaceArrowInputComponent : public PopupArrowInputComponent {
 public:
  FIELDS_FROM(RaceArrowInputComponent, PopupArrowInputComponent)

  bool CanHandle(Action action) override {
    using engine::Key;
    const engine::Input& input = GetWorld().Get<engine::Input>();
    const Key arrows[] = {Key::UpArrow, Key::DownArrow, Key::LeftArrow, Key::RightArrow,
                          Key::PadUp,   Key::PadDown,   Key::PadLeft,   Key::PadRight};
    const bool isArrow = std::ranges::any_of(arrows, [&input](Key key) { return input.IsHeld(key); });
    return isArrow && PopupArrowInputComponent::CanHandle(action);
  }
};

}  // namespace gameplay
