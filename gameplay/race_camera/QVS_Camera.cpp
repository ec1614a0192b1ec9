// Binding the camera to a car, and its per-frame update.
#include "gameplay/race_camera/QVS_Camera.hpp"

#include "engine/core/Log.hpp"

namespace gameplay {

using engine::Search;
using vehicle_sim::Ease;
using vehicle_sim::QVAI_Main;
using vehicle_sim::QVC_Main;

// Init reads the start view from kit_ on the first activation, so it has to be filled before that.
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
  // Without a car there are no mounts, and the caller gets an empty list rather than a null
  // access.
  if (!car) return {};
  const std::vector<Mount*> found = car->GetObject().FindAll<Mount>(Search::Children);
  return {found.begin(), found.end()};
}

// Keeps a target that is already set and otherwise takes a car found in the world. If there is
// none, it returns before anything is bound, and a later call can try again.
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

  // Only the first activation takes the kind of view and the TV status from the settings; a later
  // binding to another car leaves both as they are.
  if (firstActivation) {
    currentCameraType = kit_->cameras->startCameraType;
    SetTVCameraActive(qvai_sceneManager_ && qvai_sceneManager_->Rules().tvCameraStartActive);
  }
  // The indices count within lists that are collected anew below, so they can't be carried over
  // from the car before.
  thirdPersonCameraIndex = firstPersonCameraIndex = externalFixedCameraIndex = externalFloatingCameraIndex = 0;
  tvCameraIndex = 0;

  pivot_ = GetObject().Find("Pivot");
  activeCamera = GetObject().Find<engine::Camera>(Search::Children, true);
  rigidbodyPlayerGeneric_ = goVehicleTarget->Find<engine::Body>(Search::Children);
  // This must come before the two MountsOf calls, which search below the car found here.
  qvcMainPlayer = goVehicleTarget->Find<QVC_Main>(Search::Children);
  qvs_firstPersonCameras_ = MountsOf<QVS_FirstPersonCamera>(qvcMainPlayer.Get());
  qvs_externalFixedCameras_ = MountsOf<QVS_ExternalFixedCamera>(qvcMainPlayer.Get());
  GetTVCamerasCameras();

  SetVehicleAsPlayer();
  if (!GetTVCameraActive()) SetCurrentVehicleCameraIndex(currentCameraType);
  ResetCamera();
  vehiclePosition_ = BoundCenter();
  SetInternalExternalStatus();
}

// Clearing goVehicleTarget as well makes the next Init look for a car again, unless a new target
// is set before it.
void QVS_Camera::RemoveTarget() {
  Detach();
  qvcMainPlayer = {};
  goVehicleTarget = {};
  rigidbodyPlayerGeneric_ = {};
}

// Hides the waypoint arrows of a car that has an AI driver. Both flags are cleared before
// ShowArrowsStatus is called for this driver's instance.
void QVS_Camera::SetVehicleAsPlayer() {
  QVAI_Main* driver = goVehicleTarget ? goVehicleTarget->Get<QVAI_Main>() : nullptr;
  if (!driver || !driver->qvaiWaypointManager) return;
  driver->showArrows = driver->qvaiWaypointManager->showArrows = false;
  driver->qvaiWaypointManager->ShowArrowsStatus(static_cast<size_t>(driver->qvaiCore.instanceIndex));
}

// ---- each frame ----

void QVS_Camera::Frame() {
  if (!HasTarget()) return;
  const engine::Vec3& velocity = rigidbodyPlayerGeneric_->velocity;
  const float speed = qvcMainPlayer ? qvcMainPlayer->genericSpeed_ms : velocity.Length();
  // The factor 3.6 turns m/s into km/h, so 30 m/s are 108. The value is eased, which keeps short
  // jolts of the speed out of what depends on it.
  Ease(speedKph_, speed * 3.6f, 5 * GetWorld().Delta());
  // The inverse rotation brings the velocity into the car's own axes, where z is forwards and x is
  // the sideways slide.
  velocityPlayer_ = goVehicleTarget->Rotation().Inverse() * velocity;

  // Gives 1, 0 or -1. A car's direction is that of its gear, so it can be 0 in neutral; a plain
  // body below 1 m/s counts as driving forwards, so that tiny movements don't flip it.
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
    // The index names no mount, so it returns to the start of the list before the step to another
    // view.
    tvCameraIndex = 0;
    SkipCamera(1);
  }
}

void QVS_Camera::SetFiledOfView() {
  constexpr float kBoostWidens = 15;  // degrees
  const bool boosted = isBoosting && isBoosting();
  const float wanted = targetFieldOfViewSpeed_ + (boosted ? kBoostWidens : 0);
  const float seconds = GetWorld().Delta();
  // The comparison relies on the order of Camera_Type: kinds before DETACHED_FIXED get the plain
  // angle, that one and later ones the zoom below.
  if (currentCameraType < Camera_Type::DETACHED_FIXED) return Ease(activeCamera->fieldOfView, wanted, 5 * seconds);
  // A detached camera zooms in on the car that drives away.
  const float distance = Distance(goVehicleTarget->Position(), GetObject().Position());
  // With a wanted angle of 60 and the car 19 m away this aims at 45 + 5 = 50 degrees. The 1 keeps
  // the division finite when the camera is at the car.
  Ease(activeCamera->fieldOfView, 0.75f * wanted + 100 / (distance + 1), 0.75f * seconds);
}

void QVS_Camera::AfterFrame() {
  if (!HasTarget() || !goVehicleTarget->IsActive()) return;
  UpdateView();
  // Compared after UpdateView, because that may itself have moved on to another view, which is
  // then reset in the same frame. What ReadInputs changes is first seen by UpdateView in the next
  // frame.
  if (last_ != *this || lastTVCameraActive_ != GetTVCameraActive()) ResetCamera();
  ReadInputs();
}

void QVS_Camera::UpdateView() {
  if (GetTVCameraActive()) {
    if (AreTVCamerasOffered()) return GetObject().LookAt(BoundCenter());
    // The flag is cleared before the step, so that the step already starts from the car's own
    // views.
    SetTVCameraActive(false);
    return SkipCamera(1);
  }
  if (!IsOffered(currentCameraType)) return SkipCamera(1);
  switch (currentCameraType) {
    case Camera_Type::THIRD_PERSON:
      if (QVS_ThirdPersonCamera* view = RecordAt(qvs_thirdPersonCameras, thirdPersonCameraIndex)) {
        UpdateThirdPerson(*view);
      } else {
        // No record has this index, so the view starts over at 0 and steps on, and this frame
        // places no camera.
        thirdPersonCameraIndex = 0;
        ChangeCamera(1);
      }
      return UpdateDrag();
    case Camera_Type::FIRST_PERSON: return UpdateDrag();
    // The camera only turns here; its position stays where it was.
    case Camera_Type::DETACHED_FIXED_ORIENTED: return GetObject().LookAt(BoundCenter());
    default: return;  // it stays where it was put, on the car or in the world
  }
}

}  // namespace gameplay
