#include "gameplay/race/PlayersRace.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/race/RaceSceneModel.hpp"
#include "gameplay/race/VehicleControlsModel.hpp"

namespace gameplay {

vehicle_sim::RaceGame::Controls PlayersRace::VehicleControls() const {
  const VehicleControlsModel& player = VehicleControlsModel::Instance();
  return {player.ThrottleInput(), player.BrakeInput(),     player.LeftInput(),
          player.RightInput(),    player.HandBrakeInput(), player.BoostInput()};
}

void PlayersRace::RaceReadyPanel_Refresh(vehicle_sim::SemaphoreStatus status) {
  framework::Send(framework::PanelMessageID::RaceReadyPanel_Refresh, status);
}

void PlayersRace::RaceStart() {
  RaceSceneModel& race = RaceSceneModel::Instance();
  race.ChangeState(RaceSceneState::Racing);
  if (race.PlayerQVCMain && !race.PlayerQVCMain->automaticGear) race.PlayerQVCMain->ToggleAutomaticGear();
}

}  // namespace gameplay
