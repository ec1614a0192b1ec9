#pragma once
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// A rear-view mirror by render-to-texture: the Camera on its object draws into the SceneSprite `glass`.
class MirrorCamera : public engine::Component, public vehicle_sim::VehicleMirror {
 public:
  FIELDS(MirrorCamera)
  FIELD(engine::Ref<engine::Object>, glass);
  FIELD(int, width, 176);  ///< pixels
  FIELD(int, height, 36);

  void Start() override;
  void SetCullingMask(uint32_t layers) override;
};

}  // namespace vehicle_view
