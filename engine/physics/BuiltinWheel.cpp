/*
 * Carries a body on raycast springs. Enable finds the body and adds the wheel to the list in
 * Physics::Impl. DistributeSprungMass gives each wheel a share of its body's mass, which Step then
 * uses as the load on the spring, so the shares have to be set before stepping. Step casts a ray
 * down from the mount, integrates the spring in substeps and hands the body the mean force. It
 * also stores the compression, contact and spin that the getters and GetWorldPose read.
 */
#include "engine/physics/BuiltinWheel.hpp"

#include <algorithm>

#include "engine/physics/Simulation.hpp"

namespace engine {

namespace {

constexpr float kMinWheelInertia = 0.01f;  // kg m²
constexpr float kMinSprungMass = 0.1f;     // kg
constexpr float kMinWheelRadius = 0.01f;   // m

}  // namespace

void BuiltinWheel::Enable() {
  body_ = GetObject().Find<Body>(Search::Parents);
  if (Physics::Impl* physics = Physics::Of(*this)) physics->wheels.push_back(this);
}

void BuiltinWheel::Disable() {
  if (Physics::Impl* physics = Physics::Of(*this)) std::erase(physics->wheels, this);
  grounded_ = false;
}

void BuiltinWheel::SetSubsteps(float speed, int below, int above) {
  // Step divides by these counts, so both stay at least 1.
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
  const Vec3 up = object.Up();
  const Vec3 mount = object.ToWorld(centre);
  const Quat rotation = object.Rotation() * Quat::AxisAngle(Vec3::kUp, steerAngle);
  const RayFilter filter{.triggers = false, .ignore = body};
  // The ray starts one radius above the mount and ends at the wheel's lowest point at full
  // extension. It can start inside the body's own colliders, hence the ignored body.
  const RayHit hit = physics.Cast({mount + up * radius, -up, travel + 2 * radius}, filter);
  grounded_ = static_cast<bool>(hit);
  if (!grounded_) {
    compression_ = 0;
    contact_ = {};
    // A solid disc: 20 kg at 0.35 m gives 1.225 kg m².
    const float inertia = std::max(mass * radius * radius / 2, kMinWheelInertia);
    spin_ += motorTorque / inertia * step;
    spin_ = MoveTowards(spin_, 0, (brakeTorque + dampingRate * std::abs(spin_)) / inertia * step);
    rpm_ = spin_ * 60 / (2 * kPi);
    return;
  }

  const float restCompression = travel * targetPosition;
  // With travel 0.3 and radius 0.35 the ray is 1 m long. A hit at 0.85 m gives 0.15; one nearer
  // than 0.7 m exceeds the travel and meets the bump stop below.
  compression_ = travel + 2 * radius - hit.distance;
  const Vec3 point = mount - up * (travel - restCompression + radius - forcePointDistance);
  const Vec3 velocity = body->VelocityAt(point);
  const float gravityAlongSpring = -Dot(physics.gravity, up);
  const float load = std::max(sprungMass_, kMinSprungMass);
  const int substeps = velocity.Length() < substepSpeed_ ? substepsBelow_ : substepsAbove_;
  const float substep = step / static_cast<float>(substeps);
  float compression = compression_;
  float compressionSpeed = -Dot(velocity, up);
  float impulse = 0;
  for (int i = 0; i < substeps; ++i) {
    // At rest compression and zero speed the force equals the load's weight, so the spring settles
    // there whatever its stiffness. It can push but not pull.
    float force = std::max(
        0.0f, load * gravityAlongSpring + spring * (compression - restCompression) + damper * compressionSpeed);
    if (compression > travel && compressionSpeed > 0)
      force += load * compressionSpeed / substep;  // the bump stop absorbs the remaining velocity
    impulse += force * substep;
    compressionSpeed -= (force / load - gravityAlongSpring) * substep;
    compression += compressionSpeed * substep;
  }
  // Clamped only after the loop, which needs the excess for the bump stop.
  compression_ = std::min(compression_, travel);
  contact_.force = impulse / step;
  contact_.collider = hit.collider;
  contact_.point = hit.point;
  contact_.normal = hit.normal;
  contact_.forward = Cross(rotation * Vec3::kRight, hit.normal).Normalized();
  contact_.sideways = Cross(hit.normal, contact_.forward);
  body->AddForceAt(up * contact_.force, point);
  // On the ground the wheel rolls without slip: 10 m/s at radius 0.35 is 28.6 rad/s, or about 273
  // rpm.
  spin_ = Dot(velocity, contact_.forward) / std::max(radius, kMinWheelRadius);
  rpm_ = spin_ * 60 / (2 * kPi);
}

/// Distributes each body's mass over its wheels so that it rests level, as evenly as possible (least-norm solution).
void BuiltinWheel::DistributeSprungMass(const std::vector<BuiltinWheel*>& wheels) {
  for (size_t i = 0; i < wheels.size(); ++i) {
    const Body* body = wheels[i]->body_.Get();
    if (!body) continue;
    // Each body is handled once, at its first wheel in the list.
    const auto isFirst = [&] {
      return std::none_of(wheels.begin(), wheels.begin() + static_cast<std::ptrdiff_t>(i),
                          [&](const BuiltinWheel* wheel) { return wheel->body_.Get() == body; });
    };
    if (!isFirst()) continue;
    std::vector<std::pair<BuiltinWheel*, Vec3>> bodyWheels;
    const Vec3 centreOfMass = body->WorldCentreOfMass();
    for (BuiltinWheel* wheel : wheels)
      if (wheel->body_.Get() == body)
        bodyWheels.emplace_back(
            wheel, body->GetObject().Rotation().Inverse() * (wheel->GetObject().ToWorld(wheel->centre) - centreOfMass));
    // Sprung masses of the form a + b x + c z that sum to the mass and have no moment about the centre of mass.
    constexpr float kRegularisation = 1e-6f;  // keeps the system solvable when the wheels are collinear
    float x = 0;
    float z = 0;
    float xx = kRegularisation;
    float xz = 0;
    float zz = kRegularisation;
    const auto count = static_cast<float>(bodyWheels.size());
    for (const auto& [wheel, offset] : bodyWheels) {
      x += offset.x;
      z += offset.z;
      xx += offset.x * offset.x;
      xz += offset.x * offset.z;
      zz += offset.z * offset.z;
    }
    const Vec3 row0{count, x, z};
    const Vec3 row1{x, xx, xz};
    const Vec3 row2{z, xz, zz};
    // Cramer's rule for (a, b, c) with the right-hand side (mass, 0, 0). Example: 900 kg with
    // wheels at x = ±0.8, two at z = 1 and two at z = -2, gives a = 250, b = 0, c = 50, so 300 kg
    // on each front wheel and 150 kg on each rear one.
    const Vec3 coefficients = Cross(row1, row2) * (body->mass / Dot(row0, Cross(row1, row2)));
    for (const auto& [wheel, offset] : bodyWheels)
      wheel->sprungMass_ = std::max(0.0f, coefficients.x + coefficients.y * offset.x + coefficients.z * offset.z);
  }
}

}  // namespace engine
