// How the tyre slips, spins and grips.
#include "vehicle_sim/wheel/Q3DW_WheelCollider.hpp"

namespace vehicle_sim {

/// A force never does more in a step than end the slip: `limit` N for each m/s of it.
static float LimitSlip(float limit, float force, float slip) {
  return force > 0 ? std::min(force, limit * slip) : force < 0 ? std::max(force, limit * slip) : 0;
}

void Q3DW_WheelCollider::Slips() {
  const float gravity = GetWorld().Get<engine::Physics>().gravity.Length();
  const float sprungForce = std::max(SprungMass() * gravity, 1e-3f);
  for (ContactKind kind : kAllKinds) {
    if (kind != kBottom && !IsOnRays()) break;
    // A loaded tyre grips better, but not without end.
    const float load = std::min(force_[kind].Length() / sprungForce, kind == kBottom ? 1.5f : 2.0f);
    const float target = 1 + Clamp01(tuning.qvsFrictionDepFromCompressionFraction) * (load - 1);
    Damp(compression_[kind], target, tuning.qvsFrictionDepFromCompressionDamper, dt_);
    stiffnessMult_[kind] = tuning.qvsFrictionDepFromCompressionActive ? Square(compression_[kind]) : 1;
  }

  const float sideways = Dot(wheelVelocity_, mount_.right);
  const float surface = angularVelocity_ * Circumference() / 360;
  const float sidewaysLimit = 10000 / dt_, spinLimit = wheelConstant_ * 360;
  for (uint16_t index : active_) {
    Q3DW_ColliderParameters& ray = rays_[index];
    ray.sidewaysSlip = sideways;
    bool isTaken = false;  // a ray grips on one side only, the first that touches
    for (ContactKind kind : kAllKinds) {
      Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
      contact.evaluatedForwardSlip = contact.evaluatedSidewaysSlip = 0;
      if (!contact.isGrounded) continue;
      const Vec3 along = Cross(mount_.right, contact.normal);
      const float ground = Dot(wheelVelocity_, along) * along.Length();
      contact.forwardSlip = kind == kBottom || kind == kFront ? surface - ground : -ground - surface;
      if (isTaken || !tuning.activeCollision[kind]) continue;
      EvaluateSlip(ray, kind, sidewaysLimit, spinLimit);
      isTaken = true;
    }
  }
}

/// Both curves are read at the combined slip, so that a tyre that spins has less left for the corner.
void Q3DW_WheelCollider::EvaluateSlip(Q3DW_ColliderParameters& ray, ContactKind kind, float sidewaysLimit,
                                      float spinLimit) {
  Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
  const float forward = contact.forwardSlip, sideways = ray.sidewaysSlip;
  const float total = std::sqrt(forward * forward + sideways * sideways);
  if (total <= 1e-5f) return;
  const bool isSlow = wheelVelocity_.SquaredLength() < 25;
  if (isSlow && std::abs(forward) <= forwardFriction.StaticSlip() && brakeTorque >= 1) spinLimit *= 15;  // it holds
  if (isSlow && std::abs(sideways) <= sidewaysFriction.StaticSlip()) sidewaysLimit *= 1.8f;
  const float load = stiffnessMult_[kind] / total;
  contact.evaluatedForwardSlip = LimitSlip(spinLimit, forward * forwardFriction.Evaluate(total) * load, forward);
  contact.evaluatedSidewaysSlip =
      LimitSlip(sidewaysLimit, sideways * sidewaysFriction.Evaluate(total) * load, sideways);
}

void Q3DW_WheelCollider::UpdateWheel() {
  wheelConstant_ = angularInertia_ * 8 / dt_;
  if (numGrounded_ > 0) {
    const float single = wheelConstant_ * Circumference() * static_cast<float>(numGrounded_);
    for (uint16_t index : active_)
      for (ContactKind kind : kAllKinds) {
        if (!tuning.activeCollision[kind] || !tuning.frictionForceActive[kind]) continue;
        const float slowed = rays_[index].contacts[kind].evaluatedForwardSlip / single;
        angularVelocity_ += kind == kTop || kind == kFront ? slowed : -slowed;
      }
  }
  angularVelocity_ += motorTorque / wheelConstant_;
  angularVelocity_ = MoveTowards(angularVelocity_, 0, (brakeTorque + wheelFriction) / wheelConstant_);
}

void Q3DW_WheelCollider::SlipForces() {
  if (!tuning.applyWheelForces) return;
  const Vec3& forward = mount_.forward;
  const float smooth = Clamp01(dt_ * (1 - tuning.slipForceDamp));
  for (uint16_t index : active_) {
    if (numGrounded_ == 0) break;
    Q3DW_ColliderParameters& ray = rays_[index];
    for (ContactKind kind : kAllKinds) {
      Q3DW_ColliderParameters::Contact& contact = ray.contacts[kind];
      if (!contact.isGrounded || !tuning.activeCollision[kind]) continue;
      const float share = 1 / static_cast<float>(numGrounded_);
      const Vec3 along = contact.forwardDir * (contact.evaluatedForwardSlip * share);
      const Vec3 across = contact.sidewaysDir * (contact.evaluatedSidewaysSlip * share);
      const Vec3 push = (kind == kRear ? -along : along) - across;
      if (kind == kTop)
        contact.totalSlipForce = push;
      else
        contact.totalSlipForce += (push - contact.totalSlipForce) * smooth;
      if (!tuning.slipForceActive[kind]) continue;
      ApplyForce(contact.totalSlipForce, contact);
      if (!IsOnRays() || !tuning.applyShiftFromSlip) continue;

      // Drive and brakes move the wheel a little in its arch.
      Vec3 shift;
      if (kind == kBottom || kind == kTop) {
        shift = forward * (tuning.shiftFromSlipAmount * 4 * Dot(along, forward) / suspensionSpring.spring.z);
      } else {
        const float lift = std::max(0.0f, Dot(along, mount_.up));
        const float amount = tuning.shiftFromSlipAmount * (finalSuspensionDistance_ - pivot_.y + 1) * 4;
        shift = mount_.up * (lift * amount / suspensionSpring.spring.y);
      }
      Damp(contact.shift, shift, tuning.shiftFromSlipDamper, dt_);
      pivot_ += mount_.ToLocal(contact.shift);
      displacement_ += contact.shift;
    }
  }
  UpdateOthersCollidersPosition();
}

/// A wheel that hangs in the air pulls the car down by all its weight, one that is pressed in by none.
void Q3DW_WheelCollider::ApplyWheelWeightForce() {
  if (!tuning.applyWheelWeightForce || !body_->gravity || suspensionDistance_ == 0) return;
  const float share = Clamp01(1 - verticalShift_ / suspensionDistance_);
  body_->AddForceAt(GetWorld().Get<engine::Physics>().gravity * (share * mass_), mount_.position);
}

}  // namespace vehicle_sim
