#pragma once
#include "engine/physics/Ray.hpp"
#include "vehicle_sim/controller/QVS_TerrainManager.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {

/// Maps a terrain's splat map to physics layers for the AI sensors, using the layer list of the QVS_TerrainManager
/// beside it.
class QVAICore_TerrainLayersManager : public Component {
 public:
  FIELDS(QVAICore_TerrainLayersManager)

  int GetTerrainTextureIdx(const Vec3& worldPoint) const;  ///< the first texture painted there; 0 when there is none
  int GetTerrainLayerIdx(const Vec3& worldPoint) const;    ///< -1 when the texture has no layer

  // The game doesn't use this yet.

  /// Whether a ray hit a raceable surface: anything but terrain that is painted as off-road there.
  static bool CheckTerrainLayer(const RayHit& hit, const QVAICore_LayerManager& layers);
};

}  // namespace vehicle_sim
