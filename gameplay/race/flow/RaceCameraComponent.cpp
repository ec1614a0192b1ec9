#include "gameplay/race/flow/RaceCameraComponent.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

namespace {

engine::PostEffects::SharpBox SharpBoxOf(const vehicle_sim::QVC_Main& car) {
  constexpr engine::Vec3 kMargin{0.2f, 0.2f, 0.2f};  // m, for mirrors, wheels and wings
  constexpr float kGroundClearance = 0.1f;           // m; the road below the car must blur
  const engine::Vec3 halfExtents = car.vehicleExtents + kMargin;
  return {car.GetObject(), engine::Vec3::kUp * (halfExtents.y + kGroundClearance), halfExtents};
}

}  // namespace

void RaceCameraComponent::InitEntity() {
  const std::string path = framework::PrefabPathConst::RaceCameraEntity;
  RaceSceneModel& race = RaceSceneModel::Instance();
  if (!race.PlayerVehicle) return;  // the race was aborted
  const auto prefab = framework::ResourcesManager::Instance().Load(path);
  if (!prefab) return RaceSceneSystem::Instance().AbortRace("There is no " + path);

  qvsCamera = framework::GameWorld().Copy(prefab->Root()).Find<QVS_Camera>(engine::Search::Children, true);
  for (QVS_ThirdPersonCamera& view : qvsCamera->qvs_thirdPersonCameras)
    view.height = race.CurrentDrivingVehicleConfig->cameraheight();
  const RaceQVCComponent& simulation = *RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>();
  simulation.QVAISceneManager->qvsCamera = qvsCamera->GetObject();
  qvsCamera->qvcCanvasSceneManager = simulation.QVCCanvasSceneManager;
  qvsCamera->enableKeyboardInputs = race.IsOffline;
  race.SetQVCCamera(*qvsCamera);

  effects_ = qvsCamera->activeCamera->GetObject().Get<engine::PostEffects>();
  for (auto* car : framework::GameWorld().FindAll<vehicle_sim::QVC_Main>(true))
    effects_->sharpBoxes.push_back(SharpBoxOf(*car));
  framework::Listen<&RaceCameraComponent::RefreshQualitySetting>(framework::CoreMessageID::SettingChanged, this);
  RefreshQualitySetting();
}

void RaceCameraComponent::RefreshQualitySetting(const framework::MessageParams&) {
  if (!effects_) return;
  const SettingConfig& settings = SettingModel::Instance().Config;
  effects_->motionBlur = static_cast<engine::PostEffects::Quality>(settings.MotionBlurQuality);
  effects_->ambientOcclusion = static_cast<engine::PostEffects::Quality>(settings.ShadowQuality);
}

}  // namespace gameplay
