// The visual chassis on its spring joint, camera joints, and vehicle resets.
#include "engine/physics/Joint.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

constexpr float kResetLift = 0.5f;          // m
constexpr float kResetHoldTime = 0.25f;     // s
constexpr float kTrailerResetLift = 0.25f;  // m, added at each reset in mid-air

/// Each drive is {spring, damper}.
void SetDrives(Joint& joint, const JointDrive& x, const JointDrive& y, const JointDrive& z, const JointDrive& aboutX,
               const JointDrive& aboutYZ) {
  joint.linear = joint.angular = {JointMotion::Limited, JointMotion::Limited, JointMotion::Limited};
  joint.linearDrives = {x, y, z};
  joint.angularDrives = {aboutX, aboutYZ, aboutYZ};
}

// Keeps only the heading: roll and pitch are dropped, and the lift is along the world's up axis,
// not the car's.
void LiftUpright(Object& car, float metres) {
  car.SetPositionAndRotation(car.Position() + Vec3::kUp * metres, Quat::Euler(0, car.Rotation().EulerAngles().y, 0));
}

}  // namespace

// Switches the chassis between a fixed part of the car and a body of its own that sways on a
// joint. It can be called again after a settings change: an existing body and joint are kept, and
// the joint's limits and linear drives are set anew, but mass and drag are read only when the body
// is created.
void QVC_Main::SetChassisInertiaType() {
  if (!trChassis) return;
  Object& chassis = *trChassis;
  if (qvcVS.qvc_chassisInertiaType == QVC_ChassisInertiaType::Off) {
    // The joint goes before the body it acts on, and the member is already null when the body is
    // removed, so nothing can reach it through a stale pointer.
    if (chassisJoint_) chassis.Remove(*chassisJoint_);
    if (chassisRigidbody) chassis.Remove(*std::exchange(chassisRigidbody, nullptr));
    chassisOriginalPos = chassis.LocalPosition();
    chassisOriginalRot = chassis.LocalRotation();
  } else {
    // This comes before the chassis gets its own body, which would otherwise take over the
    // colliders beneath it.
    MoveCollidersFromChassisToVehicle();
    if (!chassisRigidbody) {
      chassisRigidbody = &chassis.GetOrAdd<Body>();
      chassisRigidbody->mass = qvcVS.chassisRigidbody_mass;
      chassisRigidbody->drag = qvcVS.chassisRigidbody_drag;
      chassisRigidbody->angularDrag = qvcVS.chassisRigidbody_angularDrag;
      chassisRigidbody->interpolate = true;
      chassisRigidbody->gravity = false;  // it oscillates around its modelled position
    }
    if (!chassisJoint_) {
      Joint& joint = chassis.Add<Joint>();
      joint.connected = vehicleRigidbody;
      // The linear drives given here hold only until SetJointParameters below replaces them from
      // the settings. The angular drives are set nowhere else in this function, so these values
      // stay in force.
      SetDrives(joint, {1000, 50}, {1000, 5}, {1000, 5}, {1000, 50}, {2000, 50});
      chassisJoint_ = joint;
    }
    SetJointParameters();
    UpdateCOMPositions();
    CameraStabilizer(*chassisRigidbody);
  }
  CheckCustomVehicleColliders();
}

// Copies the limits and linear drives from the settings to the joint, and does nothing while the
// chassis has none. The angular limits are symmetric: a setting of 5 allows -5 to 5 degrees.
void QVC_Main::SetJointParameters() {
  if (!chassisJoint_) return;
  Joint& joint = *chassisJoint_;
  joint.highAngles = {qvcVS.configurableJointAngularXLimit, qvcVS.configurableJointAngularYLimit,
                      qvcVS.configurableJointAngularZLimit};
  joint.lowAngles = -joint.highAngles;
  joint.linearLimit = qvcVS.configurableJointLinearLimit;
  joint.linearDrives = {JointDrive{qvcVS.configurableJointXDriveSpring, qvcVS.configurableJointXDriveDamper},
                        JointDrive{qvcVS.configurableJointYDriveSpring, qvcVS.configurableJointYDriveDamper},
                        JointDrive{qvcVS.configurableJointZDriveSpring, qvcVS.configurableJointZDriveDamper}};
}

/// Attaches an on-board camera by a spring joint, so that it sways slightly.
void QVC_Main::InitCameraJoint(Object& camera, float mass) {
  Body& body = camera.GetOrAdd<Body>();
  body.mass = mass;
  body.gravity = false;
  body.interpolate = true;
  Joint& joint = camera.Add<Joint>();
  joint.connected = vehicleRigidbody;
  SetDrives(joint, {150, 20}, {150, 20}, {150, 20}, {100, 10}, {100, 10});
  joint.linearLimit = 1;
  joint.highAngles = {5, 3, 3};  // degrees
  joint.lowAngles = -joint.highAngles;
  CameraStabilizer(body);
}

void QVC_Main::StabilizeCamera() {
  CameraStabilizer(*vehicleRigidbody);
  if (chassisRigidbody) CameraStabilizer(*chassisRigidbody);
}

/// Restarts interpolation, which would otherwise blend from the pose before the joint settled.
Task QVC_Main::CameraStabilizerEnumerator(Ref<Body> body) {
  // Interpolation has to stay off for a whole physics step to forget the old pose, hence a wait on
  // either side of switching it off. The body may be destroyed during a wait, so the reference is
  // tested after each one.
  co_await PhysicsStep();
  if (body) body->interpolate = false;
  co_await PhysicsStep();
  if (body) body->interpolate = true;
}

/// The chassis is visual only: its colliders must belong to the car's main rigid body.
void QVC_Main::MoveCollidersFromChassisToVehicle() {
  constexpr const char* kContainer = "Vehicle Colliders";
  for (Collider* collider : trChassis->FindAll<Collider>(Search::Children)) {
    Object& from = collider->GetObject();
    // Disabled colliders stay where they are. The driver's are switched off instead of moved, so
    // they don't become part of the car's shape.
    if (!collider->IsEnabled()) continue;
    if (BelongsToDriver(from)) {
      collider->SetEnabled(false);
      continue;
    }
    Object* container = GetObject().Find(kContainer);
    // Each collider gets a new object with the name, layer and world pose of its old one, since
    // layers decide how contacts are treated. The container is created when the first collider
    // needs it and reused after that.
    Object& to = (container ? *container : GetObject().AddChild(kContainer)).AddChild(from.name);
    to.layer = from.layer;
    to.SetPositionAndRotation(from.Position(), from.Rotation());
    to.SetLocalScale(from.GetPose().scale);
    Component& copy = to.Add(collider->GetType());
    // Copying through the type's field table works for any kind of collider. The original is
    // removed only afterwards, as it is the source of the copy.
    collider->GetType().fields->Copy(&copy, collider);
    from.Remove(*collider);
  }
}

// ---- resets ----

void QVC_Main::ResetQVC() {
  DetachTrailer();
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) {
    constexpr float kAtOnce = 1000;  // 1/s
    for (ContactKind kind : kAllKinds) wheel.EndSkidTrail(kind, kAtOnce);
  });
  lastGearShiftDnTime = lastGearShiftUpTime = 0;
  QVS_Utility::ResetVehicleSpeed(GetObject(), {});
  AttachDriver();
  engineRPM = engineRPMNeutral = engineRPMSmoothed = qvcVS.minimumRPM;
  engineRPMNormalized = qvcVS.maximumRPM > 0 ? qvcVS.minimumRPM / qvcVS.maximumRPM : 0;
  ResetState();
  // The automatic box finishes a change that was under way and goes on from there. A driver would be left in that gear.
  if (!automaticGear) changingGear = false;
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) { wheel.wheelCollider.ResetWheel(); });
  if (!qvcVS.isTrailer) return;
  // A trailer with a wheel on the ground is lifted by 0.25 m. If it is reset again before it
  // lands, the lift grows to 0.5 m, then 0.75 m, so that repeated resets can free it from an
  // obstacle.
  for (const Ref<QVC_Wheel>& wheel : qvc_wheels)
    if (wheel && wheel->wheelCollider.isGrounded()) resetPositionShift = kTrailerResetLift;
  LiftUpright(GetObject(), resetPositionShift);
  resetPositionShift += kTrailerResetLift;
}

/// Holds the car upright above the ground for a moment (kinematic), then releases it.
void QVC_Main::ResetVehicleFromUser() {
  // Trailers ignore the request. A player's car with an AI component leaves the reset to that
  // component, and other AI cars only get their engine started if it was off.
  if (qvcVS.isTrailer) return;
  if (!qvaiMain) {
    ResetQVC();
    for (Body* body : GetObject().FindAll<Body>(Search::Children)) {
      // Only bodies that were moving freely are noted, so that ReleaseBodies doesn't free one that
      // was kinematic for another reason. A second reset during the hold adds no duplicates for
      // the same reason; it lifts the car again and restarts the time.
      if (body->kinematic) continue;
      body->kinematic = true;
      kinematicBodies_.emplace_back(body);
    }
    LiftUpright(GetObject(), kResetLift);
    kinematicLeft_ = kResetHoldTime;
  } else if (qvaiMain->IsPlayer()) {
    qvaiMain->ResetQVAI(false);
  }
  if (!engineRunning) StartEngine();
}

void QVC_Main::ReleaseBodies() {
  // Without a hold there is nothing to release, and going on would stop a moving car through the
  // speed reset below.
  if (kinematicBodies_.empty()) return;
  for (const Ref<Body>& body : kinematicBodies_)
    if (body) body->kinematic = false;
  kinematicBodies_.clear();
  QVS_Utility::ResetVehicleSpeed(GetObject(), {});
}

float QVC_Main::SetSpownQuote() const {
  float sum = 0;
  float count = 0;
  for (const Ref<QVC_Wheel>& wheel : qvc_wheels) {
    if (!wheel) continue;
    sum += wheel->originalPosition.y - wheel->radius;
    ++count;
  }
  return count > 0 ? sum / count : 0;
}

void QVC_Main::LinkToMainSceneCamera(bool firstActivation) {
  if (qvcVS.isTrailer) return;
  if (!activeQVSCamera) activeQVSCamera = GetWorld().Find("QVS Camera");  // it may be mounted on another car
  VehicleCamera* camera = activeQVSCamera ? activeQVSCamera->Get<VehicleCamera>() : nullptr;
  if (!camera) return;
  camera->Follow(GetObject(), trSteeringWheel.Get());
  camera->Init(firstActivation);
}

}  // namespace vehicle_sim
