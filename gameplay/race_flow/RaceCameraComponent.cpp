/*
 * Builds the race camera from its prefab and links it with the running simulation. Without a
 * player vehicle nothing is created, and a missing prefab aborts the race. RaceQVCComponent must
 * already be among the scene system's components, as camera and simulation get references to each
 * other here.
 */
#include "gameplay/race_flow/RaceCameraComponent.hpp"

#include "framework/ResourcesManager.hpp"
#include "gameplay/race/RaceSceneModel.hpp"
#include "gameplay/race_flow/RaceQVCComponent.hpp"
#include "gameplay/race_flow/RaceSceneSystem.hpp"

namespace gameplay {

void RaceCameraComponent::InitEntity() {
  const std::string path = "Prefabs/GameSystem/RaceSceneCommonComponent/RaceCameraComponent/RaceCameraEntity";
  RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.PlayerVehicle) return;  // the race was aborted
  const auto prefab = framework::ResourcesManager::Instance().Load(path);
  if (!prefab) return RaceSceneSystem::Instance().AbortRace("There is no " + path);

  qvsCamera = framework::GameWorld().Copy(prefab->Root()).Find<QVS_Camera>(engine::Search::Children, true);
  // Each third-person view takes its height from the config of the driven vehicle, whatever the
  // prefab says.
  for (QVS_ThirdPersonCamera& view : qvsCamera->qvs_thirdPersonCameras)
    view.height = race.CurrentDrivingVehicleConfig->cameraheight();
  const RaceQVCComponent& simulation = *RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>();
  simulation.QVAISceneManager->qvsCamera = qvsCamera->GetObject();
  qvsCamera->qvcCanvasSceneManager = simulation.QVCCanvasSceneManager;
  qvsCamera->enableKeyboardInputs = race.IsOffline;
  race.SetQVCCamera(*qvsCamera);
}

}  // namespace gameplay
