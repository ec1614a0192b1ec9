#pragma once
#include "engine/physics/Ray.hpp"
#include "vehicle_sim/common/QVS_TerrainManager.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {

/// Tells drivers' sensors which layer a terrain has under a point. It comes with the terrain's QVS_TerrainManager, and
/// goes by the same list of layers.
class QVAICore_TerrainLayersManager : public Component {
 public:
  FIELDS(QVAICore_TerrainLayersManager)

  int GetTerrainTextureIdx(const Vec3& worldPoint) const;  ///< the first one painted there; 0 when there is none
  int GetTerrainLayerIdx(const Vec3& worldPoint) const;    ///< -1 when the texture has none

  /// Whether a ray met what cars race on: all but a terrain that is no road there.
  static bool CheckTerrainLayer(const RayHit& hit, const QVAICore_LayerManager& layers);
};

}  // namespace vehicle_sim
