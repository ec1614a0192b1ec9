/*
 * Turns the contacts of the car's body into game effects. A beginning contact is measured once,
 * and if strong enough it is counted and may throw out the driver; a lasting contact may shift the
 * car and slow its spin in every step. Both entry points first drop contacts without a car, a
 * point or another collider, so the helpers use these unchecked.
 */
#include "vehicle_sim/controller/CollisionResponse.hpp"

namespace vehicle_sim {

// Needs at least one contact point. Hitting a wall head-on at 30 m/s gives 0.6, while sliding
// along it gives 0. The absolute value makes the direction of the normal irrelevant.
float ImpactStrength(const Contact& contact) {
  constexpr float kStrengthPerSpeed = 0.02f;
  return std::abs(Dot(contact.points[0].normal, contact.relativeVelocity)) * kStrengthPerSpeed;
}

void CollisionResponse::ContactBegin(const Contact& contact) {
  if (!car_ || contact.points.empty() || !contact.other) return;
  const float impact = ImpactStrength(contact);
  // With 0.02 per m/s, the limit of 0.01 means an approach at 0.5 m/s.
  if (impact <= kMinImpactStrength) return;
  HitCounter(contact);
  // The break force is compared with the impact strength, so it isn't in newtons: a value of 0.2
  // ejects the driver above 10 m/s.
  if (car_->qvcVS.detachDriverOnCollision && impact > car_->qvcVS.detachDriverBreakForce) car_->DetachDriver();
}

void CollisionResponse::ContactStay(const Contact& contact) {
  if (!car_ || contact.points.empty() || !contact.other) return;
  if (car_->qvcVS.fixColliderPenetration) FixPenetration(contact);
  if (car_->qvcVS.reduceAngularVelocityAfterImpact) DampSpin(contact);
}

void CollisionResponse::HitCounter(const Contact& contact) {
  const Object& other = contact.other->GetObject();
  if (other.layer == car_->kit->layers->layerObstacle) ++numHitObstacle;
  if (other.layer == car_->kit->layers->layerVehicle) ++numHitVehicle;
  if (!showHitLog) return;
  for (const ContactPoint& point : contact.points)
    if (point.own) LogInfo(GetObject().name + " - " + point.own->GetObject().name + "-> hit with: " + other.name);
}

/// Moves the car away from the first penetrating point.
void CollisionResponse::FixPenetration(const Contact& contact) {
  constexpr float kMaxSpeedAgainstCars = 20;  // km/h
  const bool isCar = contact.other->GetObject().layer == car_->kit->layers->layerVehicle;
  if (isCar && car_->genericSpeed_kph >= kMaxSpeedAgainstCars) return;
  const auto point = std::ranges::find_if(contact.points, [](const ContactPoint& p) { return p.separation <= 0; });
  if (point == contact.points.end()) return;
  const Vec3 outwards = (point->point - car_->vehicleRigidbody->WorldCentreOfMass()).Normalized();
  // The separation is zero or negative here, so the product points from the contact back to the
  // centre of mass. A separation of -0.04 with a correction of 0.5 moves the car by 0.02 m and
  // leaves its velocity alone.
  GetObject().SetPosition(GetObject().Position() + outwards * (point->separation * car_->qvcVS.penetrationCorrection));
}

void CollisionResponse::DampSpin(const Contact& contact) {
  constexpr float kFullEffectSpeed = 10;  // m/s
  Vec3& spin = car_->vehicleRigidbody->angularVelocity;
  if (spin.Length() <= car_->qvcVS.reduceAngularVelocityAfterImpactThreshold) return;
  // Gentle contacts damp less: at 5 m/s the weight is 0.5, so a fraction of 0.4 leaves 80% of the
  // spin. This repeats with each reported contact, so the effect compounds while the cars or walls
  // touch.
  const float weight = Clamp01(contact.relativeVelocity.Length() / kFullEffectSpeed);
  spin *= 1 - car_->qvcVS.reduceAngularVelocityAfterImpactFraction * weight;
}

}  // namespace vehicle_sim
