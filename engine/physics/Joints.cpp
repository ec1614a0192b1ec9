// Joints, built on Bullet's btGeneric6DofSpring2Constraint.
#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

namespace {

void FreeAxis(btGeneric6DofSpring2Constraint& sixDof, int axis) {
  sixDof.setLimit(axis, 1, -1);  // Bullet's convention: a lower limit above the upper one
}

}  // namespace

void Joint::Enable() {
  Physics::Impl* physics = Physics::Of(*this);
  if (!physics) return;
  physics->constraints.push_back(std::make_unique<Constraint>(*this));
  physics->dirty = true;
}

void Joint::Disable() {
  Physics::Impl* physics = Physics::Of(*this);
  if (!physics) return;
  for (const auto& constraint : physics->constraints)
    if (&constraint->joint == this && constraint->bulletConstraint)
      physics->bullet->world.removeConstraint(constraint->bulletConstraint.get());
  std::erase_if(physics->constraints, [this](const auto& constraint) { return &constraint->joint == this; });
}

void Joint::SetConnectedAnchor(const Vec3& anchorInConnected) {
  hasCustomConnectedAnchor_ = true;
  connectedAnchor_ = anchorInConnected;
  if (!IsOn()) return;
  Disable();
  Enable();
}

/// Does nothing until both bodies are in the simulation.
void Physics::Impl::CreateConstraint(Constraint& constraint) {
  Joint& joint = constraint.joint;
  const Body* own = joint.GetObject().Get<Body>();
  if (!own || !own->actor_ || (joint.connected && !joint.connected->actor_)) return;
  constraint.own = own->actor_;
  constraint.other = joint.connected ? joint.connected->actor_ : nullptr;

  // Use the objects' current poses: the Bullet bodies catch up with moved objects only later.
  const auto frameOf = [](const Actor& actor) {
    return RigidTransform(actor.GetObject().GetPose().position, actor.GetObject().GetPose().rotation);
  };
  const RigidTransform ownFrame = frameOf(*constraint.own);
  const RigidTransform otherFrame = constraint.other ? frameOf(*constraint.other) : RigidTransform();
  const Vec3 anchor = joint.anchor * joint.GetObject().GetPose().scale;
  constraint.inOther = RigidTransform(otherFrame.ToLocal(ownFrame.ToWorld(anchor)), {});
  if (joint.hasCustomConnectedAnchor_)
    constraint.inOther.position = constraint.other
                                      ? joint.connectedAnchor_ * constraint.other->GetObject().GetPose().scale
                                      : joint.connectedAnchor_;
  constraint.inOwn.position = anchor;
  constraint.inOwn.right = ownFrame.InverseRotate(otherFrame.right);  // the connected body's current axes
  constraint.inOwn.up = ownFrame.InverseRotate(otherFrame.up);
  constraint.inOwn.forward = ownFrame.InverseRotate(otherFrame.forward);

  const btTransform identity = btTransform::getIdentity();
  btRigidBody& ownBody = *constraint.own->rigidBody;
  if (constraint.other)
    constraint.bulletConstraint =
        std::make_unique<btGeneric6DofSpring2Constraint>(*constraint.other->rigidBody, ownBody, identity, identity);
  else
    constraint.bulletConstraint = std::make_unique<btGeneric6DofSpring2Constraint>(ownBody, identity);
  // Wrong on purpose, so that the first update sets the frames.
  constraint.ownCentre = constraint.own->centreOfMass + Vec3::kOne;
  bullet->world.addConstraint(constraint.bulletConstraint.get(), !joint.collide);
}

/// Configures an axis for the next step, and returns where the joint is on it. Axes 0 to 2 are linear, 3 to 5 angular.
///
/// A spring is a soft constraint: a zero-width limit whose ERP and CFM come from its stiffness and damping. Being
/// implicit, it stays stable even if spring × step² far exceeds the mass. Beyond a limit, the axis is locked at that
/// limit instead.
static float UpdateAxis(const Joint& joint, btGeneric6DofSpring2Constraint& sixDof, int index, float step) {
  const bool isAngular = index >= 3;
  const int a = index % 3;
  const auto onAxis = [a](const Vec3& v) { return std::array{v.x, v.y, v.z}[static_cast<size_t>(a)]; };
  const JointMotion motion = (isAngular ? joint.angular : joint.linear)[static_cast<size_t>(a)];
  const JointDrive& drive = (isAngular ? joint.angularDrives : joint.linearDrives)[static_cast<size_t>(a)];
  float low = isAngular ? onAxis(joint.lowAngles) * kDegrees : -joint.linearLimit;
  float high = isAngular ? onAxis(joint.highAngles) * kDegrees : joint.linearLimit;
  if (motion == JointMotion::Locked) low = high = 0;
  const float coordinate = isAngular ? sixDof.getAngle(a) : sixDof.getRelativePivotPosition(a);

  constexpr float kLimitErp = 0.5f;  // fraction of a limit violation corrected per step
  sixDof.setParam(BT_CONSTRAINT_STOP_ERP, kLimitErp, index);
  sixDof.setParam(BT_CONSTRAINT_STOP_CFM, 0, index);
  const bool isSprung = motion != JointMotion::Locked && (drive.spring > 0 || drive.damper > 0);
  // Without a tolerance, rounding would lock the axis at its limit against the spring.
  constexpr float kLimitTolerance = 1e-4f;
  const bool isBeyondLimit =
      motion == JointMotion::Limited && (coordinate < low - kLimitTolerance || coordinate > high + kLimitTolerance);
  if (isSprung && !isBeyondLimit) {
    const btRigidBody& own = sixDof.getRigidBodyB();
    const btRigidBody& other = sixDof.getRigidBodyA();
    const float target = isAngular ? 0 : onAxis(joint.targetPosition);
    const btVector3 axis = sixDof.getAxis(a);
    const float inverseMass = isAngular
                                  ? axis.dot((own.getInvInertiaTensorWorld() + other.getInvInertiaTensorWorld()) * axis)
                                  : own.getInvMass() + other.getInvMass();
    // Bullet's solver converges only for a CFM below 1, so in short steps a weak spring gets extra damping.
    constexpr float kMaxCfm = 0.9f;
    const float stiffness =
        std::max(step * drive.spring + drive.damper, 1 / (kMaxCfm * step * std::max(inverseMass, 1e-12f)));
    sixDof.setLimit(index, target, target);
    sixDof.setParam(BT_CONSTRAINT_STOP_ERP, step * drive.spring / stiffness, index);
    sixDof.setParam(BT_CONSTRAINT_STOP_CFM, 1 / (step * stiffness * std::max(inverseMass, 1e-12f)), index);
  } else if (motion == JointMotion::Free) {
    FreeAxis(sixDof, index);
  } else if (isBeyondLimit && isSprung) {
    const float limit = coordinate < low ? low : high;
    sixDof.setLimit(index, limit, limit);
  } else {
    sixDof.setLimit(index, low, high);
  }
  return coordinate;
}

/// Prepares a constraint for the next step, and reads the joint's coordinates.
void Physics::Impl::UpdateConstraint(Constraint& constraint, float step) {
  if (!constraint.bulletConstraint) return;
  Joint& joint = constraint.joint;
  btGeneric6DofSpring2Constraint& sixDof = *constraint.bulletConstraint;
  const Vec3 otherCentre = constraint.other ? constraint.other->centreOfMass : Vec3{};
  if (!(constraint.ownCentre == constraint.own->centreOfMass) || !(constraint.otherCentre == otherCentre)) {
    RigidTransform inOwn = constraint.inOwn;
    RigidTransform inOther = constraint.inOther;
    constraint.ownCentre = constraint.own->centreOfMass;
    constraint.otherCentre = otherCentre;
    inOwn.position -= constraint.ownCentre;
    inOther.position -= constraint.otherCentre;
    sixDof.setFrames(inOther.ToBulletTransform(), inOwn.ToBulletTransform());
  }
  sixDof.calculateTransforms();
  sixDof.setBreakingImpulseThreshold(std::min(joint.breakForce, 1e30f) * step);
  if (sixDof.getRigidBodyA().getInvMass() + sixDof.getRigidBodyB().getInvMass() == 0) {
    for (int i = 0; i < 6; ++i) FreeAxis(sixDof, i);  // both are immovable, and Bullet would divide by zero
    return;
  }
  float coordinates[6];
  for (int i = 0; i < 6; ++i) coordinates[i] = UpdateAxis(joint, sixDof, i, step);
  joint.offset_ = {coordinates[0], coordinates[1], coordinates[2]};
  joint.angles_ = Vec3{coordinates[3], coordinates[4], coordinates[5]} / kDegrees;
}

void Physics::Impl::RemoveBrokenJoints() {
  std::vector<Ref<Joint>> broken;
  for (const auto& constraint : constraints)
    if (constraint->bulletConstraint && !constraint->bulletConstraint->isEnabled())
      broken.emplace_back(constraint->joint);
  for (const Ref<Joint>& joint : broken)
    if (joint) joint->GetObject().Remove(*joint);
}

}  // namespace engine
