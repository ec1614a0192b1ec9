// Switches the driver between the seated, animated avatar and a ragdoll.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

Joint* QVC_Main::DriverJoint() const {
  return trQVC_DriverJoint ? trQVC_DriverJoint->Get<Joint>() : nullptr;
}

bool QVC_Main::BelongsToDriver(const Object& object) const {
  return trQVC_DriverJoint && (&object == trQVC_DriverJoint.Get() || object.IsDescendantOf(*trQVC_DriverJoint));
}

// Callers must have checked qvc_DriverJoint, which is dereferenced here. The flag is what
// UpdateDriverColliderStatus later compares against.
void QVC_Main::SetDriverColliders(bool on) {
  driverCollidersActive_ = on;
  for (Collider* collider : qvc_DriverJoint->FindAll<Collider>(Search::Children, true)) collider->SetEnabled(on);
}

// Turns the seated driver into a ragdoll that flies on with the vehicle's motion. A second call
// does nothing until AttachDriver has run.
void QVC_Main::DetachDriver() {
  if (!qvc_driver || !qvc_DriverJoint || !driverAttached_) return;
  // Both the joint and the body that AddDriverJoint put on the seat must go, or the seat would
  // stay tied to the vehicle.
  if (Joint* joint = DriverJoint()) trQVC_DriverJoint->Remove(*joint);
  if (Body* seated = trQVC_DriverJoint ? trQVC_DriverJoint->Get<Body>() : nullptr) trQVC_DriverJoint->Remove(*seated);
  auto* driver = qvc_driver->Find<VehicleDriver>(Search::Children, true);
  if (driver) driver->SetAnimated(false);
  // The local pose has to be saved while the parent is still set, because AttachDriver restores it
  // relative to qvc_driver.
  driverJointPosition_ = qvc_DriverJoint->LocalPosition();
  driverJointRotation_ = qvc_DriverJoint->LocalRotation();
  qvc_DriverJoint->SetParent(nullptr);
  if (driver) driver->InitRagDoll();
  const auto clampLength = [](const Vec3& v, float maxLength) {
    // The direction is kept and only the length is cut: 30 m/s becomes 15. A zero vector takes the
    // factor 1, so nothing is divided by zero.
    return v * (v.Length() > maxLength ? maxLength / v.Length() : 1);
  };
  // Follows InitRagDoll, so limb bodies created there also receive the speed.
  for (Body* limb : qvc_DriverJoint->FindAll<Body>(Search::Children)) {
    limb->velocity = clampLength(vehicleRigidbody->velocity, 15);                  // m/s
    limb->angularVelocity = clampLength(vehicleRigidbody->angularVelocity, 2.5f);  // radians/s
  }
  driverAttached_ = false;
  SetDriverColliders(true);
  LookAtDriver(driver ? driver->MiddleSpine() : nullptr);
}

void QVC_Main::AttachDriver() {
  if (!qvc_driver || !qvc_DriverJoint || driverAttached_) return;
  // Undoes the ragdoll, removing joints before the bodies they act on.
  for (Joint* joint : qvc_DriverJoint->FindAll<Joint>(Search::Children, true)) joint->GetObject().Remove(*joint);
  for (Body* limb : qvc_DriverJoint->FindAll<Body>(Search::Children, true)) limb->GetObject().Remove(*limb);
  qvc_DriverJoint->SetParent(qvc_driver.Get());
  // The saved pose is relative to qvc_driver, so it is valid only once the parent has been set
  // again.
  qvc_DriverJoint->SetLocalPosition(driverJointPosition_);
  qvc_DriverJoint->SetLocalRotation(driverJointRotation_);
  if (qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::ChassisInertiaJoint && trQVC_DriverJoint)
    AddDriverJoint();
  if (auto* driver = qvc_driver->Find<VehicleDriver>(Search::Children, true)) {
    driver->SetAnimated(true);
    driver->ResetPositions();
  }
  driverAttached_ = true;
  // Turns the camera back from the ragdoll's spine to the vehicle itself.
  LookAtDriver(&GetObject());
}

/// With a jointed chassis the driver gets a joint too: free to bounce, pitch and roll, but not to yaw.
void QVC_Main::AddDriverJoint() {
  Object& seat = *trQVC_DriverJoint;
  Body& body = seat.GetOrAdd<Body>();
  body.gravity = false;
  // The floor of 0.1 keeps a setting of 0 from producing a body without mass.
  body.mass = std::max(qvcVS.driverConnectedRigidbody_mass, 0.1f);
  body.drag = qvcVS.driverConnectedRigidbody_drag;
  body.angularDrag = qvcVS.driverConnectedRigidbody_angularDrag;
  body.interpolate = true;
  Joint& joint = seat.GetOrAdd<Joint>();
  joint.connected = vehicleRigidbody;
  joint.linear = {JointMotion::Locked, JointMotion::Free, JointMotion::Locked};
  joint.angular = {JointMotion::Free, JointMotion::Locked, JointMotion::Free};
  joint.SetConnectedAnchor(driverConfigurableJointConnectedAnchor);
}

void QVC_Main::LookAtDriver(Object* target) {
  if (!target || !qvcVS.thirdPersonCameraLookAtDriverWhenCrash || !IsPlayerCar()) return;
  if (auto* camera = activeQVSCamera ? activeQVSCamera->Get<VehicleCamera>() : nullptr) camera->LookAt(*target);
}

void QVC_Main::UpdateDriverColliderStatus() {
  if (!qvcVS.removeDriverColliders || !driverAttached_ || !qvc_DriverJoint) return;
  // On a bike at up to 20 km/h, colliders that are on stay on, but they are switched on only with
  // the chassis inertia type Off. Above that speed, or with more than two wheels, they go off. So
  // with a jointed chassis, slowing down again does not bring them back.
  const bool isSlowBike = qvcVS.minNumWheels <= 2 && rigidSpeed_kph <= 20;
  const bool wanted =
      isSlowBike && (driverCollidersActive_ || qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::Off);
  if (wanted != driverCollidersActive_) SetDriverColliders(wanted);
}

}  // namespace vehicle_sim
