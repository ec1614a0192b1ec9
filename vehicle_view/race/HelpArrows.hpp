#pragma once
#include "engine/render/DrawList.hpp"
#include "engine/render/SceneSprite.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_view {

/// Draws the arrows that the player's driver lays on the paths of a track, in the shape and material that
/// QVAI_Resources has selected. One on each track.
class HelpArrows : public engine::Drawable {
 public:
  FIELDS_FROM(HelpArrows, engine::Drawable)

  void Start() override;
  void Draw(engine::DrawList& list) override;

 private:
  engine::Ref<vehicle_sim::QVAI_WaypointManager> paths_;
  engine::Asset<engine::Picture> picture_;
  engine::Vec2 half_;  ///< m: width, length
  engine::Asset<engine::Material> material_;
  std::vector<engine::QuadVertex> corners_;
};

}  // namespace vehicle_view
