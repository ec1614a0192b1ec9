// The camera's initial pose and clip planes for each view.
#include "gameplay/race/camera/QVS_Camera.hpp"

namespace gameplay {

using engine::Keep;
using engine::Object;

namespace {

// Clip planes of the views that don't move with the car, in m.
constexpr float kDetachedNear = 0.5f;
constexpr float kDetachedFar = 10000;
constexpr engine::Vec3 kDetachedStart{0, 2.2f, -7};  // car space

}  // namespace

void QVS_Camera::ResetCamera() {
  if (!HasTarget()) return;
  for (Object* part : {pivot_.Get(), &activeCamera->GetObject()}) {
    if (!part) continue;
    part->SetLocalPosition({});
    part->SetLocalRotation({});
  }
  ResetDrag();
  firstPersonRotationCamera_ = {};
  NotifyCut();
  activeCamera->orthographic = false;

  // Recorded first, so that a view that replaces an unusable one is entered in the next frame.
  last_ = *this;
  lastTVCameraActive_ = GetTVCameraActive();
  if (lastTVCameraActive_) {
    if (!EnterTVView()) SetTVCameraActive(false);
  } else if (EnterVehicleView()) {
    // A cut shows the new view complete in its first frame.
    UpdateVehicleView();
    activeCamera->fieldOfView = targetFieldOfViewSpeed_;
  } else {
    SkipCamera(1);
  }
  SetInternalExternalStatus();
}

bool QVS_Camera::EnterVehicleView() {
  if (!IsOffered(currentCameraType)) return false;
  Object& root = GetObject();
  switch (currentCameraType) {
    case Camera_Type::THIRD_PERSON: {
      QVS_ThirdPersonCamera* view = RecordAt(qvs_thirdPersonCameras, thirdPersonCameraIndex);
      if (!view || !view->active) return false;
      EnterThirdPerson(*view);
      return true;
    }
    case Camera_Type::FIRST_PERSON: {
      const QVS_FirstPersonCamera* mount = MountAt(qvs_firstPersonCameras_, firstPersonCameraIndex);
      if (!mount || !mount->active) return false;
      root.SetParent(&mount->GetObject(), Keep::None);
      SetClipPlanes(mount->cameraClippingPlanesNear, mount->cameraClippingPlanesFar, mount->showHelmet);
      targetFieldOfViewSpeed_ = mount->fov;
      return true;
    }
    case Camera_Type::EXTERNAL_FIXED: {
      const QVS_ExternalFixedCamera* mount = MountAt(qvs_externalFixedCameras_, externalFixedCameraIndex);
      if (!mount || !mount->active) return false;
      root.SetParent(&mount->GetObject(), Keep::None);
      if (mount->addConfigurableJoint) root.SetLocalPosition({0, 0.1f, 0});  // what the joint sags
      SetClipPlanes(mount->cameraClippingPlanesNear, mount->cameraClippingPlanesFar);
      targetFieldOfViewSpeed_ = mount->fov;
      return true;
    }
    case Camera_Type::EXTERNAL_FLOATING: {
      const QVS_ExternalFloatingCamera* view = RecordAt(qvc_externalFloatingCameras, externalFloatingCameraIndex);
      if (!view || !view->active) return false;
      Detach();
      root.SetPositionAndRotation(BoundCenter(), {});
      SetClipPlanes(view->cameraClippingPlanesNear, view->cameraClippingPlanesFar);
      targetFieldOfViewSpeed_ = view->minimumFOV;
      return true;
    }
    case Camera_Type::DETACHED_FIXED:
    case Camera_Type::DETACHED_FIXED_ORIENTED:
      // From a mount, the camera would be left inside the car.
      if (root.IsDescendantOf(*goVehicleTarget)) root.SetPosition(goVehicleTarget->ToWorld(kDetachedStart));
      Detach();
      root.LookAt(BoundCenter());
      SetClipPlanes(kDetachedNear, kDetachedFar);
      return true;
  }
  return false;
}

bool QVS_Camera::EnterTVView() {
  GetTVCamerasCameras();
  const std::optional<TVView::Shot> shot = CurrentTVShot();
  if (!AreTVCamerasOffered() || !shot || !IsOffered(shot->group)) return false;
  tvView_.Enter(*shot);
  SetClipPlanes(kDetachedNear, kDetachedFar);
  return true;
}

void QVS_Camera::SetClipPlanes(float near, float far, bool showHelmet) {
  activeCamera->near = near;
  activeCamera->far = far;
  const uint32_t helmet = 1u << kit_->layers->layerHelmet;
  activeCamera->layers = showHelmet ? activeCamera->layers | helmet : activeCamera->layers & ~helmet;
}

}  // namespace gameplay
