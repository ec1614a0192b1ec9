#pragma once
#include "vehicle_sim/race/RaceGame.hpp"

namespace gameplay {

/// The game's side of race control: supplies the player's inputs and receives the race's events.
class PlayersRace : public vehicle_sim::RaceGame {
 public:
  Controls VehicleControls() const override;
  void RaceReadyPanel_Refresh(vehicle_sim::SemaphoreStatus status) override;
  void RaceStart() override;
};

}  // namespace gameplay
