/*
 * Gathers stateless helpers for a car's bodies, bounds, steering and sound levels.
 * ApplySteeringHelper is the one that builds on another, CalculateAngularSteeringCorrection, and
 * it changes the body's velocities directly. What has to last from one step to the next, such as
 * the previous forward direction or a damped value, belongs to the caller and is passed by
 * reference.
 */
#include "vehicle_sim/common/QVS_Utility.hpp"

#include "engine/math/Box.hpp"
#include "engine/physics/Collider.hpp"

namespace vehicle_sim {

// Every body below the root gets the same velocity and no spin, so that the parts move on as one.
void QVS_Utility::ResetVehicleSpeed(Object& root, const Vec3& velocity) {
  for (Body* body : root.FindAll<Body>(Search::Children)) {
    body->velocity = velocity;
    body->angularVelocity = {};
  }
}

Vec3 QVS_Utility::RelativePosition(const Object& frame, const Object& object) {
  Vec3 position;
  // Each link applies scale, rotation and offset in that order. A child at (1, 0, 0) under an
  // unrotated parent at (0, 0, 2) with scale 2 ends at (2, 0, 2). The frame's own transform is
  // left out; if it isn't an ancestor, the walk goes on to the topmost object.
  for (const Object* link = &object; link && link != &frame; link = link->Parent())
    position = link->LocalPosition() + link->LocalRotation() * (link->LocalScale() * position);
  return position;
}

Vec3 QVS_Utility::MaxBoundsExtent(Object& root) {
  engine::Box bounds;
  for (Collider* collider : root.FindAll<Collider>(Search::Children, true)) {
    if (collider->trigger) continue;
    const ColliderShape shape = collider->GetShape(collider->GetObject().GetPose().scale);
    std::vector<Vec3> points = shape.points;
    // The bits of i choose the signs of a corner: 5 gives +x, -y, +z.
    if (shape.kind == ColliderShape::Box)
      for (int i = 0; i < 8; ++i)
        points.push_back(shape.centre +
                         shape.halfExtents * Vec3{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f});
    for (const Vec3& point : points) {
      const Object& object = collider->GetObject();
      // The shape already includes the scale, so only rotation and position are applied. Measuring
      // in the root's space keeps the result independent of how the car is turned.
      bounds.Include(root.ToLocal(object.Position() + object.Rotation() * point));
    }
  }
  return bounds.Size() / 2;
}

float QVS_Utility::CalculateAngularSteeringCorrection(const Body& body, float steeringAngle) {
  const Object& car = body.GetObject();
  const float speed = Dot(body.velocity, car.Forward());
  const float yaw = Dot(body.angularVelocity, car.Up());
  constexpr float kYawPerSteering = 3;  // degrees/s that a degree of steering should give
  constexpr float kMaxAngle = 45;       // degrees
  // Expresses the yaw rate as the steering angle that would cause it; driving backwards flips its
  // sign. At 10 m/s, 30 degrees/s count as 10 degrees, so steering by 12 leaves an error of 2 and
  // returns 0.04 radians/s.
  const float yawAngle =
      std::clamp(yaw * std::clamp(speed, -1.0f, 1.0f) / kDegrees / kYawPerSteering, -kMaxAngle, kMaxAngle);
  const float error = steeringAngle - yawAngle;
  constexpr float kDeadZone = 0.162f;        // degrees
  constexpr float kFullSpeed = 10;           // m/s
  constexpr float kCorrectionDivisor = 500;  // at that speed, a degree of error gives 0.02 radians/s
  return std::clamp(speed, -kFullSpeed, kFullSpeed) / kCorrectionDivisor * (std::abs(error) < kDeadZone ? 0 : error);
}

void QVS_Utility::ApplySteeringHelper(Body& body, float angularHelper, float linearHelper, float& angularCorrection,
                                      float& linearCorrection, float steeringAngle, Vec3& previousForward) {
  const Object& car = body.GetObject();
  const Vec3 forward = car.Forward();
  const Vec3 up = car.Up();
  constexpr float kMinSpeed = 5;  // m/s
  if (body.velocity.SquaredLength() < kMinSpeed * kMinSpeed) {
    angularCorrection = 0;
  } else {
    // Above these a correction fades out, and at twice as much it is 0.
    constexpr float kLargeCorrection = 0.25f;  // radians/s
    constexpr float kLargeYaw = 10;            // degrees in a step
    const float correction = CalculateAngularSteeringCorrection(body, steeringAngle) * angularHelper;
    // A correction of 0.3 is 1.2 times the limit and keeps 80 %, which gives 0.24.
    angularCorrection = correction * (1 - Clamp01(std::abs(correction) / kLargeCorrection - 1));
    body.angularVelocity += up * angularCorrection;

    // The cross product yields the sine of the turn since the last call, close to the angle itself
    // for small turns.
    const float yawDelta = Dot(Cross(previousForward, forward), up) / kDegrees;
    linearCorrection = yawDelta * linearHelper * (1 - Clamp01(std::abs(yawDelta) / kLargeYaw - 1));
    // Rotating the velocity changes its direction but not the speed.
    body.velocity = Quat::AxisAngle(up, linearCorrection) * body.velocity;
  }
  // Updated at low speed too, so that the first turn measured after a slow stretch covers one step
  // only.
  previousForward = forward;
}

void QVS_Utility::DamperSteeringAsim(float dt, float& value, float newValue, bool isActive, float increaseDamper,
                                     float decreaseDamper, float threshold) {
  // Going from 0.2 to 0.8 counts as increasing; going from 0.8 to -0.9 doesn't, as the sign
  // changes.
  const bool isIncreasing = std::abs(newValue) >= std::abs(value) && newValue != 0 && (newValue >= 0) == (value >= 0);
  Damp(value, newValue, isIncreasing ? increaseDamper : decreaseDamper, dt);
  // Ends the gradual approach exactly on the target; an inactive damper jumps there at once.
  if (!isActive || std::abs(value - newValue) < threshold) value = newValue;
}

float LerpWithThreshold(float from, float to, float weight, float threshold) {
  const float value = Lerp(from, to, weight);
  // The threshold applies to the result, not to the distance left: from 1 to 0 with weight 0.95
  // and threshold 0.1, 0.05 becomes 0.
  return std::abs(value) < threshold ? 0 : value;
}

float db_linear(float decibels) {
  // 20 dB is a factor of 10 in amplitude, and -6 dB about one half.
  return std::pow(10.0f, decibels / 20);
}

float linear_to_dB(float linear) {
  // Zero gives minus infinity and a negative value NaN, so callers that need a finite level must
  // limit the input.
  return 20 * std::log10(linear);
}

}  // namespace vehicle_sim
