#pragma once
#include "engine/objects/World.hpp"

namespace framework {

/// Rotates its object clockwise on the screen, in game time.
class UIRotateSelf : public engine::Component {
 public:
  FIELDS(UIRotateSelf)
  FIELD(float, rotateSpeed, 1);  ///< revolutions per second

  void Frame() override {
    const float angle = -360 * rotateSpeed * GetWorld().Delta();
    GetObject().SetLocalRotation(GetObject().LocalRotation() * engine::Quat::Euler(0, 0, angle));
  }
};

}  // namespace framework
