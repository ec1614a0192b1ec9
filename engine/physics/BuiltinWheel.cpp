#include "engine/physics/BuiltinWheel.hpp"

#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

void BuiltinWheel::Enable() {
  body_ = GetObject().Find<Body>(Search::Parents);
  if (Physics::Impl* physics = Physics::Of(*this)) physics->wheels.push_back(this);
}

void BuiltinWheel::Disable() {
  if (Physics::Impl* physics = Physics::Of(*this)) std::erase(physics->wheels, this);
  grounded_ = false;
}

void BuiltinWheel::SetSubsteps(float speed, int below, int above) {
  substepSpeed_ = speed;
  substepsBelow_ = std::max(below, 1);
  substepsAbove_ = std::max(above, 1);
}

void BuiltinWheel::GetWorldPose(Vec3& position, Quat& rotation) const {
  const Object& object = GetObject();
  position = object.ToWorld(centre) - object.Up() * (travel - compression_);
  rotation = object.Rotation() * Quat::AxisAngle(Vec3::kUp, steerAngle);
}

void BuiltinWheel::Step(engine::Physics& physics, float step) {
  Body* body = body_.Get();
  if (!body || !GetSlot()) return;
  const Object& object = GetObject();
  const Vec3 up = object.Up(), mount = object.ToWorld(centre);
  const Quat turn = object.Rotation() * Quat::AxisAngle(Vec3::kUp, steerAngle);
  const RayFilter filter{.triggers = false, .ignore = body};
  const RayHit hit = physics.Cast({mount + up * radius, -up, travel + 2 * radius}, filter);
  grounded_ = static_cast<bool>(hit);
  if (!grounded_) {
    compression_ = 0;
    contact_ = {};
    const float inertia = std::max(mass * radius * radius / 2, 0.01f);
    spin_ += motorTorque / inertia * step;
    spin_ = MoveTowards(spin_, 0, (brakeTorque + dampingRate * std::abs(spin_)) / inertia * step);
    rpm_ = spin_ * 60 / (2 * kPi);
    return;
  }

  const float rest = travel * targetPosition;
  compression_ = travel + 2 * radius - hit.distance;
  const Vec3 point = mount - up * (travel - rest + radius - forcePointDistance);
  const Vec3 velocity = body->VelocityAt(point);
  const float weight = -Dot(physics.gravity, up), carried = std::max(sprungMass_, 0.1f);
  const int substeps = velocity.Length() < substepSpeed_ ? substepsBelow_ : substepsAbove_;
  const float part = step / static_cast<float>(substeps);
  float pressed = compression_, rate = -Dot(velocity, up), impulse = 0;
  for (int i = 0; i < substeps; ++i) {
    float force = std::max(0.0f, carried * weight + spring * (pressed - rest) + damper * rate);
    if (pressed > travel && rate > 0) force += carried * rate / part;  // the stop takes all that is left
    impulse += force * part;
    rate -= (force / carried - weight) * part;
    pressed += rate * part;
  }
  compression_ = std::min(compression_, travel);
  contact_.force = impulse / step;
  contact_.collider = hit.collider;
  contact_.point = hit.point;
  contact_.normal = hit.normal;
  contact_.forward = Cross(turn * Vec3::kRight, hit.normal).Normalized();
  contact_.sideways = Cross(hit.normal, contact_.forward);
  body->AddForceAt(up * contact_.force, point);
  spin_ = Dot(velocity, contact_.forward) / std::max(radius, 0.01f);
  rpm_ = spin_ * 60 / (2 * kPi);
}

/// Each wheel carries what keeps the car level: of all ways to do so, the most even one.
void BuiltinWheel::ShareMass(const std::vector<BuiltinWheel*>& wheels) {
  for (size_t i = 0; i < wheels.size(); ++i) {
    const Body* body = wheels[i]->body_.Get();
    if (!body) continue;
    const auto isFirst = [&] {
      return std::none_of(wheels.begin(), wheels.begin() + static_cast<std::ptrdiff_t>(i),
                          [&](const BuiltinWheel* wheel) { return wheel->body_.Get() == body; });
    };
    if (!isFirst()) continue;
    std::vector<std::pair<BuiltinWheel*, Vec3>> own;
    const Vec3 balance = body->WorldCentreOfMass();
    for (BuiltinWheel* wheel : wheels)
      if (wheel->body_.Get() == body)
        own.emplace_back(
            wheel, body->GetObject().Rotation().Inverse() * (wheel->GetObject().ToWorld(wheel->centre) - balance));
    // Shares a + b x + c z whose sum is the mass and whose moments are 0.
    float x = 0, z = 0, xx = 1e-6f, xz = 0, zz = 1e-6f;
    const auto count = static_cast<float>(own.size());
    for (const auto& [wheel, place] : own) {
      x += place.x;
      z += place.z;
      xx += place.x * place.x;
      xz += place.x * place.z;
      zz += place.z * place.z;
    }
    const Vec3 first{count, x, z}, second{x, xx, xz}, third{z, xz, zz};
    const Vec3 shares = Cross(second, third) * (body->mass / Dot(first, Cross(second, third)));
    for (const auto& [wheel, place] : own)
      wheel->sprungMass_ = std::max(0.0f, shares.x + shares.y * place.x + shares.z * place.z);
  }
}

}  // namespace engine
