#pragma once
#include <string>

namespace vehicle_sim {

class QVAI_Main;

/// Phases of the five start lights. On each change the game shows a countdown number, or "START!" for End.
enum class SemaphoreStatus { Start, L1, L2, L3, L4, L5, End };

/// Callbacks from a race to the game. An optional world service.
class RaceGame {
 public:
  virtual ~RaceGame() = default;

  /// Player input, each 0 to 1.
  struct Controls {
    float throttle = 0;
    float brake = 0;
    float left = 0;
    float right = 0;
    float handBrake = 0;
    float boost = 0;
  };
  virtual Controls VehicleControls() const { return {}; }

  virtual void LogInfo(const std::string& /*line*/) {}  ///< developer log
  virtual void RaceReadyPanel_Refresh(SemaphoreStatus /*status*/) {}
  virtual void RaceStart() {}                    ///< the lights went out
  virtual void OnPlayerCollision() {}            ///< the player's car hit anything but the road
  virtual void OnPlayerIncrementalLap() {}       ///< the player crossed the line
  virtual void OneQVAIFinishRace(QVAI_Main&) {}  ///< a car completed its last lap
};

}  // namespace vehicle_sim
