#pragma once
#include "engine/input/Key.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace app {

/// Drives the player's car as a person with a keyboard does: looks at the road ahead, and presses and releases the four
/// arrow keys. For tests and pictures.
class KeyDriver {
 public:
  void Look();   ///< before each frame
  void LetGo();  ///< of all keys

 private:
  float Bend(const vehicle_sim::QVAI_WaypointInstance& road, size_t at) const;
  float SpeedNow(const vehicle_sim::QVAI_WaypointInstance& road) const;
  float Steering(const vehicle_sim::QVAI_WaypointInstance& road, const vehicle_sim::QVC_Main& car, float speed) const;
  void Press(engine::Key key, bool down);

  size_t next_ = 0;     ///< point of the road that the car has reached
  double lastTap_ = 0;  ///< s
};

}  // namespace app
