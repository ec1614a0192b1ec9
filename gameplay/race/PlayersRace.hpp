#pragma once
#include "vehicle_sim/race/RaceGame.hpp"

namespace gameplay {

/// What race control asks the game, and tells it.
class PlayersRace : public vehicle_sim::RaceGame {
 public:
  Controls VehicleControls() const override;
  void RaceReadyPanel_Refresh(vehicle_sim::SemaphoreStatus status) override;
  void RaceStart() override;
};

}  // namespace gameplay
