// The list of camera views, and cycling through it.
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "vehicle_view/sound/CarSound.hpp"

namespace gameplay {

using vehicle_sim::QVAI_TVCameraContainer;

namespace {

struct Kind {
  using Shared = vehicle_sim::QVS_Resources;
  using Control = vehicle_sim::QVAI_SceneManager;
  Camera_Type type;
  bool Shared::*offered;                  ///< to the player
  bool Control::*offeredToDirector;       ///< while race control changes the views by itself
  int CameraSelection::*index = nullptr;  ///< none: the kind has one view
  int Shared::*savedIndex = nullptr;
};

/// In the order in which the player steps through them.
constexpr Kind kKinds[] = {
    {Camera_Type::THIRD_PERSON, &Kind::Shared::useThirdPersonCameras, &Kind::Control::useAutoThirdPersonCameras,
     &CameraSelection::thirdPersonCameraIndex, &Kind::Shared::thirdPersonCameraIndex},
    {Camera_Type::DETACHED_FIXED, &Kind::Shared::useDetachedFixedCamera, &Kind::Control::useAutoDetachedFixedCamera},
    {Camera_Type::DETACHED_FIXED_ORIENTED, &Kind::Shared::useDetachedFixedOrientedCamera,
     &Kind::Control::useAutoDetachedFixedOrientedCamera},
    {Camera_Type::FIRST_PERSON, &Kind::Shared::useFirstPersonCameras, &Kind::Control::useAutoFirstPersonCameras,
     &CameraSelection::firstPersonCameraIndex, &Kind::Shared::firstPersonCameraIndex},
    {Camera_Type::EXTERNAL_FIXED, &Kind::Shared::useExternalFixedCameras, &Kind::Control::useAutoExternalFixedCameras,
     &CameraSelection::externalFixedCameraIndex, &Kind::Shared::externalFixedCameraIndex},
    {Camera_Type::EXTERNAL_FLOATING, &Kind::Shared::useExternalFloatingCameras,
     &Kind::Control::useAutoExternalFloatingCameras, &CameraSelection::externalFloatingCameraIndex,
     &Kind::Shared::externalFloatingCameraIndex},
};

/// None for a number that is no kind, as a damaged save may hold.
const Kind* KindOf(Camera_Type type) {
  const Kind* found = std::ranges::find(kKinds, type, &Kind::type);
  return found == std::end(kKinds) ? nullptr : found;
}

/// The next or previous index, wrapping around.
int Cycle(int index, int direction, int count) {
  index += (direction > 0) - (direction < 0);
  if (index < 0) return count - 1;
  return index < count ? index : 0;
}

}  // namespace

// ---- the views of the car ----

bool QVS_Camera::IsOffered(Camera_Type type) const {
  const Kind* kind = KindOf(type);
  return kind && (GetAutoChangeCamera() ? *qvai_sceneManager_.*kind->offeredToDirector : *kit_->cameras.*kind->offered);
}

int QVS_Camera::RecordsOf(Camera_Type type) const {
  switch (type) {
    case Camera_Type::THIRD_PERSON: return static_cast<int>(qvs_thirdPersonCameras.size());
    case Camera_Type::FIRST_PERSON: return static_cast<int>(qvs_firstPersonCameras_.size());
    case Camera_Type::EXTERNAL_FIXED: return static_cast<int>(qvs_externalFixedCameras_.size());
    case Camera_Type::EXTERNAL_FLOATING: return static_cast<int>(qvc_externalFloatingCameras.size());
    default: return 1;
  }
}

int QVS_Camera::CountOf(Camera_Type type) const {
  return IsOffered(type) ? RecordsOf(type) : 0;
}

int QVS_Camera::FirstOf(Camera_Type type) const {
  int first = 0;
  for (const Kind& kind : kKinds) {
    if (kind.type == type) break;
    first += CountOf(kind.type);
  }
  return first;
}

int QVS_Camera::GetTotalVehicleCameraNumber() {
  const Camera_Type last = std::rbegin(kKinds)->type;
  return FirstOf(last) + CountOf(last);
}

void QVS_Camera::SetCurrentVehicleCameraIndex(Camera_Type type) {
  currentVehicleCameraIndex = FirstOf(type);
}

void QVS_Camera::SetCurrentCameraIndex(Camera_Type type) {
  if (!GetTVCameraActive()) SetCurrentVehicleCameraIndex(type);
}

void QVS_Camera::ChangeCamera(int direction) {
  if (GetTVCameraActive())
    ChangeTVCamera(direction);
  else
    ChangeVehicleCamera(direction);
  SetVehicleAsPlayer();
}

void QVS_Camera::SkipCamera(int direction) {
  if ((GetTVCameraActive() ? GettotalTVCameraInstanceNumber() : GetTotalVehicleCameraNumber()) > 0)
    ChangeCamera(direction);
}

void QVS_Camera::ChangeVehicleCamera(int direction) {
  currentVehicleCameraIndex = Cycle(currentVehicleCameraIndex, direction, GetTotalVehicleCameraNumber());
  for (const Kind& kind : kKinds) {
    const int inside = currentVehicleCameraIndex - FirstOf(kind.type);
    if (inside >= 0 && inside < CountOf(kind.type)) return SelectCameraType(kind.type, inside);
  }
}

void QVS_Camera::SelectCameraType(Camera_Type type, int internalIndex) {
  currentCameraType = type;
  if (const Kind* kind = KindOf(type); kind && kind->index)
    this->*kind->index = std::min(internalIndex, RecordsOf(type) - 1);
  if (type == Camera_Type::EXTERNAL_FLOATING)
    if (auto* view = RecordAt(qvc_externalFloatingCameras, externalFloatingCameraIndex))
      view->targetDistance = view->distance;

  vehicle_sim::QVS_Resources& saved = *kit_->cameras;
  saved.currentCameraType = currentCameraType;
  saved.currentVehicleCameraIndex = currentVehicleCameraIndex;
  saved.currentTVCameraInstanceIndex = currentTVCameraInstanceIndex;
  for (const Kind& kind : kKinds)
    if (kind.index) saved.*kind.savedIndex = this->*kind.index;
  SetInternalExternalStatus();
}

void QVS_Camera::ShowVehicleView(Camera_Type type, int internalIndex) {
  SetTVCameraActive(false);
  SetCurrentVehicleCameraIndex(type);
  SelectCameraType(type, internalIndex);
  SetVehicleAsPlayer();
}

void QVS_Camera::SetCameraStatus() {
  const vehicle_sim::QVS_Resources& saved = *kit_->cameras;
  currentCameraType = saved.currentCameraType;
  currentVehicleCameraIndex = saved.currentVehicleCameraIndex;
  currentTVCameraInstanceIndex = saved.currentTVCameraInstanceIndex;
  for (const Kind& kind : kKinds)
    if (kind.index) this->*kind.index = saved.*kind.savedIndex;
}

void QVS_Camera::SetInternalExternalStatus() {
  if (!qvcMainPlayer) return;
  const auto shows = [&](Camera_Type type) { return !GetTVCameraActive() && currentCameraType == type; };
  const auto isInside = [](const auto* mount) { return mount && mount->insideCamera; };
  const bool fromSeat = shows(Camera_Type::FIRST_PERSON);
  qvcMainPlayer->isInteriorVehicleSound =
      (fromSeat && isInside(MountAt(qvs_firstPersonCameras_, firstPersonCameraIndex))) ||
      (shows(Camera_Type::EXTERNAL_FIXED) && isInside(MountAt(qvs_externalFixedCameras_, externalFixedCameraIndex)));
  if (auto* sound = qvcMainPlayer->GetObject().Get<vehicle_view::CarSound>()) sound->ApplyInteriorEngineSound();
  qvcMainPlayer->SetMirrorCameraStatus(fromSeat);
  qvcMainPlayer->SetDisplayStatus(fromSeat);
}

std::string QVS_Camera::GetCurrentCameraName(Camera_Type type) const {
  const auto numbered = [](const char* name, int index) { return name + std::to_string(index + 1); };
  const auto mounted = [&](const char* name, const auto& mounts, int index) {
    const auto* mount = MountAt(mounts, index);
    return mount ? numbered(name, index) + " (" + mount->GetObject().name + ")" : "";
  };
  if (GetTVCameraActive()) {
    if (qvcTVCameraContainers_.empty()) return "TV camera ";
    const QVAI_TVCameraContainer* group = MountAt(qvcTVCameraContainers_, tvCameraIndex);
    if (!group) return "";
    return numbered("TV camera ", tvCameraIndex) +
           (group->qvcTVCamera.lookAtPlayer ? " Look at player" : " Look at first");
  }
  switch (type) {
    case Camera_Type::THIRD_PERSON: return numbered("Third person camera ", thirdPersonCameraIndex);
    case Camera_Type::FIRST_PERSON:
      return mounted("First person camera ", qvs_firstPersonCameras_, firstPersonCameraIndex);
    case Camera_Type::EXTERNAL_FIXED:
      return mounted("External fixed camera ", qvs_externalFixedCameras_, externalFixedCameraIndex);
    case Camera_Type::EXTERNAL_FLOATING: return numbered("External floating camera ", externalFloatingCameraIndex);
    case Camera_Type::DETACHED_FIXED: return "External fixed ";
    case Camera_Type::DETACHED_FIXED_ORIENTED: return "External fixed oriented";
  }
  return "";
}

// ---- the trackside (TV) cameras ----

bool QVS_Camera::SetTVCameraActive(bool value) {
  if (!qvai_sceneManager_) return false;
  qvai_sceneManager_->Rules().tvCameraActive = value;
  qvai_sceneManager_->tvCameraActive = value;
  return value;
}

bool QVS_Camera::AreTVCamerasOffered() const {
  return GetAutoChangeCamera() ? qvai_sceneManager_->autoChangeTVCamera : UseTVCameras();
}

bool QVS_Camera::IsOffered(const QVAI_TVCameraContainer& group) const {
  return GetAutoChangeCamera() ? group.qvcTVCamera.autoActive : group.qvcTVCamera.active;
}

void QVS_Camera::GetTVCamerasCameras() {
  qvcTVCameraContainers_.clear();
  const auto* driver = goVehicleTarget->Find<vehicle_sim::QVAI_Main>(engine::Search::Children);
  if (!driver || !driver->HasTrack()) return;
  const auto* path = RecordAt(driver->qvaiWaypointManager->qvaiWaypointInstances, driver->qvaiCore.instanceIndex);
  if (!path || !path->trTVCameraContainer) return;
  const auto found = path->trTVCameraContainer->FindAll<QVAI_TVCameraContainer>(engine::Search::Children);
  qvcTVCameraContainers_.assign(found.begin(), found.end());
}

int QVS_Camera::GettotalTVCameraInstanceNumber() const {
  if (!qvai_sceneManager_ || !AreTVCamerasOffered()) return 0;
  return static_cast<int>(
      std::ranges::count_if(qvcTVCameraContainers_, [this](const auto& group) { return group && IsOffered(*group); }));
}

void QVS_Camera::ChangeTVCamera(int direction) {
  currentTVCameraInstanceIndex = Cycle(currentTVCameraInstanceIndex, direction, GettotalTVCameraInstanceNumber());
  const QVAI_TVCameraContainer* group = MountAt(qvcTVCameraContainers_, currentTVCameraInstanceIndex);
  if (!group || group->tvCameras.empty() || !HasTarget()) return qvai_sceneManager_->ToggleTVCamera();
  tvCameraIndex = currentTVCameraInstanceIndex;
  SetInternalExternalStatus();
}

}  // namespace gameplay
