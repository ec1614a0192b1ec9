#include "gameplay/race/RaceSceneModel.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/race/HUDSpeedometerModel.hpp"
#include "gameplay/race/VehicleControlsModel.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"

namespace gameplay {

void RaceSceneModel::ChangeState(RaceSceneState state) {
  framework::LogUtils::Info(static_cast<int>(CurrentState), "->", static_cast<int>(state));
  CurrentState = state;
}

void RaceSceneModel::SetPlayerVehicle(engine::Object& car) {
  PlayerVehicle = car;
  PlayerQVCMain = car.Find<vehicle_sim::QVC_Main>(engine::Search::Children, true);
}

void RaceSceneModel::SetQVCCamera(QVS_Camera& camera) {
  using framework::CloudSaveKey;
  PlayerQVCCamera = camera;
  camera.goVehicleTarget = PlayerVehicle;
  camera.isBoosting = [] {
    return VehicleControlsModel::Instance().BoostInput() > 0 && HUDSpeedometerModel::Instance().NOSRemainPercent() > 0;
  };
  // Every car needs the camera as its audio listener, or opponents would be silent.
  for (auto* car : camera.GetWorld().FindAll<vehicle_sim::QVC_Main>(true)) car->activeQVSCamera = camera.GetObject();
  camera.Init(false);
  const auto saved =
      static_cast<Camera_Type>(framework::CloudSaveManager::Instance().GetInt(CloudSaveKey::DashboardCameraIndex));
  // A race must not start in a detached view.
  const bool follows = saved <= Camera_Type::EXTERNAL_FLOATING && camera.CountOf(saved) > 0;
  camera.SelectCameraType(follows ? saved : Camera_Type::THIRD_PERSON, 0);
  camera.SetCurrentVehicleCameraIndex(camera.currentCameraType);
  framework::Send(framework::ModuleMessageID::PlayerQVCCameraSetFinish);
}

}  // namespace gameplay
