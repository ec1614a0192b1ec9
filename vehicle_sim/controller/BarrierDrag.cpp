#include "vehicle_sim/controller/BarrierDrag.hpp"

#include <algorithm>

#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

void BarrierDrag::Start() {
  car_ = GetObject().Get<QVC_Main>();
}

void BarrierDrag::Physics() {
  constexpr float kPowerRampTime = 0.5f;  // s over which the power returns
  if (!car_) return;
  hasHit_ = false;
  velocityBefore_ = car_->vehicleRigidbody->velocity;
  bogTime_ = std::max(0.0f, bogTime_ - GetWorld().Delta());
  if (bogTime_ == 0 || car_->rigidSpeed_ms < minSpeed) return;
  const float power = 1 - Clamp01(bogTime_ / kPowerRampTime);
  for (const Ref<QVC_Wheel>& wheel : car_->qvc_wheels)
    if (wheel) wheel->wheelCollider.SetMotorTorque(wheel->wheelCollider.motorTorque() * power);
}

void BarrierDrag::Apply(const Contact& contact) {
  if (!car_ || !contact.other || contact.other->GetObject().layer != car_->kit->layers->layerObstacle) return;
  if (contact.points.empty() || std::exchange(hasHit_, true)) return;
  constexpr float kSteerAway = 0.4f;  // m/s per step that the tyres may add
  const auto pushes = [](const ContactPoint& point) { return point.impulse > 0; };

  // The change of velocity measures the hit. Contact impulses would count the rebound and the slap of the tail, too.
  Body& body = *car_->vehicleRigidbody;
  const Vec3& normal = contact.points[0].normal;
  const float outwardBefore = Dot(velocityBefore_, normal);
  const float outward = Dot(body.velocity, normal);
  const float absorbedSpeed = std::max(0.0f, std::min(outward, 0.0f) - outwardBefore);
  bogTime_ = std::min(bogTime_ + bogTimePerSpeed * absorbedSpeed, maxBogTime);

  // Progressive, so that a brush costs little and a crash nearly stops the car.
  float speedLoss = (friction + frictionPerBogTime * bogTime_) * absorbedSpeed;
  if (std::ranges::any_of(contact.points, pushes)) speedLoss += scrapeDeceleration * GetWorld().physicsStep;
  Vec3 sliding = body.velocity - normal * outward;
  sliding -= sliding.Normalized() * std::clamp(sliding.Length() - minSpeed, 0.0f, speedLoss);
  body.velocity = sliding + normal * std::min(outward, std::max(outwardBefore + kSteerAway, maxRebound));

  // The wheels are heavy flywheels, and would spin the car back up to its old speed.
  const float speedBefore = velocityBefore_.Length();
  if (speedBefore > minSpeed)
    for (const Ref<QVC_Wheel>& wheel : car_->qvc_wheels)
      if (wheel && wheel->wheelCollider.qvsWheelCollider)
        wheel->wheelCollider.qvsWheelCollider->ScaleSpin(Clamp01(body.velocity.Length() / speedBefore));

  // A hard hit off the centre of mass would otherwise roll the car over.
  const Vec3 yaw = Vec3::kUp * body.angularVelocity.y;
  body.angularVelocity = Lerp(body.angularVelocity, yaw, tumbleDamping);
}

}  // namespace vehicle_sim
