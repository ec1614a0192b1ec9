// What hangs on the car: a trailer behind it, and its driver.
#include "engine/physics/Joint.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// ---- trailer ----

void QVC_Main::InstantiateTrailer() {
  if (!qvcVS.connectTrailer || !connectedTrailer || trailer_qvc_VehicleController) return;
  Object& made = GetWorld().Copy(connectedTrailer->Root());
  trailer_qvc_VehicleController = made.Get<QVC_Main>();
  if (!trailer_qvc_VehicleController) return;
  SetTrailerPosition();
  AttachTrailer();
}

void QVC_Main::SetTrailerPosition() {
  QVC_Main* trailer = trailer_qvc_VehicleController.Get();
  if (!trailer || !trailer->trailerAttachmentPoint || !tractorAttachmentPoint) return;
  QVS_Utility::ResetVehicleSpeed(trailer->GetObject(), {});
  trailer->GetObject().SetPositionAndRotation(GetObject().Position(), GetObject().Rotation());
  const Vec3 apart = tractorAttachmentPoint->Position() - trailer->trailerAttachmentPoint->Position();
  trailer->GetObject().SetPosition(trailer->GetObject().Position() + apart);
}

void QVC_Main::AttachTrailer() {
  constexpr float kReach = 0.5f;  // m
  QVC_Main* trailer = trailer_qvc_VehicleController.Get();
  if (!trailer || trailer->trailerJoint_ || !trailer->trailerAttachmentPoint || !tractorAttachmentPoint) return;
  Object& object = trailer->GetObject();
  const Vec3 apart = tractorAttachmentPoint->Position() - trailer->trailerAttachmentPoint->Position();
  if (apart.Length() >= kReach) return;
  object.SetPosition(object.Position() + apart);
  Joint& joint = object.Add<Joint>();
  joint.connected = vehicleRigidbody;
  joint.anchor = object.ToLocal(tractorAttachmentPoint->Position());
  joint.angular = {JointMotion::Free, JointMotion::Free, JointMotion::Free};
  joint.collide = true;
  joint.breakForce = qvcVS.trailerBreakForce;
  trailer->trailerJoint_ = joint;
  jointAttached = trailer->jointAttached = true;
  if (trailer->trailerStand) trailer->trailerStand->SetActive(false);
}

void QVC_Main::DetachTrailer() {
  if (qvaiMain && !qvaiMain->IsPlayer()) return;
  QVC_Main* trailer = trailer_qvc_VehicleController.Get();
  if (!trailer || !trailer->trailerJoint_) return;
  trailer->GetObject().Remove(*trailer->trailerJoint_);
}

void QVC_Main::PutsOutStand() {
  if (!qvaiMain || qvaiMain->IsPlayer()) Run(PutsOutStandEnumerator());
}

/// The stand comes out, and a while later the trailer can be hitched again.
Task QVC_Main::PutsOutStandEnumerator() {
  co_await Seconds(0.1f);
  if (trailer_qvc_VehicleController && trailer_qvc_VehicleController->trailerStand)
    trailer_qvc_VehicleController->trailerStand->SetActive(true);
  co_await Seconds(5);
  jointAttached = false;
  if (trailer_qvc_VehicleController) trailer_qvc_VehicleController->jointAttached = false;
}

void QVC_Main::ResetTrailer() {
  if (qvcVS.isTrailer || !qvcVS.connectTrailer || !trailer_qvc_VehicleController) return;
  SetTrailerPosition();
  AttachTrailer();
}

// ---- driver ----

void QVC_Main::DetachDriver() {
  if (!qvc_driver || !qvc_DriverJoint || !driverAttached_) return;
  if (driverJoint_) driverJoint_->GetObject().Remove(*driverJoint_);
  auto* driver = qvc_driver->Find<VehicleDriver>(Search::Children, true);
  if (driver) driver->SetAnimated(false);
  driverJointPosition_ = qvc_DriverJoint->LocalPosition();
  driverJointRotation_ = qvc_DriverJoint->LocalRotation();
  qvc_DriverJoint->SetParent(nullptr);
  if (driver) driver->InitRagDoll();
  const auto capped = [](const Vec3& v, float most) { return v * (v.Length() > most ? most / v.Length() : 1); };
  for (Body* limb : qvc_DriverJoint->FindAll<Body>(Search::Children)) {
    limb->velocity = capped(vehicleRigidbody->velocity, 15);                  // m/s
    limb->angularVelocity = capped(vehicleRigidbody->angularVelocity, 2.5f);  // radians/s
  }
  driverAttached_ = false;
  for (Collider* collider : qvc_DriverJoint->FindAll<Collider>(Search::Children, true)) collider->SetEnabled(true);
  driverCollidersActive_ = true;
  LookAtDriver(driver ? driver->MiddleSpine() : nullptr);
}

void QVC_Main::AttachDriver() {
  if (!qvc_driver || !qvc_DriverJoint || driverAttached_) return;
  for (Joint* joint : qvc_DriverJoint->FindAll<Joint>(Search::Children, true)) joint->GetObject().Remove(*joint);
  for (Body* limb : qvc_DriverJoint->FindAll<Body>(Search::Children, true)) limb->GetObject().Remove(*limb);
  qvc_DriverJoint->SetParent(qvc_driver.Get());
  qvc_DriverJoint->SetLocalPosition(driverJointPosition_);
  qvc_DriverJoint->SetLocalRotation(driverJointRotation_);
  if (qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::ChassisInertiaJoint && trQVC_DriverJoint) HangDriver();
  if (auto* driver = qvc_driver->Find<VehicleDriver>(Search::Children, true)) {
    driver->SetAnimated(true);
    driver->ResetPositions();
  }
  driverAttached_ = true;
  LookAtDriver(&GetObject());
}

/// On a swaying chassis the driver sways, too: up and down, and to all sides, but doesn't turn round.
void QVC_Main::HangDriver() {
  Object& seat = *trQVC_DriverJoint;
  Body& body = seat.GetOrAdd<Body>();
  body.gravity = false;
  body.mass = std::max(qvcVS.driverConnectedRigidbody_mass, 0.1f);
  body.drag = qvcVS.driverConnectedRigidbody_drag;
  body.angularDrag = qvcVS.driverConnectedRigidbody_angularDrag;
  body.interpolate = true;
  Joint& joint = seat.GetOrAdd<Joint>();
  joint.connected = vehicleRigidbody;
  joint.linear = {JointMotion::Locked, JointMotion::Free, JointMotion::Locked};
  joint.angular = {JointMotion::Free, JointMotion::Locked, JointMotion::Free};
  driverJoint_ = joint;
}

void QVC_Main::LookAtDriver(Object* target) {
  if (!target || !qvcVS.thirdPersonCameraLookAtDriverWhenCrash || (qvaiMain && !qvaiMain->IsPlayer())) return;
  if (auto* camera = activeQVSCamera ? activeQVSCamera->Get<VehicleCamera>() : nullptr) camera->LookAt(*target);
}

void QVC_Main::UpdateDriverColliderStatus() {
  if (!qvcVS.removeDriverColliders || !driverAttached_ || !qvc_DriverJoint) return;
  const bool isSlowBike = qvcVS.minNumWheels <= 2 && rigidSpeed_kph <= 20;
  const bool wanted =
      isSlowBike && (driverCollidersActive_ || qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::Off);
  if (wanted == driverCollidersActive_) return;
  driverCollidersActive_ = wanted;
  for (Collider* collider : qvc_DriverJoint->FindAll<Collider>(Search::Children, true)) collider->SetEnabled(wanted);
}

}  // namespace vehicle_sim
