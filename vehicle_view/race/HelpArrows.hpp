#pragma once
#include "engine/render/DrawList.hpp"
#include "engine/render/SceneSprite.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_view {

/// Draws the racing-line arrows ahead of the player as one batch of quads, in the style selected in QVAI_Resources. One
/// per track.
class HelpArrows : public engine::Drawable {
 public:
  FIELDS_FROM(HelpArrows, engine::Drawable)

  void Start() override;
  void Draw(engine::DrawList& list) override;

 private:
  engine::Ref<vehicle_sim::QVAI_WaypointManager> paths_;
  engine::Asset<engine::Picture> picture_;
  engine::Vec2 halfSize_;  ///< m: width, length
  engine::Asset<engine::Material> material_;
  std::vector<engine::QuadVertex> vertices_;
};

}  // namespace vehicle_view
