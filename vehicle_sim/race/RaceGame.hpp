#pragma once
#include <string>

namespace vehicle_sim {

class QVAI_Main;

/// The five lamps before a race. With each change the game shows what follows: a number, or "START!" for End.
enum class SemaphoreStatus { Start, L1, L2, L3, L4, L5, End };

/// The game around a race: a service of the world. Without it a race runs all the same.
class RaceGame {
 public:
  virtual ~RaceGame() = default;

  /// What the player does, each 0 to 1.
  struct Controls {
    float throttle = 0, brake = 0, left = 0, right = 0, handBrake = 0, boost = 0;
  };
  virtual Controls VehicleControls() const { return {}; }

  virtual void LogInfo(const std::string& /*line*/) {}  ///< for developers
  virtual void RaceReadyPanel_Refresh(SemaphoreStatus /*status*/) {}
  virtual void RaceStart() {}                    ///< the lights went out
  virtual void OnPlayerCollision() {}            ///< the player's car touched anything but the road
  virtual void OnPlayerIncrementalLap() {}       ///< the player crossed the line
  virtual void OneQVAIFinishRace(QVAI_Main&) {}  ///< its last lap is complete
};

}  // namespace vehicle_sim
