#pragma once
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

/// Repeats the ray casts of a car's wheels, so that their cost can be timed separately.
inline void CastWheelRays(engine::Physics& physics, const vehicle_sim::QVC_Main& car) {
  using namespace engine;                    // NOLINT
  constexpr int kDirections[] = {0, 1, -1};  // elevenths of a circle; 0 points down
  Ray casts[2 * std::size(kDirections)];
  RayHit hits[std::size(casts)];
  for (const auto& wheel : car.qvc_wheels) {
    Vec3 hub;
    Quat rotation;
    wheel->wheelCollider.GetWorldPose(hub, rotation);
    for (size_t i = 0; i < std::size(casts); ++i) {
      const float angle = static_cast<float>(kDirections[i / 2]) * 2 * kPi / 11;
      casts[i] = {hub + rotation * Vec3{i % 2 ? 0.1f : -0.1f, 0, 0},
                  rotation * Vec3{0, -std::cos(angle), -std::sin(angle)}, 3 * wheel->radius};
    }
    physics.CastBundle(casts, {.triggers = false, .ignore = car.vehicleRigidbody}, hits);
  }
}
