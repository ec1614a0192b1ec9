#include "gameplay/race_camera/QVS_Camera.hpp"

#include "gameplay/race/HUDSpeedometerModel.hpp"
#include "gameplay/vehicle_controls/VehicleControlsModel.hpp"

namespace gameplay {

using engine::Body;
using engine::Keep;
using engine::Object;
using engine::Search;
using engine::Vec3;
using vehicle_sim::Ease;
using vehicle_sim::QVC_Main;

void QVS_Camera::Start() {
  if (!rigidbodyPlayer_) Init(true);
}

void QVS_Camera::Follow(Object& car, Object*) {
  goVehicleTarget = car;
}

void QVS_Camera::Init(bool firstActivation) {
  activeCamera_ = GetObject().Find<engine::Camera>(Search::Children, true);
  pivot_ = GetObject().Find("Pivot");
  if (qvs_thirdPersonCameras.empty()) qvs_thirdPersonCameras.resize(2);
  if (!goVehicleTarget)
    if (QVC_Main* car = GetWorld().Find<QVC_Main>()) goVehicleTarget = car->GetObject();
  if (!goVehicleTarget) return;
  rigidbodyPlayer_ = goVehicleTarget->Find<Body>(Search::Children);
  qvcMainPlayer_ = goVehicleTarget->Find<QVC_Main>(Search::Children);
  kit_ = qvcMainPlayer_ && qvcMainPlayer_->kit
             ? qvcMainPlayer_->kit
             : std::make_shared<vehicle_sim::KitAssets>(GetWorld().Get<engine::Resources>());
  if (firstActivation) currentCameraType_ = kit_->cameras->startCameraType;
  thirdPersonCameraIndex_ = 0;
  currentVehicleCameraIndex_ = FirstOf(currentCameraType_);
  ResetCamera();
  vehiclePosition_ = BoundCenter();
  SetInternalExternalStatus();
}

void QVS_Camera::RemoveTarget() {
  GetObject().SetParent(nullptr, Keep::World);
  qvcMainPlayer_ = {};
  goVehicleTarget = {};
  rigidbodyPlayer_ = {};
}

Vec3 QVS_Camera::BoundCenter() const {
  return goVehicleTarget->ToWorld({0, 0.3f, 0.3f});
}

void QVS_Camera::ResetCamera() {
  if (!goVehicleTarget || !activeCamera_) return;
  for (Object* part : {pivot_.Get(), &activeCamera_->GetObject()}) {
    if (!part) continue;
    part->SetLocalPosition({});
    part->SetLocalRotation({});
  }
  dragX_ = dragY_ = 0;
  activeCamera_->orthographic = false;
  last_ = Selected();
  if (currentCameraType_ == Type::THIRD_PERSON && CountOf(currentCameraType_) > 0)
    EnterThirdPerson();
  else
    SkipCamera(1);
}

void QVS_Camera::Frame() {
  if (!goVehicleTarget || !rigidbodyPlayer_ || !activeCamera_) return;
  const float speed = qvcMainPlayer_ ? qvcMainPlayer_->genericSpeed_ms : rigidbodyPlayer_->velocity.Length();
  Ease(speedKph_, speed * 3.6f, 5 * GetWorld().Delta());
  velocity_ = goVehicleTarget->Rotation().Inverse() * rigidbodyPlayer_->velocity;
  if (qvcMainPlayer_)
    direction_ = (qvcMainPlayer_->currentGear > 0) - (qvcMainPlayer_->currentGear < 0);
  else
    direction_ = rigidbodyPlayer_->velocity.Length() < 1 ? 1 : velocity_.z < 0 ? -1 : 1;
  FollowFieldOfView();
}

void QVS_Camera::FollowFieldOfView() {
  constexpr float kBoostWidens = 15;  // degrees
  const bool boosted =
      VehicleControlsModel::Instance().BoostInput() > 0 && HUDSpeedometerModel::Instance().NOSRemainPercent() > 0;
  Ease(activeCamera_->fieldOfView, targetFieldOfView_ + (boosted ? kBoostWidens : 0), 5 * GetWorld().Delta());
}

void QVS_Camera::AfterFrame() {
  if (!goVehicleTarget || !rigidbodyPlayer_ || !activeCamera_ || !goVehicleTarget->IsActive()) return;
  if (currentCameraType_ == Type::THIRD_PERSON && CountOf(currentCameraType_) > 0) {
    UpdateThirdPerson();
    UpdateDrag();
  } else {
    SkipCamera(1);
  }
  if (last_ != Selected()) ResetCamera();
  ReadKeys();
}

}  // namespace gameplay
