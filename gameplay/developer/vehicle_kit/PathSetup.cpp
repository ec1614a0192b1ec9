/*
 * Switches a scene from racing to driving a new path: race control goes off, then the set-up car
 * comes on. SetManagerStatus() with true restores the race objects only; the path flags and the
 * car stay as they are.
 */
#include "gameplay/developer/vehicle_kit/PathSetup.hpp"

#include "gameplay/developer/vehicle_kit/KitDemos.hpp"

namespace gameplay {

void SetManagerStatus(engine::World& world, bool status) {
  // The search has to include inactive objects, or a race once switched off could never be found
  // again.
  for (auto* race : world.FindAll<vehicle_sim::QVAI_SceneManager>(true)) race->GetObject().SetActive(status);
  if (auto* demo = world.Find<QVAI_DemoManager>(true)) demo->GetObject().SetActive(status);
}

void EnablePathWaypointSetup(vehicle_sim::QVAI_WaypointManager& paths, bool isRaceTrack) {
  paths.activeManualPathWaypointSetup = true;
  paths.isRaceTrackSetup = isRaceTrack;
  SetManagerStatus(paths.GetWorld(), false);
  if (!paths.qvaiPathSetupVehicle) return;
  if (auto* driver = paths.qvaiPathSetupVehicle->Get<vehicle_sim::QVAI_Main>()) {
    vehicle_sim::QVAICore_VehicleSettings& settings = driver->qvaiCore.qvaiVS;
    settings.maximumPilotSteeringAI = settings.maximumPilotThrottleAI = false;
    settings.steeringDrivingLevelHelp = settings.throttleBrakeDrivingLevelHelp = 0;
  }
  // Activated last, so that its manual settings are already in place.
  paths.qvaiPathSetupVehicle->SetActive(true);
}

}  // namespace gameplay
