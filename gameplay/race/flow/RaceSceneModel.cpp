/*
 * Keeps the state that the parts of a race share: the phase, the chosen car, the player's vehicle
 * with its components, its camera and the collision count. SetPlayerVehicle has to come before
 * SetQVCCamera, which aims the camera at that vehicle. Lap and time aren't stored here but worked
 * out on each call from the core of the player's driver.
 */
#include "gameplay/race/flow/RaceSceneModel.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/controls/VehicleControlsModel.hpp"
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"

namespace gameplay {

void RaceSceneModel::ChangeState(RaceSceneState state) {
  framework::LogUtils::Info(static_cast<int>(CurrentState), "->", static_cast<int>(state));
  CurrentState = state;
}

void RaceSceneModel::Flush() {
  CurrentRaceCollisionCount = 0;
}

void RaceSceneModel::SetDrivingVehicleConfig(const records::VehicleConfig* car) {
  CurrentDrivingVehicleConfig = car;
  CurrentDrivingVehiclePerformanceConfig =
      car ? framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(car->id()) : nullptr;
}

// The core counts laps from 0, so its lap 0 is shown as 1. A result of 0 means that there is no
// player's car.
int RaceSceneModel::CurrentLap() const {
  return PlayerQVAIMain ? PlayerQVAIMain->qvaiCore.lap + 1 : 0;
}

// Is 0 until the car is released and stands still once the race has ended. In between it adds the
// running lap: 62 s in finished laps and a lap begun at 100 s give 72.5 s at 110.5 s.
float RaceSceneModel::CurrentTimer() const {
  if (!PlayerQVAIMain || PlayerQVAIMain->IsHeldAtStart()) return 0;
  const vehicle_sim::QVAICore& core = PlayerQVAIMain->qvaiCore;
  if (core.raceEnded) return core.totalPassedLapTime;
  // Not lapTime: in the step that crosses the line it still holds the lap that the total already includes.
  return core.totalPassedLapTime + static_cast<float>(framework::GameWorld().Time() - core.startLapTime);
}

void RaceSceneModel::SetPlayerVehicle(engine::Object& car) {
  PlayerVehicle = car;
  PlayerQVCMain = car.Find<vehicle_sim::QVC_Main>(engine::Search::Children, true);
  PlayerQVAIMain = car.Get<vehicle_sim::QVAI_Main>();
  OdometerPart = car.Get<VehicleOdometerPart>();
  for (auto* sound : car.FindAll<vehicle_view::LayeredEngineSound>(engine::Search::Children, true)) {
    if (sound->isInterior)
      InteriorEngineSound = sound;
    else
      ExteriorEngineSound = sound;
  }
  // Comes last because it needs both sounds; if either is missing, it changes nothing.
  ChangeEngineSoundReverb(DefaultReverbPreset);
}

void RaceSceneModel::DestroyPlayerVehicle() {
  if (PlayerVehicle) framework::GameWorld().Destroy(*PlayerVehicle);
}

// Compares the body's object, not the collider's own, so colliders on the car's child objects
// count too. A collider without a body never belongs to the car.
bool RaceSceneModel::IsColliderFromPlayerVehicle(const engine::Collider& collider) const {
  const engine::Body* body = collider.GetBody();  // not that of an ejected driver
  return body && &body->GetObject() == PlayerVehicle.Get();
}

void RaceSceneModel::ChangeEngineSoundReverb(engine::ReverbPreset preset) {
  if (!ExteriorEngineSound || !InteriorEngineSound) return;
  ExteriorEngineSound->reverbZoneSetting = preset;
  InteriorEngineSound->reverbZoneSetting = preset;
}

void RaceSceneModel::AppendCollisionCount() {
  constexpr double kMinInterval = 2;  // s
  const double now = framework::GameWorld().Time();
  // The interval runs from the last counted hit, and ignored ones don't prolong it: of hits at 10,
  // 11 and 12.5 s the first and third count. Scraping along a wall thus doesn't add one per
  // contact.
  if (now < nextCollisionTime_) return;
  ++CurrentRaceCollisionCount;
  nextCollisionTime_ = now + kMinInterval;
}

// Needs the camera, so it may be called only after SetQVCCamera.
void RaceSceneModel::SaveCameraType() const {
  framework::CloudSaveManager::Instance().SetInt(framework::CloudSaveKey::DashboardCameraIndex,
                                                 static_cast<int>(PlayerQVCCamera->currentCameraType));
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
  // The saved number may name a view that isn't for driving or that this camera has none of; then
  // the third-person view is taken.
  const bool isUsable = IsForDriving(saved) && camera.CountOf(saved) > 0;
  camera.SelectCameraType(isUsable ? saved : Camera_Type::THIRD_PERSON, 0);
  camera.SetCurrentVehicleCameraIndex(camera.currentCameraType);
  PlayerCameraAudioListener = camera.GetObject().Find<engine::AudioListener>(engine::Search::Children, true);
  // Sent last, so that receivers find the view chosen and the audio listener looked up.
  framework::Send(framework::ModuleMessageID::PlayerQVCCameraSetFinish);
}

}  // namespace gameplay
