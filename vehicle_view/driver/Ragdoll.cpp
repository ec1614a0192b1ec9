// The ejected driver: thirteen rigid bodies linked by joints with angular limits.
#include "vehicle_view/driver/QVC_Driver.hpp"

namespace vehicle_view {

using namespace vehicle_sim;  // NOLINT: used throughout

namespace {

using Bones = QVC_DriverJoint;

struct RagdollPart {
  const char* name;  ///< of the child of the template `ragDollJoints` that holds its joint and collider
  ObjectRef Bones::*bone;
  ObjectRef Bones::*parent;
  float mass;  ///< kg
};

constexpr RagdollPart kRagdoll[] = {
    {"Pelvis", &Bones::trPelvis, nullptr, 3.125f},
    {"LeftHips", &Bones::trLeftHips, &Bones::trPelvis, 1.875f},
    {"LeftKnee", &Bones::trLeftKnee, &Bones::trLeftHips, 1.875f},
    {"LeftFoot", &Bones::trLeftFoot, &Bones::trLeftKnee, 1.25f},
    {"RightHips", &Bones::trRightHips, &Bones::trPelvis, 1.875f},
    {"RightKnee", &Bones::trRightKnee, &Bones::trRightHips, 1.875f},
    {"RightFoot", &Bones::trRightFoot, &Bones::trRightKnee, 1.25f},
    {"MiddleSpine", &Bones::trMiddleSpine, &Bones::trPelvis, 3.125f},
    {"Head", &Bones::trHead, &Bones::trMiddleSpine, 1.25f},
    {"LeftArm", &Bones::trLeftArm, &Bones::trMiddleSpine, 1.25f},
    {"LeftElbow", &Bones::trLeftElbow, &Bones::trLeftArm, 1.25f},
    {"RightArm", &Bones::trRightArm, &Bones::trMiddleSpine, 1.25f},
    {"RightElbow", &Bones::trRightElbow, &Bones::trRightArm, 1.25f},
};

}  // namespace

void QVC_Driver::InitRagDoll() {
  if (!qvcMain_ || !qvc_DriverJoint) return;
  const Asset<Template> joints = FindEffect(GetWorld(), qvcMain_->kit->resources->ragDollJoints);
  const Bones& bones = *qvc_DriverJoint;
  for (const RagdollPart& part : kRagdoll) {
    const Object* parent = part.parent ? (bones.*part.parent).Get() : nullptr;
    if (Object* bone = (bones.*part.bone).Get())
      AddRigidBodyAndCharterJoint(*bone, part.mass, parent, joints ? joints->Root().Find(part.name) : nullptr);
  }
}

void QVC_Driver::AddRigidBodyAndCharterJoint(Object& bone, float mass, const Object* parentBone, const Object* limits) {
  Body& body = bone.Add<Body>();
  body.mass = mass;
  body.drag = 0.1f;
  body.angularDrag = 20;
  body.interpolate = true;
  if (!limits) return;

  if (const Object* shape = limits->Find("Collider")) {
    // The doll starts inside the car's hull; the helmet layer passes through vehicles.
    Object& collider = bone.AddCopy(*shape, shape->name);
    collider.layer = qvcMain_->kit->layers->layerHelmet;
    if (auto* added = collider.Get<Collider>()) added->Changed();
    ragdollColliders_.emplace_back(collider);
  }
  const auto* authored = limits->Get<Joint>();
  if (!parentBone || !authored) return;
  Joint& joint = bone.Add<Joint>();
  FieldsOf<Joint>().Copy(&joint, authored);
  joint.connected = parentBone->Get<Body>();
}

/// QVC_Main has removed the bodies and joints by now.
void QVC_Driver::ResetPositions() {
  for (const ObjectRef& collider : std::exchange(ragdollColliders_, {}))
    if (collider) GetWorld().Destroy(*collider, true);
  if (animator_) animator_->ResetPositions();
}

/// An ejected avatar is no longer a child of the car, so it wouldn't be destroyed with it.
void QVC_Driver::Destroy() {
  if (!attached && qvc_DriverJoint) GetWorld().Destroy(qvc_DriverJoint->GetObject());
}

}  // namespace vehicle_view
