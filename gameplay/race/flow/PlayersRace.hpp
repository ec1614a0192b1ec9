#pragma once
#include "vehicle_sim/common/RaceGame.hpp"

namespace gameplay {

/// The game's side of race control: supplies the player's inputs and passes the race's events on.
class PlayersRace : public vehicle_sim::RaceGame {
 public:
  Controls VehicleControls() const override;
  void RaceReadyPanel_Refresh(vehicle_sim::SemaphoreStatus status) override;
  void RaceStart() override;
  void OnPlayerCollision() override;
  void OnPlayerIncrementalLap() override;
  void OneQVAIFinishRace(vehicle_sim::QVAI_Main& driver) override;
};

}  // namespace gameplay
