/*
 * Turns a wanted particle count into a steady emission rate.
 */
#include "vehicle_view/effects/SkidParticles.hpp"

#include "engine/objects/World.hpp"
#include "engine/render/Particles.hpp"

namespace vehicle_view {

void SkidParticles::Emit(const engine::Vec3& position, int maxAlive) {
  auto* particles = GetObject().Get<engine::Particles>();
  if (!particles) return;
  GetObject().SetPosition(position);
  maxAlive = std::min(maxAlive, particles->maxParticles);
  const float lifetime = (particles->lifetime.x + particles->lifetime.y) / 2;
  pending_ += static_cast<float>(maxAlive) * GetWorld().Delta() / std::max(lifetime, 0.01f);
  const int count = std::min(engine::TruncateToInt(pending_), maxAlive - particles->Count());
  // Keeps the fraction for later frames: 50 particles living 2 s need 0.5 per frame of 0.02 s, so
  // one appears every second frame.
  pending_ -= std::floor(pending_);
  if (count > 0) particles->Emit(count);
}

}  // namespace vehicle_view
