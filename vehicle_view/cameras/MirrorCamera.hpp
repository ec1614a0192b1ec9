#pragma once
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

/// A rear-view mirror by render-to-texture: the Camera on its object draws into the SceneSprite `glass`. On a narrow
/// screen, the seat view doesn't show the mirror's place in the cabin. The glass then hangs where it does.
class MirrorCamera : public engine::Component, public vehicle_sim::VehicleMirror {
 public:
  FIELDS(MirrorCamera)
  FIELD(engine::Ref<engine::Object>, glass);
  FIELD(int, width, 176);  ///< pixels
  FIELD(int, height, 36);

  void Start() override;
  void Frame() override;
  void SetCullingMask(uint32_t layers) override;

 private:
  void FitIntoView(float aspect);

  engine::Vec3 place_;  ///< of the glass in the cabin, in the space of its parent
  float aspect_ = 0;    ///< of the screen that it was fitted to: width by height
};

}  // namespace vehicle_view
