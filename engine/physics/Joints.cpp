#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

void Joint::Enable() {
  Physics::Impl* physics = Physics::Of(*this);
  if (!physics) return;
  physics->ties.push_back(std::make_unique<Tie>(*this));
  physics->stale = true;
}

void Joint::Disable() {
  Physics::Impl* physics = Physics::Of(*this);
  if (!physics) return;
  for (const auto& tie : physics->ties)
    if (&tie->joint == this && tie->constraint) physics->library->world.removeConstraint(tie->constraint.get());
  std::erase_if(physics->ties, [this](const auto& tie) { return &tie->joint == this; });
}

void Joint::SetConnectedAnchor(const Vec3& anchorInConnected) {
  ownConnectedAnchor_ = true;
  connectedAnchor_ = anchorInConnected;
  if (!IsOn()) return;
  Disable();
  Enable();
}

/// Waits until both bodies are there.
void Physics::Impl::Make(Tie& tie) {
  Joint& joint = tie.joint;
  const Body* own = joint.GetObject().Get<Body>();
  if (!own || !own->thing_ || (joint.connected && !joint.connected->thing_)) return;
  tie.own = own->thing_;
  tie.other = joint.connected ? joint.connected->thing_ : nullptr;

  // Where the objects are now: the bodies follow moved ones only after this.
  const auto frame = [](const Thing& thing) {
    return Frame(thing.GetObject().GetPose().position, thing.GetObject().GetPose().rotation);
  };
  const Frame here = frame(*tie.own), there = tie.other ? frame(*tie.other) : Frame();
  const Vec3 anchor = joint.anchor * joint.GetObject().GetPose().scale;
  tie.inOther = Frame(there.ToLocal(here.ToWorld(anchor)), {});
  if (joint.ownConnectedAnchor_)
    tie.inOther.position =
        tie.other ? joint.connectedAnchor_ * tie.other->GetObject().GetPose().scale : joint.connectedAnchor_;
  tie.inOwn.position = anchor;
  tie.inOwn.right = here.TurnBack(there.right);  // the axes of the other body, as they lie now
  tie.inOwn.up = here.TurnBack(there.up);
  tie.inOwn.forward = here.TurnBack(there.forward);

  const btTransform none = btTransform::getIdentity();
  btRigidBody& moved = *tie.own->rigid;
  tie.constraint = tie.other ? std::make_unique<btGeneric6DofSpring2Constraint>(*tie.other->rigid, moved, none, none)
                             : std::make_unique<btGeneric6DofSpring2Constraint>(moved, none);
  tie.ownCentre = tie.own->centre + Vec3::kOne;  // not yet told
  library->world.addConstraint(tie.constraint.get(), !joint.collide);
}

/// Sets each axis for the next step. A spring is a limit closed to one point and softened: worked out with the bodies,
/// it stays stable where spring × step² is far above the mass. Beyond a stop the axis is closed there instead.
void Physics::Impl::Drive(Tie& tie, float step) {
  if (!tie.constraint) return;
  Joint& joint = tie.joint;
  btGeneric6DofSpring2Constraint& constraint = *tie.constraint;
  const Vec3 otherCentre = tie.other ? tie.other->centre : Vec3{};
  if (!(tie.ownCentre == tie.own->centre) || !(tie.otherCentre == otherCentre)) {
    Frame inOwn = tie.inOwn, inOther = tie.inOther;
    inOwn.position -= tie.ownCentre = tie.own->centre;
    inOther.position -= tie.otherCentre = otherCentre;
    constraint.setFrames(inOther.Transform(), inOwn.Transform());
  }
  constraint.calculateTransforms();
  constraint.setBreakingImpulseThreshold(std::min(joint.breakForce, 1e30f) * step);
  const btRigidBody &own = constraint.getRigidBodyB(), &other = constraint.getRigidBodyA();
  if (own.getInvMass() + other.getInvMass() == 0) {  // nothing could give way, and the library would divide by that
    for (int i = 0; i < 6; ++i) constraint.setLimit(i, 1, -1);
    return;
  }

  float found[6];
  for (int i = 0; i < 6; ++i) {
    const bool turns = i >= 3;
    const int a = i % 3;
    const auto part = [a](const Vec3& v) { return a == 0 ? v.x : a == 1 ? v.y : v.z; };
    const JointMotion motion = (turns ? joint.angular : joint.linear)[static_cast<size_t>(a)];
    const JointDrive& drive = (turns ? joint.angularDrives : joint.linearDrives)[static_cast<size_t>(a)];
    float low = turns ? part(joint.lowAngles) * kDegrees : -joint.linearLimit;
    float high = turns ? part(joint.highAngles) * kDegrees : joint.linearLimit;
    if (motion == JointMotion::Locked) low = high = 0;
    const float at = found[i] = turns ? constraint.getAngle(a) : constraint.getRelativePivotPosition(a);

    constexpr float kStopPull = 0.5f;  // share of an error that a stop takes back in a step
    constraint.setParam(BT_CONSTRAINT_STOP_ERP, kStopPull, i);
    constraint.setParam(BT_CONSTRAINT_STOP_CFM, 0, i);
    const bool isSprung = motion != JointMotion::Locked && (drive.spring > 0 || drive.damper > 0);
    // A little more than the stop, or rounding would hold it there against its spring.
    constexpr float kBeyond = 1e-4f;
    const bool isBeyond = motion == JointMotion::Limited && (at < low - kBeyond || at > high + kBeyond);
    if (isSprung && !isBeyond) {
      const float target = turns ? 0 : part(joint.targetPosition);
      const btVector3 axis = constraint.getAxis(a);
      const float ease = turns ? axis.dot((own.getInvInertiaTensorWorld() + other.getInvInertiaTensorWorld()) * axis)
                               : own.getInvMass() + other.getInvMass();
      // The library only settles on softness below 1. In small steps a weak spring is damped more than it asks for.
      constexpr float kSoftest = 0.9f;
      const float stiffness =
          std::max(step * drive.spring + drive.damper, 1 / (kSoftest * step * std::max(ease, 1e-12f)));
      constraint.setLimit(i, target, target);
      constraint.setParam(BT_CONSTRAINT_STOP_ERP, step * drive.spring / stiffness, i);
      constraint.setParam(BT_CONSTRAINT_STOP_CFM, 1 / (step * stiffness * std::max(ease, 1e-12f)), i);
    } else if (motion == JointMotion::Free) {
      constraint.setLimit(i, 1, -1);
    } else if (isBeyond && isSprung) {
      constraint.setLimit(i, at < low ? low : high, at < low ? low : high);
    } else {
      constraint.setLimit(i, low, high);
    }
  }
  joint.offset_ = {found[0], found[1], found[2]};
  joint.angles_ = Vec3{found[3], found[4], found[5]} / kDegrees;
}

void Physics::Impl::BreakTies() {
  std::vector<Ref<Joint>> broken;
  for (const auto& tie : ties)
    if (tie->constraint && !tie->constraint->isEnabled()) broken.emplace_back(tie->joint);
  for (const Ref<Joint>& joint : broken)
    if (joint) joint->GetObject().Remove(*joint);
}

}  // namespace engine
