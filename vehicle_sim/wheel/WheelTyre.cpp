// Tyre model: combined longitudinal and lateral slip, load sensitivity, and wheel spin.
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

/// Clamps a force to `limit` N per m/s of slip, so that one step can't reverse the slip.
static float LimitSlip(float limit, float force, float slip) {
  if (force > 0) return std::min(force, limit * slip);
  return force < 0 ? std::max(force, limit * slip) : 0;
}

void Q3DW_WheelCollider::Slips() {
  const float gravity = GetWorld().Get<engine::Physics>().gravity.Length();
  const float sprungForce = std::max(SprungMass() * gravity, 1e-3f);
  for (ContactKind kind : kAllKinds) {
    if (kind != kBottom && !UsesRaycasts()) break;
    // Grip grows with load, up to a limit.
    const float maxLoad = kind == kBottom ? 1.5f : 2.0f;  // times the load at rest
    const float load = std::min(force_[kind].Length() / sprungForce, maxLoad);
    const float target = 1 + Clamp01(tuning.qvsFrictionDepFromCompressionFraction) * (load - 1);
    Damp(compression_[kind], target, tuning.qvsFrictionDepFromCompressionDamper, dt_);
    stiffnessMult_[kind] = tuning.qvsFrictionDepFromCompressionActive ? Square(compression_[kind]) : 1;
  }

  const float sideways = Dot(wheelVelocity_, mount_.right);
  const float surfaceSpeed = angularVelocity_ * Circumference() / kFullTurn;
  constexpr float kSidewaysLimit = 10000;
  const float sidewaysLimit = kSidewaysLimit / dt_;
  const float spinLimit = wheelConstant_ * kFullTurn;
  for (uint16_t index : active_) {
    Q3DW_ColliderParameters& ray = rays_[index];
    ray.sidewaysSlip = sideways;
    bool hasContact = false;  // only a ray's first touching sector produces friction
    for (ContactKind kind : kAllKinds) {
      if (!ray.is[kind]) continue;
      Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
      contact.evaluatedForwardSlip = contact.evaluatedSidewaysSlip = 0;
      if (!contact.isGrounded) continue;
      const Vec3 along = Cross(mount_.right, contact.normal);
      const float ground = Dot(wheelVelocity_, along) * along.Length();
      contact.forwardSlip = kind == kBottom || kind == kFront ? surfaceSpeed - ground : -ground - surfaceSpeed;
      if (hasContact || !tuning.activeCollision[kind]) continue;
      EvaluateSlip(ray, kind, sidewaysLimit, spinLimit);
      hasContact = true;
    }
  }
}

/// Both curves are evaluated at the combined slip (friction circle), so wheelspin reduces lateral grip.
void Q3DW_WheelCollider::EvaluateSlip(Q3DW_ColliderParameters& ray, ContactKind kind, float sidewaysLimit,
                                      float spinLimit) {
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  const float forward = contact.forwardSlip;
  const float sideways = ray.sidewaysSlip;
  const float total = std::sqrt(forward * forward + sideways * sideways);
  constexpr float kNoSlip = 1e-5f;  // m/s
  if (total <= kNoSlip) return;
  // Static friction: at low speed the limits are raised, so that a braked car holds on a slope.
  constexpr float kStaticSpeed = 5;  // m/s
  constexpr float kStaticSpinGain = 15;
  constexpr float kStaticSidewaysGain = 1.8f;
  const bool isSlow = wheelVelocity_.SquaredLength() < Square(kStaticSpeed);
  if (isSlow && std::abs(forward) <= forwardFriction.StaticSlip() && brakeTorque >= 1) spinLimit *= kStaticSpinGain;
  if (isSlow && std::abs(sideways) <= sidewaysFriction.StaticSlip()) sidewaysLimit *= kStaticSidewaysGain;
  const float load = stiffnessMult_[kind] / total;
  contact.evaluatedForwardSlip = LimitSlip(spinLimit, forward * forwardFriction.Evaluate(total) * load, forward);
  contact.evaluatedSidewaysSlip =
      LimitSlip(sidewaysLimit, sideways * sidewaysFriction.Evaluate(total) * load, sideways);
}

void Q3DW_WheelCollider::UpdateWheel() {
  constexpr float kSpinResistance = 8;  // torque (scaled) per kg m² that changes the spin by 1 degree/s in a step
  wheelConstant_ = angularInertia_ * kSpinResistance / dt_;
  if (numGrounded_ > 0) {
    const float divisor = wheelConstant_ * Circumference() * static_cast<float>(numGrounded_);
    for (uint16_t index : active_)
      for (ContactKind kind : kAllKinds) {
        if (!rays_[index].Touches(kind) || !tuning.activeCollision[kind] || !tuning.frictionForceActive[kind]) continue;
        const float deceleration = rays_[index].contacts[kind].evaluatedForwardSlip / divisor;
        angularVelocity_ += kind == kTop || kind == kFront ? deceleration : -deceleration;
      }
  }
  angularVelocity_ += motorTorque / wheelConstant_;
  angularVelocity_ = MoveTowards(angularVelocity_, 0, (brakeTorque + wheelFriction) / wheelConstant_);
}

void Q3DW_WheelCollider::SlipForces() {
  if (!tuning.applyWheelForces) return;
  const Vec3& forward = mount_.forward;
  const float smooth = Clamp01(dt_ * (1 - tuning.slipForceDamp));
  constexpr float kShiftGain = 4;
  for (uint16_t index : active_) {
    if (numGrounded_ == 0) break;
    Q3DW_ColliderParameters& ray = rays_[index];
    for (ContactKind kind : kAllKinds) {
      Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
      if (!ray.Touches(kind) || !tuning.activeCollision[kind]) continue;
      const float weight = 1 / static_cast<float>(numGrounded_);
      const Vec3 along = contact.forwardDir * (contact.evaluatedForwardSlip * weight);
      const Vec3 across = contact.sidewaysDir * (contact.evaluatedSidewaysSlip * weight);
      const Vec3 push = (kind == kRear ? -along : along) - across;
      if (kind == kTop)
        contact.totalSlipForce = push;
      else
        contact.totalSlipForce += (push - contact.totalSlipForce) * smooth;
      if (!tuning.slipForceActive[kind]) continue;
      ApplyForce(contact.totalSlipForce, contact);
      if (!UsesRaycasts() || !tuning.applyShiftFromSlip) continue;

      // Drive and brakes move the wheel a little in its arch.
      Vec3 shift;
      if (kind == kBottom || kind == kTop) {
        shift = forward * (tuning.shiftFromSlipAmount * kShiftGain * Dot(along, forward) / suspensionSpring.spring.z);
      } else {
        const float lift = std::max(0.0f, Dot(along, mount_.up));
        const float amount = tuning.shiftFromSlipAmount * (finalSuspensionDistance_ - pivot_.y + 1) * kShiftGain;
        shift = mount_.up * (lift * amount / suspensionSpring.spring.y);
      }
      Damp(contact.shift, shift, tuning.shiftFromSlipDamper, dt_);
      pivot_ += mount_.ToLocal(contact.shift);
      displacement_ += contact.shift;
    }
  }
  UpdateOthersCollidersPosition();
}

/// Unsprung weight: full at full droop, none at full compression.
void Q3DW_WheelCollider::ApplyWheelWeightForce() {
  if (!tuning.applyWheelWeightForce || !body_->gravity || suspensionDistance_ == 0) return;
  const float weight = Clamp01(1 - verticalShift_ / suspensionDistance_);
  body_->AddForceAt(GetWorld().Get<engine::Physics>().gravity * (weight * mass_), mount_.position);
}

}  // namespace vehicle_sim
