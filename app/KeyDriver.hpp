#pragma once
#include "engine/input/Key.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace app {

/// A bot that drives the player's car by pressing the four arrow keys, for tests and screenshots.
class KeyDriver {
 public:
  void Look();   ///< call before each frame
  void LetGo();  ///< releases all keys

 private:
  float Bend(const vehicle_sim::QVAI_WaypointInstance& road, size_t at) const;
  float SpeedNow(const vehicle_sim::QVAI_WaypointInstance& road) const;
  float Steering(const vehicle_sim::QVAI_WaypointInstance& road, const vehicle_sim::QVC_Main& car, float speed) const;
  void Press(engine::Key key, bool down);

  size_t next_ = 0;     ///< the waypoint reached
  double lastTap_ = 0;  ///< s
};

}  // namespace app
