// The wheel's own step, and the springs that carry the car.
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

void Q3DW_WheelCollider::Wake() {
  ResetWheel();
}

void Q3DW_WheelCollider::Start() {
  body_ = GetObject().Find<Body>(Search::Parents);
  suspensionDistance_ = targetSuspensionDistance;
}

void Q3DW_WheelCollider::Physics() {
  Body* body = body_.Get();
  if (!body) return;
  step_ = GetWorld().physicsStep;
  dt_ = StepFactor(step_);
  const Pose& pose = GetObject().GetPose();
  const float turn = steeringAngle * kDegrees, sine = std::sin(turn), cosine = std::cos(turn);
  const Vec3 right = pose.rotation * Vec3::kRight, forward = pose.rotation * Vec3::kForward;
  mount_ = {pose.position, right * cosine - forward * sine, pose.rotation * Vec3::kUp, forward * cosine + right * sine};
  wheelVelocity_ = body->VelocityAt(mount_.position);

  RestorePosition();
  const bool carries = IsOnRays() && tuning.applyWheelForces;
  if (carries) UpdateSuspensionQVS();
  if (!IsOnRays()) UpdateSuspensionBuiltin();
  Slips();
  UpdateWheel();
  if (carries) QVSSuspensionForces();
  SlipForces();
  ApplyWheelWeightForce();
  ChooseHit();
  if (!tuning.visualPositionLimiter) return;
  const Vec3 &least = tuning.vMaxNegativeShift, &most = tuning.vMaxPositiveShift;
  pivot_ = {std::clamp(pivot_.x, -least.x, most.x), std::clamp(pivot_.y, -least.y, most.y),
            std::clamp(pivot_.z, -least.z, most.z)};
}

void Q3DW_WheelCollider::RestorePosition() {
  appPointDistance_ = mount_.up * forceAppPointDistance;
  if (!IsOnRays()) return;
  const float working = 2 * targetSuspensionDistance;
  float share = 1;  // on its roof the wheel sinks into the car
  if (mount_.up.y < 0) {
    const float sprungForce = sprungMass_ * GetWorld().Get<engine::Physics>().gravity.Length();
    share = 1 + 5 * mount_.up.y / (suspensionSpring.spring.y / sprungForce + 1);
  }
  if (suspensionDistance_ != share * working) {
    Ease(suspensionDistance_, share * working, step_ * 10);
    if (std::abs(suspensionDistance_ - working) < 0.001f) suspensionDistance_ = working;
  }
  finalSuspensionDistance_ = suspensionDistance_ * suspensionSpring.targetPosition;
}

void Q3DW_WheelCollider::QVSSuspensionForces() {
  force_ = {};
  const bool vertical = tuning.activeCollision[kBottom] || tuning.activeCollision[kTop];
  const bool lengthways = tuning.activeCollision[kFront] || tuning.activeCollision[kRear];
  for (uint16_t index : active_) {
    Q3DW_ColliderParameters& ray = rays_[index];
    if (vertical) PushVertically(ray);
    if (lengthways) PushForward(ray);
  }
  for (Vec3& force : force_) force *= tuning.qvsStiffness_Param;  // as reported; what acted stays
}

/// A spring pushes along the normal of what it stands on, and less so while the mount moves away.
void Q3DW_WheelCollider::PushAt(Q3DW_ColliderParameters& ray, ContactKind kind, float force) {
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  if (!contact.isGrounded || !tuning.activeCollision[kind]) return;
  const float leaving = Dot(wheelVelocity_, contact.normal);
  if (leaving > 0) force /= leaving * wheelDampingRate + 1;
  const Vec3 push = contact.normal * (force / static_cast<float>(numGrounded_));
  force_[kind] += push;
  ApplyForce(push, contact);
}

/// The force on this contact that stops the wheel within this step. More would throw the car up faster than it came
/// down.
float Q3DW_WheelCollider::StoppingForce(const Q3DW_ColliderParameters::Contact& contact) const {
  // A push beside the centre of mass turns the car, too, and so finds less mass to move.
  const Vec3 arm = contact.point + appPointDistance_ - body_->WorldCentreOfMass();
  const Vec3 turn = body_->GetObject().Rotation().Inverse() * Cross(arm, contact.normal);
  const float felt = 1 / (1 / body_->mass + Dot(turn, turn / body_->Inertia()));
  const auto shares = static_cast<float>(numGrounded_);
  return -Dot(contact.normal, wheelVelocity_) * std::min(sprungMass_, felt) / (step_ * shares);
}

/// What a stop of the suspension would push with: the more, the deeper and faster the wheel comes.
float Q3DW_WheelCollider::EndStopForce(const Q3DW_ColliderParameters::Contact& contact, float spring,
                                       float depth) const {
  return sprungMass_ * spring / static_cast<float>(numGrounded_) * -Dot(contact.normal, wheelVelocity_) * depth;
}

void Q3DW_WheelCollider::PushVertically(Q3DW_ColliderParameters& ray) {
  const float shift = ray.shiftVertical;
  const float spring = (shift - finalSuspensionDistance_) * suspensionSpring.spring.y;
  float damper = (shift - ray.shiftVerticalPrev) / step_ * suspensionSpring.damper.y;
  if (tuning.limitDamper) damper = std::clamp(damper, -std::abs(spring), std::abs(spring));
  const float force = spring + damper;
  if (force > 0) PushAt(ray, kBottom, force);
  if (force < 0) PushAt(ray, kTop, -force);

  const auto stands = [&](ContactKind kind) { return tuning.activeCollision[kind] && ray.contacts[kind].isGrounded; };
  const ContactKind kind = stands(kBottom) ? kBottom : kTop;
  const float depth = std::abs(shift) - suspensionDistance_ - tuning.endOfStrokeDistance;
  if (!tuning.calculateEndOfStrokeVertical || !stands(kind) || depth <= 0) {
    ray.verticalEndOfStroke = 0;
    return;
  }
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  if (Dot(contact.normal, wheelVelocity_) >= 0) return;
  const float target = EndStopForce(contact, tuning.endOfStrokeVerticalSpring, std::min(depth, ray.radius / 10));
  if (ray.verticalEndOfStroke > target)  // rises at once, falls slowly
    Damp(ray.verticalEndOfStroke, target, tuning.endOfStrokeVerticalDamper, dt_);
  else
    ray.verticalEndOfStroke = target;
  ray.verticalEndOfStroke = std::min(ray.verticalEndOfStroke, StoppingForce(contact));
  force_[kind] += contact.normal * ray.verticalEndOfStroke;
  ApplyForce(contact.normal * ray.verticalEndOfStroke, contact, false);
}

void Q3DW_WheelCollider::PushForward(Q3DW_ColliderParameters& ray) {
  const float shift = ray.shiftForward;
  const float spring = shift * suspensionSpring.spring.z;
  float damper = (shift - ray.shiftForwardPrev) / step_ * suspensionSpring.damper.z;
  if (tuning.limitDamper) damper = std::clamp(damper, -std::abs(spring), std::abs(spring));
  const float force = spring + damper;
  if (force < 0) PushAt(ray, kFront, -force);
  if (force > 0) PushAt(ray, kRear, force);

  const ContactKind kind = ray.contacts[kFront].isGrounded ? kFront : kRear;
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  if (!tuning.calculateEndOfStrokeForward || !contact.isGrounded || shift == 0) {
    ray.forwardEndOfStroke = 0;
    return;
  }
  if (Dot(contact.normal, wheelVelocity_) >= 0) return;
  const float target = EndStopForce(contact, tuning.endOfStrokeForwardSpring, std::min(shift * shift, ray.radius / 10));
  Damp(ray.forwardEndOfStroke, target, tuning.endOfStrokeForwardDamper, dt_);
  ray.forwardEndOfStroke = std::min(ray.forwardEndOfStroke, StoppingForce(contact));
  force_[kind] += contact.normal * ray.forwardEndOfStroke;
  ApplyForce(contact.normal * ray.forwardEndOfStroke, contact, false);
}

void Q3DW_WheelCollider::ApplyForce(const Vec3& force, const Q3DW_ColliderParameters::Contact& contact,
                                    bool pushesBack) {
  body_->AddForceAt(force, contact.point + appPointDistance_);
  if (!pushesBack || !tuning.applyForceToOther || !contact.collider) return;
  if (Body* other = contact.collider->GetBody()) other->AddForceAt(-force, contact.point);
}

// ---- what others read ----

float Q3DW_WheelCollider::SprungMass() const {
  return IsOnRays() || !builtinWheelCollider ? sprungMass_ : builtinWheelCollider->SprungMass();
}

float Q3DW_WheelCollider::Radius(float aside) const {
  const float share = width_ > 0 ? Clamp01(std::abs(aside) / (width_ / 2)) : 0;
  return centerRadius_ + (borderRadius_ - centerRadius_) * share;
}

bool Q3DW_WheelCollider::IsGrounded() const {
  return std::find(isGrounded_.begin(), isGrounded_.end(), true) != isGrounded_.end();
}

bool Q3DW_WheelCollider::GetGroundHit(GenericWheelHit& hit) const {
  hit = hit_;
  return isGrounded_[kBottom];
}

void Q3DW_WheelCollider::GetWorldPose(Vec3& position, Quat& rotation) const {
  position = GetObject().ToWorld(pivot_);
  rotation = GetObject().Rotation() * Quat::AxisAngle(Vec3::kUp, steeringAngle);
}

void Q3DW_WheelCollider::ResetWheel() {
  angularVelocity_ = 0;
  verticalShift_ = forwardShift_ = 0;
  wheelVelocity_ = displacement_ = {};
  force_ = {};
  hit_ = {};
  for (Q3DW_ColliderParameters& ray : rays_) {
    for (Q3DW_ColliderParameters::Contact& contact : ray.contacts) {
      const Vec3 smoothed = contact.totalSlipForce;
      contact = {};
      contact.totalSlipForce = smoothed;
    }
    ray.sidewaysSlip = 0;
    ray.shiftVertical = ray.shiftVerticalPrev = ray.shiftForward = ray.shiftForwardPrev = 0;
    ray.verticalEndOfStroke = ray.forwardEndOfStroke = 0;
  }
}

}  // namespace vehicle_sim
