#pragma once
#include "engine/objects/Component.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// The smoke or dust that a tyre stirs up, beside the Particles that draw it: those make none by themselves.
class SkidParticles : public engine::Component, public vehicle_sim::VehicleParticles {
 public:
  FIELDS(SkidParticles)

  /// Keeps about `most` flying, evenly: a cloud that is filled at once would come in puffs.
  void Emit(const engine::Vec3& place, int most) override;
  void Stop() override { due_ = 0; }

 private:
  float due_ = 0;
};

}  // namespace vehicle_view
