#pragma once
#include "engine/objects/World.hpp"

namespace framework {

/// Turns its object clockwise on the screen, in the game's time.
class UIRotateSelf : public engine::Component {
 public:
  FIELDS(UIRotateSelf)
  FIELD(float, rotateSpeed, 1);  ///< turns a second

  void Frame() override {
    const float turn = -360 * rotateSpeed * GetWorld().Delta();
    GetObject().SetLocalRotation(GetObject().LocalRotation() * engine::Quat::Euler(0, 0, turn));
  }
};

}  // namespace framework
