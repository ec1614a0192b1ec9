#pragma once
#include "engine/render/Light.hpp"
#include "engine/render/Particles.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/effects/LensFlare.hpp"

namespace vehicle_view {

/// An exhaust pipe; its object's forward axis points out of the pipe. White smoke comes from its own Particles; black
/// smoke, backfire and boost flame from the children "QVC_ExhaustBlack", "QVC_ExhaustFlame" and "QVC_ExhaustNOS".
class QVC_Exhaust : public engine::Component {
 public:
  FIELDS(QVC_Exhaust)
  FIELD(int, index, 0);  ///< in the car's exhaustEmitters
  FIELD(float, flareBrightness, 1);

  void Start() override;
  void Frame() override;

 private:
  /// A flame's particles, light and lens flare; all are optional.
  struct Flame {
    engine::Particles* particles = nullptr;
    engine::Light* light = nullptr;
    LensFlare* flare = nullptr;
    float glare = 0;  ///< depends on the camera's angle and distance

    void Show(float intensity);
  };
  Flame FindFlame(const char* child) const;
  const vehicle_sim::QVC_ExhaustEmitter& Emitter() const {
    return car_->qvcVS.exhaustEmitters[static_cast<size_t>(index)];
  }
  void UpdateEmissionSmoke();
  void Smoke(engine::Particles* smoke, float weight, float amount, float grey);
  bool Backfires();
  void PlayFlameSound(float jitter);
  void UpdateLensFlare(Flame& flame);

  vehicle_sim::QVC_Main* car_ = nullptr;  ///< above it
  engine::Particles* white_ = nullptr;
  engine::Particles* black_ = nullptr;
  bool ownsBang_ = false;  ///< it started the car's current backfire sound
  Flame flame_;
  Flame nos_;
  float exhaustFlameStartTime_ = 0;  ///< s that it has been backfiring
};

}  // namespace vehicle_view
