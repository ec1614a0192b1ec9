/*
 * Moves the toy car by writing its body's velocity directly, without tyre or suspension forces.
 * Engine reads the stored inputs, works out forward speed, gear and yaw rate, and publishes them
 * in `state`.
 */
#include "vehicle_sim/testing/ToyCar.hpp"

namespace vehicle_sim {

void ToyCar::Engine() {
  constexpr float kAcceleration = 6;  // m/s²
  constexpr float kDeceleration = 9;  // m/s²
  constexpr float kGrip = 10;         // m/s²
  constexpr float kLock = 25 * kDegrees;
  constexpr float kWheelbase = 2.6f;  // m
  const float step = GetWorld().Delta();
  Body& body = *GetObject().Get<Body>();
  const Object& car = GetObject();
  float speed = Dot(body.velocity, car.Forward());
  const bool isBack = state.currentGear < 0;
  const float maxSpeed = top / 3.6f;
  // Acceleration fades towards top speed: at 100 of 200 km/h, full throttle gives 6 * (1 - 0.5) =
  // 3 m/s².
  if (state.currentGear != 0)
    speed += (isBack ? -1.0f : 1.0f) * pedals.throttle * kAcceleration * (1 - std::abs(speed) / maxSpeed) * step;
  speed = MoveTowards(speed, 0, pedals.brake * kDeceleration * step);
  // Automatic gearbox: holding the brake at a standstill engages reverse, and leaves it again.
  if (std::abs(speed) < 0.1f && pedals.brake > 0.5f)
    state.currentGear = state.currentGear > 0 ? -1 : 0;
  else if (state.currentGear == 0 && pedals.throttle > 0.1f)
    state.currentGear = 1;
  // Limits lateral acceleration to kGrip: at 20 m/s the yaw rate is at most 0.5 rad/s. The floor
  // of 1 avoids a division by zero.
  const float maxYaw = kGrip / std::max(std::abs(speed), 1.0f);
  const float yaw = std::clamp(speed * std::tan(steer * kLock) / kWheelbase, -maxYaw, maxYaw);
  body.velocity = car.Forward() * speed + Vec3::kUp * body.velocity.y;
  body.angularVelocity = {0, yaw, 0};
  state.rigidSpeed_kph = std::abs(speed) * 3.6f;
  state.normalizedSpeed = state.rigidSpeed_kph / top;
  state.steeringAngle = steer * kLock / kDegrees;
}

}  // namespace vehicle_sim
