#pragma once
#include <string>

#include "engine/input/Key.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// A device-independent input event. The comment on each kind lists the fields that it uses.
struct InputEvent {
  enum Kind : uint8_t {
    KeyChange,      ///< key, value; includes key repeats, for input fields
    Text,           ///< text, as typed
    PointerDown,    ///< a press; pointer, position
    PointerMove,    ///< also without a press: a mouse that hovers; pointer, position
    PointerUp,      ///< a release; pointer, position
    PointerCancel,  ///< pointer; the system cancelled the touch
    Wheel           ///< position: notches to the right and up
  };
  static constexpr int kMouse = 0;  ///< the pointer ID of the left mouse button; fingers count from 1

  Kind kind = KeyChange;
  Key key = Key::None;
  float value = 0;  ///< 1 pressed, 0 released, in between for triggers and sticks
  int pointer = kMouse;
  Vec2 position;  ///< pixels from the lower left corner of the screen
  std::string text;
};

}  // namespace engine
