#pragma once
#include <span>

#include "engine/objects/Object.hpp"
#include "engine/render/Material.hpp"
#include "vehicle_sim/common/QVC_GroundMaterial.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_view {

/// An authoring tool that gives a track's active meshes their physics layers and physics materials, by looking up the
/// material that each is drawn with. The game doesn't use it yet.
struct TrackSurfaces {
  using Materials = std::vector<engine::Asset<engine::Material>>;
  using Layers = vehicle_sim::QVAICore_LayerManager;
  using GroundMaterials = std::span<const vehicle_sim::QVC_GroundMaterial>;
  struct QVAI_PhysicMaterialFromMaterial {
    Materials materials;
  };

  explicit TrackSurfaces(engine::Object& track) : goTrack(track) {}

  engine::Object& goTrack;
  // A material in several of these lists counts for the last.
  Materials layerRoadMaterials;
  Materials layerCurbMaterials;
  Materials layerOffroadMaterials;
  Materials layerObstacleMaterials;
  int defaultLayer = 0;
  std::vector<QVAI_PhysicMaterialFromMaterial> physicMaterialFromMaterials;  ///< one for each ground material
  std::string defaultPhysicMaterial;

  void ApplyLayers(const Layers& layers) const;
  void ApplyDefaultLayers(const Layers& layers) const;  ///< to meshes on none of the four layers
  void RemoveLayers() const;

  void ApplyPhysicMaterials(GroundMaterials grounds) const;
  void ApplyDefaultPhysicMaterials(GroundMaterials grounds) const;  ///< to colliders with none of the listed ones
  void RemovePhysicMaterials() const;
};

}  // namespace vehicle_view
