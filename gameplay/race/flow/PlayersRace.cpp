#include "gameplay/race/flow/PlayersRace.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/race/controls/VehicleControlsModel.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

vehicle_sim::RaceGame::Controls PlayersRace::VehicleControls() const {
  const VehicleControlsModel& player = VehicleControlsModel::Instance();
  return {player.ThrottleInput(), player.BrakeInput(),     player.LeftInput(),
          player.RightInput(),    player.HandBrakeInput(), player.BoostInput()};
}

void PlayersRace::RaceReadyPanel_Refresh(vehicle_sim::SemaphoreStatus status) {
  if (RaceSceneModel::Instance().CurrentState == RaceSceneState::NotInScene) return;  // the track is being left
  framework::Send(framework::PanelMessageID::RaceReadyPanel_Refresh, status);
}

void PlayersRace::RaceStart() {
  RaceManager::Instance().ClearResults();
  RaceSceneSystem::Instance().RaceStart();
}

void PlayersRace::OnPlayerCollision() {
  RaceSceneModel::Instance().AppendCollisionCount();
}

void PlayersRace::OnPlayerIncrementalLap() {
  const auto* simulation = RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>();
  if (simulation && simulation->FinishLine) simulation->FinishLine->OnPlayerIncrementalLap();
}

void PlayersRace::OneQVAIFinishRace(vehicle_sim::QVAI_Main& driver) {
  RaceManager::Instance().OneQVAIFinishRace(driver);
}

}  // namespace gameplay
