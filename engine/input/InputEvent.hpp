#pragma once
#include <string>

#include "engine/input/Key.hpp"
#include "engine/math/Vec.hpp"

namespace engine {

/// One thing that the player did.
struct InputEvent {
  enum Kind : uint8_t {
    KeyChange,      ///< key, value; a held key of the keyboard sends more of them, for text fields
    Text,           ///< text, as typed
    PointerDown,    ///< pointer, position
    PointerMove,    ///< pointer, position
    PointerUp,      ///< pointer, position
    PointerCancel,  ///< pointer; the device took the touch for something else
    Wheel           ///< position: notches to the right and up
  };
  static constexpr int kMouse = 0;  ///< the pointer of its left button; fingers count from 1

  Kind kind = KeyChange;
  Key key = Key::None;
  float value = 0;  ///< 1 pressed, 0 released, between them for triggers and sticks
  int pointer = kMouse;
  Vec2 position;  ///< pixels from the lower left corner of the screen
  std::string text;
};

}  // namespace engine
