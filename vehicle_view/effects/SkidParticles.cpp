#include "vehicle_view/effects/SkidParticles.hpp"

#include "engine/objects/World.hpp"
#include "engine/render/Particles.hpp"

namespace vehicle_view {

void SkidParticles::Emit(const engine::Vec3& place, int most) {
  auto* particles = GetObject().Get<engine::Particles>();
  if (!particles) return;
  GetObject().SetPosition(place);
  most = std::min(most, particles->maxParticles);
  const float lifetime = (particles->lifetime.x + particles->lifetime.y) / 2;
  due_ += static_cast<float>(most) * GetWorld().Delta() / std::max(lifetime, 0.01f);
  const int count = std::min(engine::TruncateToInt(due_), most - particles->Count());
  due_ -= std::floor(due_);
  if (count > 0) particles->Emit(count);
}

}  // namespace vehicle_view
