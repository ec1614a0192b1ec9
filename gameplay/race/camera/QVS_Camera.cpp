// Binding the camera to a car, and its per-frame update.
#include "gameplay/race/camera/QVS_Camera.hpp"

#include "engine/core/Log.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/PostEffects.hpp"

namespace gameplay {

using engine::Search;
using vehicle_sim::Ease;
using vehicle_sim::QVAI_Main;
using vehicle_sim::QVC_Main;

void QVS_Camera::Wake() {
  kit_.emplace(GetWorld().Get<engine::Resources>());
}

void QVS_Camera::Start() {
  if (rigidbodyPlayerGeneric_) return;  // whoever made it has bound it, and chosen the view
  SetCameraStatus();
  Init(true);
}

// ---- its car ----

template <class Mount>
static std::vector<engine::Ref<Mount>> MountsOf(const QVC_Main* car) {
  if (!car) return {};
  const std::vector<Mount*> found = car->GetObject().FindAll<Mount>(Search::Children);
  return {found.begin(), found.end()};
}

void QVS_Camera::Init(bool firstActivation) {
  engine::World& world = GetWorld();
  if (qvs_thirdPersonCameras.empty()) qvs_thirdPersonCameras.resize(2);
  if (!qvai_sceneManager_) qvai_sceneManager_ = world.Find<vehicle_sim::QVAI_SceneManager>(true);
  if (!goVehicleTarget) {
    if (!qvcCanvasSceneManager) qvcCanvasSceneManager = world.Find<vehicle_sim::QVC_CanvasSceneManager>(true);
    const QVC_Main* car = world.Find<QVC_Main>();
    if (!car) return;
    goVehicleTarget = car->GetObject();
    engine::LogInfo("Camera linked to " + goVehicleTarget->name);
  }

  if (firstActivation) {
    currentCameraType = kit_->cameras->startCameraType;
    SetTVCameraActive(qvai_sceneManager_ && qvai_sceneManager_->Rules().tvCameraStartActive);
  }
  thirdPersonCameraIndex = 0;
  firstPersonCameraIndex = 0;
  externalFixedCameraIndex = 0;
  externalFloatingCameraIndex = 0;
  tvCameraIndex = 0;

  pivot_ = GetObject().Find("Pivot");
  activeCamera = GetObject().Find<engine::Camera>(Search::Children, true);
  rigidbodyPlayerGeneric_ = goVehicleTarget->Find<engine::Body>(Search::Children);
  qvcMainPlayer = goVehicleTarget->Find<QVC_Main>(Search::Children);
  qvs_firstPersonCameras_ = MountsOf<QVS_FirstPersonCamera>(qvcMainPlayer.Get());
  qvs_externalFixedCameras_ = MountsOf<QVS_ExternalFixedCamera>(qvcMainPlayer.Get());
  GetTVCamerasCameras();

  SetVehicleAsPlayer();
  SetCurrentCameraIndex(currentCameraType);
  ResetCamera();
  vehiclePosition_ = BoundCenter();
  SetInternalExternalStatus();
}

void QVS_Camera::RemoveTarget() {
  Detach();
  qvcMainPlayer = {};
  goVehicleTarget = {};
  rigidbodyPlayerGeneric_ = {};
}

void QVS_Camera::SetVehicleAsPlayer() {
  QVAI_Main* driver = goVehicleTarget ? goVehicleTarget->Get<QVAI_Main>() : nullptr;
  if (!driver || !driver->qvaiWaypointManager) return;
  driver->showArrows = false;
  driver->qvaiWaypointManager->showArrows = false;
  driver->qvaiWaypointManager->ShowArrowsStatus(static_cast<size_t>(driver->qvaiCore.instanceIndex));
}

// ---- each frame ----

void QVS_Camera::Frame() {
  constexpr float kKphPerMps = 3.6f;
  constexpr float kSpeedRate = 5;  // per second
  if (!HasTarget()) return;
  const engine::Vec3& velocity = rigidbodyPlayerGeneric_->velocity;
  const float speed = qvcMainPlayer ? qvcMainPlayer->genericSpeed_ms : velocity.Length();
  Ease(speedKph_, speed * kKphPerMps, kSpeedRate * GetWorld().Delta());
  velocityPlayer_ = goVehicleTarget->Rotation().Inverse() * velocity;

  const auto sign = [](auto value) { return (value > 0) - (value < 0); };
  if (qvcMainPlayer)
    targetDirection_ = sign(qvcMainPlayer->currentGear);
  else
    targetDirection_ = speed < 1 ? 1 : sign(velocityPlayer_.z);

  if (!GetTVCameraActive()) {
    SetFiledOfView();
  } else if (qvcTVCameraContainers_.empty()) {
    qvai_sceneManager_->ToggleTVCamera();
  } else if (!MountAt(qvcTVCameraContainers_, tvCameraIndex)) {
    tvCameraIndex = 0;
    SkipCamera(1);
  }
}

void QVS_Camera::SetFiledOfView() {
  constexpr float kBoostWidens = 15;  // degrees
  constexpr float kRate = 5;          // per second
  constexpr float kDetachedRate = 0.75f;
  constexpr float kDetachedZoom = 0.75f;  // of the field of view, with the car far away
  constexpr float kNearbyWidens = 100;    // degrees, with the car at the lens
  const bool boosted = isBoosting && isBoosting();
  const float wanted = targetFieldOfViewSpeed_ + (boosted ? kBoostWidens : 0);
  const float seconds = GetWorld().Delta();
  if (currentCameraType < Camera_Type::DETACHED_FIXED) return Ease(activeCamera->fieldOfView, wanted, kRate * seconds);
  // A detached camera zooms in on the car that drives away.
  const float distance = Distance(goVehicleTarget->Position(), GetObject().Position());
  Ease(activeCamera->fieldOfView, kDetachedZoom * wanted + kNearbyWidens / (distance + 1), kDetachedRate * seconds);
}

void QVS_Camera::AfterFrame() {
  if (!HasTarget() || !goVehicleTarget->IsActive()) return;
  if (last_ != *this || lastTVCameraActive_ != GetTVCameraActive())
    ResetCamera();
  else
    UpdateView();
  ReadInputs();
}

void QVS_Camera::UpdateView() {
  if (!GetTVCameraActive()) return IsOffered(currentCameraType) ? UpdateVehicleView() : SkipCamera(1);
  if (!AreTVCamerasOffered()) {
    SetTVCameraActive(false);
    return SkipCamera(1);
  }
  if (const auto shot = CurrentTVShot(); shot && tvView_.Update(*shot)) NotifyCut();
}

void QVS_Camera::UpdateVehicleView() {
  const auto update = [this](auto* view, auto method, int& index) {
    if (view) return (this->*method)(*view);
    index = 0;
    ChangeCamera(1);
  };
  switch (currentCameraType) {
    case Camera_Type::THIRD_PERSON:
      update(RecordAt(qvs_thirdPersonCameras, thirdPersonCameraIndex), &QVS_Camera::UpdateThirdPerson,
             thirdPersonCameraIndex);
      return UpdateDrag();
    case Camera_Type::FIRST_PERSON:
      update(MountAt(qvs_firstPersonCameras_, firstPersonCameraIndex), &QVS_Camera::UpdateFirstPerson,
             firstPersonCameraIndex);
      return UpdateDrag();
    case Camera_Type::EXTERNAL_FIXED:
      return update(MountAt(qvs_externalFixedCameras_, externalFixedCameraIndex), &QVS_Camera::UpdateExternalFixed,
                    externalFixedCameraIndex);
    case Camera_Type::EXTERNAL_FLOATING:
      return update(RecordAt(qvc_externalFloatingCameras, externalFloatingCameraIndex),
                    &QVS_Camera::UpdateExternalFloating, externalFloatingCameraIndex);
    case Camera_Type::DETACHED_FIXED_ORIENTED: return GetObject().LookAt(BoundCenter());
    case Camera_Type::DETACHED_FIXED: return;
  }
}

std::optional<TVView::Shot> QVS_Camera::CurrentTVShot() {
  constexpr float kDefaultReferenceKph = 150;
  vehicle_sim::QVAI_TVCameraContainer* group = MountAt(qvcTVCameraContainers_, tvCameraIndex);
  if (!group) return {};
  std::erase_if(group->tvCameras, [](const auto& post) { return !post; });
  if (group->tvCameras.empty()) return {};
  engine::Object* leader = group->qvcTVCamera.lookAtPlayer ? nullptr : tvView_.GetFirstVehicle(*qvai_sceneManager_);
  engine::Object& car = leader ? *leader : *goVehicleTarget;
  const float referenceKph = qvcMainPlayer ? qvcMainPlayer->qvcVS.maximumSpeed_kph / 2 : kDefaultReferenceKph;
  return TVView::Shot{.root = GetObject(),
                      .camera = *activeCamera,
                      .group = *group,
                      .car = car,
                      .aimPoint = car.ToWorld(kBoundCenter),
                      .speedFraction = std::abs(speedKph_) / referenceKph,
                      .transparentLayer = kit_->layers->layerTrigger};
}

void QVS_Camera::NotifyCut() {
  if (auto* effects = activeCamera->GetObject().Get<engine::PostEffects>()) effects->ResetHistory();
}

float QVS_Camera::SpeedFieldOfView(float atRest, float atSpeed) const {
  constexpr float kExtraFov = 5;  // degrees
  constexpr float kMaxFovSpeedKph = 150;
  return engine::Lerp(atRest, atSpeed, std::abs(speedKph_) / kMaxFovSpeedKph) + kExtraFov;
}

float QVS_Camera::GyroTilt() const {
  if (!qvcMainPlayer) return 0;
  const auto* canvas = qvcMainPlayer->qvcCanvasSceneManager.Get();
  return qvcMainPlayer->qvcVS.gyroInput * (canvas ? canvas->settings->gyroAngleAmplifier : 1);
}

}  // namespace gameplay
