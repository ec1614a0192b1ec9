// The wheel's physics step, and the suspension: spring, damper and bump stops.
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

// Clears motion and contact state but leaves body_ alone; that handle is looked up in Start.
void Q3DW_WheelCollider::Wake() {
  ResetWheel();
}

void Q3DW_WheelCollider::Start() {
  // The car's body sits on this object or above it. Physics returns early for as long as body_
  // yields none.
  body_ = GetObject().Find<Body>(Search::Parents);
  suspensionDistance_ = targetSuspensionDistance;
}

// One step in a fixed order. Slips reads force_ before QVSSuspensionForces clears and refills it,
// and it uses the wheelConstant_ left by the last UpdateWheel. SlipForces needs the slips
// evaluated earlier in the same step.
void Q3DW_WheelCollider::Physics() {
  Body* body = body_.Get();
  if (!body) return;
  step_ = GetWorld().physicsStep;
  dt_ = StepFactor(step_);
  const Pose& pose = GetObject().GetPose();
  const float angle = steeringAngle * kDegrees;
  const float sine = std::sin(angle);
  const float cosine = std::cos(angle);
  const Vec3 right = pose.rotation * Vec3::kRight;
  const Vec3 forward = pose.rotation * Vec3::kForward;
  // Turns the right and forward axes about the car's up axis. At 90 degrees, forward becomes the
  // car's right and right becomes its rear, so a positive angle steers to the right.
  mount_ = {pose.position, right * cosine - forward * sine, pose.rotation * Vec3::kUp, forward * cosine + right * sine};
  wheelVelocity_ = body->VelocityAt(mount_.position);

  RestorePosition();
  const bool carries = UsesRaycasts() && tuning.applyWheelForces;
  if (carries) UpdateSuspensionQVS();
  if (!UsesRaycasts()) UpdateSuspensionBuiltin();
  Slips();
  UpdateWheel();
  if (carries) QVSSuspensionForces();
  SlipForces();
  ApplyWheelWeightForce();
  UpdateReportedHit();
  if (!tuning.visualPositionLimiter) return;
  const Vec3& minShift = tuning.vMaxNegativeShift;
  const Vec3& maxShift = tuning.vMaxPositiveShift;
  // Both limits are magnitudes: a negative shift of 0.1 allows y down to -0.1. std::clamp needs
  // the lower bound not to exceed the upper one.
  pivot_ = {std::clamp(pivot_.x, -minShift.x, maxShift.x), std::clamp(pivot_.y, -minShift.y, maxShift.y),
            std::clamp(pivot_.z, -minShift.z, maxShift.z)};
}

// The built-in suspension only needs the application offset; its suspensionDistance_ stays as
// Start set it.
void Q3DW_WheelCollider::RestorePosition() {
  appPointDistance_ = mount_.up * forceAppPointDistance;
  if (!UsesRaycasts()) return;
  const float fullTravel = 2 * targetSuspensionDistance;
  float fraction = 1;  // upside down, the wheel retracts
  if (mount_.up.y < 0) {
    const float sprungForce = sprungMass_ * GetWorld().Get<engine::Physics>().gravity.Length();
    constexpr float kRetraction = 5;
    // A stiffer spring retracts less. Fully inverted (up.y = -1) with a spring of 9 times the
    // sprung force, the fraction is 1 - 5 / (9 + 1) = 0.5.
    fraction = 1 + kRetraction * mount_.up.y / (suspensionSpring.spring.y / sprungForce + 1);
  }
  if (suspensionDistance_ != fraction * fullTravel) {
    constexpr float kTravelRate = 10;  // 1/s
    constexpr float kSnap = 0.001f;    // m
    Ease(suspensionDistance_, fraction * fullTravel, step_ * kTravelRate);
    // Landing exactly on the full travel makes the comparison above fail for an upright wheel,
    // which ends the easing.
    if (std::abs(suspensionDistance_ - fullTravel) < kSnap) suspensionDistance_ = fullTravel;
  }
  // The shift at which the vertical spring gives no force. A travel of 0.4 m with a target
  // position of 0.5 puts it at 0.2 m.
  finalSuspensionDistance_ = suspensionDistance_ * suspensionSpring.targetPosition;
}

void Q3DW_WheelCollider::QVSSuspensionForces() {
  // The contacts add to force_ with +=, so last step's sums must go first.
  force_ = {};
  const bool vertical = tuning.activeCollision[kBottom] || tuning.activeCollision[kTop];
  const bool longitudinal = tuning.activeCollision[kFront] || tuning.activeCollision[kRear];
  for (uint16_t index : active_) {
    Q3DW_ColliderParameters& ray = rays_[index];
    if (vertical) ApplyVerticalSuspension(ray);
    if (longitudinal) ApplyLongitudinalSuspension(ray);
  }
  for (Vec3& force : force_) force *= tuning.qvsStiffness_Param;  // scales only the reported force
}

/// Applies a spring force along the contact normal, softened during rebound.
void Q3DW_WheelCollider::ApplySpringForce(Q3DW_ColliderParameters& ray, ContactKind kind, float force) {
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  if (!ray.Touches(kind) || !tuning.activeCollision[kind]) return;
  const float separationSpeed = Dot(wheelVelocity_, contact.normal);
  // Separating at 2 m/s with a damping rate of 0.5 halves the force: 2 * 0.5 + 1 = 2.
  if (separationSpeed > 0) force /= separationSpeed * wheelDampingRate + 1;
  // Each contact takes an equal share, so more rays don't stiffen the spring: 4000 N over 4
  // contacts is 1000 N each.
  const Vec3 push = contact.normal * (force / static_cast<float>(numGrounded_));
  force_[kind] += push;
  ApplyForce(push, contact);
}

/// The force that cancels the approach velocity in one step. More would add energy.
float Q3DW_WheelCollider::StoppingForce(const Q3DW_ColliderParameters::Contact& contact) const {
  // An off-centre force also rotates the body, which lowers the effective mass.
  const Vec3 arm = contact.point + appPointDistance_ - body_->WorldCentreOfMass();
  // The arm is turned into the body's own axes because the inertia is divided out per axis.
  const Vec3 torqueArm = body_->GetObject().Rotation().Inverse() * Cross(arm, contact.normal);
  const float effectiveMass = 1 / (1 / body_->mass + Dot(torqueArm, torqueArm / body_->Inertia()));
  const auto contactCount = static_cast<float>(numGrounded_);
  // Positive only while approaching, which both callers check first. At 1 m/s, 300 kg, a 0.02 s
  // step and 4 contacts, it is 300 / 0.08 = 3750 N per contact.
  return -Dot(contact.normal, wheelVelocity_) * std::min(sprungMass_, effectiveMass) / (step_ * contactCount);
}

/// Bump stop force, proportional to approach speed and to depth, up to a tenth of the tyre's radius.
float Q3DW_WheelCollider::EndStopForce(const Q3DW_ColliderParameters::Contact& contact, float spring, float depth,
                                       float radius) const {
  return sprungMass_ * spring / static_cast<float>(numGrounded_) * -Dot(contact.normal, wheelVelocity_) *
         std::min(depth, radius / 10);
}

void Q3DW_WheelCollider::ApplyVerticalSuspension(Q3DW_ColliderParameters& ray) {
  const float shift = ray.shiftVertical;
  const float spring = (shift - finalSuspensionDistance_) * suspensionSpring.spring.y;
  float damper = (shift - ray.shiftVerticalPrev) / step_ * suspensionSpring.damper.y;
  // The damper can cancel the spring but not reverse it: a spring of 500 N and a damper of -800 N
  // give 0, and no contact is pushed.
  if (tuning.limitDamper) damper = std::clamp(damper, -std::abs(spring), std::abs(spring));
  const float force = spring + damper;
  // The sign picks the contact and its normal gives the direction, so ApplySpringForce gets a
  // positive magnitude. At exactly 0, neither is pushed.
  if (force > 0) ApplySpringForce(ray, kBottom, force);
  if (force < 0) ApplySpringForce(ray, kTop, -force);

  const auto isTouching = [&](ContactKind kind) { return tuning.activeCollision[kind] && ray.Touches(kind); };
  const ContactKind kind = isTouching(kBottom) ? kBottom : kTop;
  // Only travel beyond the suspension's range and the extra margin counts: a shift of 0.45 m with
  // a range of 0.4 m and a margin of 0.02 m is 0.03 m deep.
  const float depth = std::abs(shift) - suspensionDistance_ - tuning.endOfStrokeDistance;
  if (!tuning.calculateEndOfStrokeVertical || !isTouching(kind) || depth <= 0) {
    // Forgets the stored force, so that the next impact doesn't start from an old one.
    ray.verticalEndOfStroke = 0;
    return;
  }
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  // During rebound the stop doesn't push, but its stored force is kept for a renewed approach.
  if (Dot(contact.normal, wheelVelocity_) >= 0) return;
  const float target = EndStopForce(contact, tuning.endOfStrokeVerticalSpring, depth, ray.radius);
  if (ray.verticalEndOfStroke > target)  // rises at once, falls slowly
    Damp(ray.verticalEndOfStroke, target, tuning.endOfStrokeVerticalDamper, dt_);
  else
    ray.verticalEndOfStroke = target;
  // Capped after the damping, since a slowly falling force from a faster approach could exceed
  // what stops the present one.
  ray.verticalEndOfStroke = std::min(ray.verticalEndOfStroke, StoppingForce(contact));
  force_[kind] += contact.normal * ray.verticalEndOfStroke;
  ApplyForce(contact.normal * ray.verticalEndOfStroke, contact, false);
}

void Q3DW_WheelCollider::ApplyLongitudinalSuspension(Q3DW_ColliderParameters& ray) {
  const float shift = ray.shiftForward;
  // Unlike the vertical spring, this one rests at a shift of 0. A negative total pushes on the
  // front contact, a positive one on the rear.
  const float spring = shift * suspensionSpring.spring.z;
  float damper = (shift - ray.shiftForwardPrev) / step_ * suspensionSpring.damper.z;
  if (tuning.limitDamper) damper = std::clamp(damper, -std::abs(spring), std::abs(spring));
  const float force = spring + damper;
  if (force < 0) ApplySpringForce(ray, kFront, -force);
  if (force > 0) ApplySpringForce(ray, kRear, force);

  const ContactKind kind = ray.Touches(kFront) ? kFront : kRear;
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  if (!tuning.calculateEndOfStrokeForward || !ray.Touches(kind) || shift == 0) {
    ray.forwardEndOfStroke = 0;
    return;
  }
  if (Dot(contact.normal, wheelVelocity_) >= 0) return;
  // Squaring makes the depth independent of the shift's sign: 0.1 m either way gives 0.01. This
  // stop is damped while rising as well as falling.
  const float target = EndStopForce(contact, tuning.endOfStrokeForwardSpring, shift * shift, ray.radius);
  Damp(ray.forwardEndOfStroke, target, tuning.endOfStrokeForwardDamper, dt_);
  ray.forwardEndOfStroke = std::min(ray.forwardEndOfStroke, StoppingForce(contact));
  force_[kind] += contact.normal * ray.forwardEndOfStroke;
  ApplyForce(contact.normal * ray.forwardEndOfStroke, contact, false);
}

void Q3DW_WheelCollider::ApplyForce(const Vec3& force, const Q3DW_ColliderParameters::Contact& contact,
                                    bool appliesReaction) {
  // The body is pushed at a point raised along the mount's up axis, while the reaction below acts
  // at the contact itself.
  body_->AddForceAt(force, contact.point + appPointDistance_);
  if (!appliesReaction || !tuning.applyForceToOther || !contact.collider) return;
  if (Body* other = contact.collider->GetBody()) other->AddForceAt(-force, contact.point);
}

// ---- accessors ----

float Q3DW_WheelCollider::SprungMass() const {
  return UsesRaycasts() || !builtinWheelCollider ? sprungMass_ : builtinWheelCollider->SprungMass();
}

float Q3DW_WheelCollider::Radius(float lateralOffset) const {
  // Blends from the centre radius to the border radius and holds the latter past the edge. With
  // radii of 0.34 and 0.32 m and a width of 0.2 m, an offset of 0.05 m gives 0.33 m. Without a
  // width, the centre radius applies.
  const float fraction = width_ > 0 ? Clamp01(std::abs(lateralOffset) / (width_ / 2)) : 0;
  return centerRadius_ + (borderRadius_ - centerRadius_) * fraction;
}

bool Q3DW_WheelCollider::IsGrounded() const {
  return std::find(isGrounded_.begin(), isGrounded_.end(), true) != isGrounded_.end();
}

bool Q3DW_WheelCollider::GetGroundHit(GenericWheelHit& hit) const {
  // The hit is written even when the result is false, and only the bottom sector counts as ground
  // here, whereas IsGrounded accepts any sector.
  hit = hit_;
  return isGrounded_[kBottom];
}

void Q3DW_WheelCollider::GetWorldPose(Vec3& position, Quat& rotation) const {
  position = HubPosition();
  rotation = GetObject().Rotation() * Quat::AxisAngle(Vec3::kUp, steeringAngle);
}

// Leaves pivot_, suspensionDistance_ and the spring settings as they are.
void Q3DW_WheelCollider::ResetWheel() {
  angularVelocity_ = 0;
  verticalShift_ = forwardShift_ = 0;
  wheelVelocity_ = displacement_ = {};
  force_ = {};
  hit_ = {};
  for (Q3DW_ColliderParameters& ray : rays_) {
    for (Q3DW_ColliderParameters::Contact& contact : ray.contacts) {
      // The smoothed tyre force survives the reset, so SlipForces goes on blending from it instead
      // of from zero.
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
