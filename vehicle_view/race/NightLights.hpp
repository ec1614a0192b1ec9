#pragma once
#include "engine/render/DrawList.hpp"
#include "engine/render/Drawable.hpp"

namespace vehicle_sim {
class QVAI_SceneManager;
}

namespace vehicle_view {

/// In a dark scene: switches on the lamps of every car in the race, and draws their light on the road. That light is
/// one batch of additive decals, because a spot light per car would need per-pixel lighting and break instancing.
class NightLights : public engine::Drawable {
 public:
  FIELDS_FROM(NightLights, engine::Drawable)
  FIELD(float, strength, 1);  ///< of the light on the road; less at dusk

  void Add(engine::Object& car);  ///< the race's cars are added automatically
  void Frame() override;
  void Draw(engine::DrawList& list) override;

 private:
  engine::Ref<vehicle_sim::QVAI_SceneManager> race_;
  std::vector<engine::Ref<engine::Object>> cars_;
  std::vector<engine::QuadVertex> vertices_;
};

}  // namespace vehicle_view
