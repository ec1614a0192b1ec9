#include "vehicle_sim/testing/ToyCar.hpp"

namespace vehicle_sim {

void ToyCar::Engine() {
  constexpr float kPush = 6, kBrakes = 9, kLock = 25 * kDegrees, kWheelbase = 2.6f, kGrip = 10;  // m/s², m
  const float step = GetWorld().Delta();
  Body& body = *GetObject().Get<Body>();
  const Object& car = GetObject();
  float speed = Dot(body.velocity, car.Forward());
  const bool isBack = feel.currentGear < 0;
  const float most = top / 3.6f;
  if (feel.currentGear != 0)
    speed += (isBack ? -1.0f : 1.0f) * pedals.throttle * kPush * (1 - std::abs(speed) / most) * step;
  speed = MoveTowards(speed, 0, pedals.brake * kBrakes * step);
  // An automatic box: braking on at a standstill engages reverse, and leaves it again.
  if (std::abs(speed) < 0.1f && pedals.brake > 0.5f)
    feel.currentGear = feel.currentGear > 0 ? -1 : 0;
  else if (feel.currentGear == 0 && pedals.throttle > 0.1f)
    feel.currentGear = 1;
  const float mostYaw = kGrip / std::max(std::abs(speed), 1.0f);
  const float yaw = std::clamp(speed * std::tan(steer * kLock) / kWheelbase, -mostYaw, mostYaw);
  body.velocity = car.Forward() * speed + Vec3::kUp * body.velocity.y;
  body.angularVelocity = {0, yaw, 0};
  feel.rigidSpeed_kph = std::abs(speed) * 3.6f;
  feel.normalizedSpeed = feel.rigidSpeed_kph / top;
  feel.steeringAngle = steer * kLock / kDegrees;
}

}  // namespace vehicle_sim
