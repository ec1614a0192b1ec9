#pragma once
#include "engine/objects/Component.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// Tyre smoke or dust: emits manually from the Particles on its object.
class SkidParticles : public engine::Component, public vehicle_sim::VehicleParticles {
 public:
  FIELDS(SkidParticles)

  /// Emits at the steady rate that keeps about `maxAlive` particles alive; bursts would look like puffs.
  void Emit(const engine::Vec3& position, int maxAlive) override;
  void Stop() override { pending_ = 0; }

 private:
  float pending_ = 0;
};

}  // namespace vehicle_view
