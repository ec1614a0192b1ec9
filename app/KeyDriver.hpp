#pragma once
#include <optional>

#include "vehicle_sim/race/PlayerBot.hpp"

namespace app {

/// Lets a PlayerBot drive the player's car by feeding key events to the game, for scripted flows and screenshots.
class KeyDriver {
 public:
  /// Call before each frame. `style` names one of PlayerBot::Styles; returns false when there is no such style.
  bool Update(std::string_view style = "clean");
  void ReleaseKeys();

 private:
  engine::Ref<vehicle_sim::QVAI_Main> driver_;  ///< of the car that bot_ drives
  std::optional<vehicle_sim::PlayerBot> bot_;
};

}  // namespace app
