#pragma once
#include "engine/assets/Resources.hpp"

namespace vehicle_sim {

/// The physics layer numbers that AI sensors and tracks use. Each driver copies those of QVS_LayerManager over them.
class QVAICore_LayerManager : public engine::AssetBase {
 public:
  static constexpr const char* kPath = "Assets/QVAICore_LayerManager";
  FIELDS(QVAICore_LayerManager)
  FIELD(int, layerRoad, 0);
  FIELD(int, layerVehicle, 0);
  FIELD(int, layerOffroad, 0);
  FIELD(int, layerCurb, 0);
  FIELD(int, layerObstacle, 0);
  FIELD(int, layerMarker, 0);
  FIELD(int, layerHelmet, 0);
  FIELD(int, layerTrigger, 0);
  FIELD(int, layerAttachmentPoint, 0);
  FIELD(int, layerTerrain, 0);
  FIELD(int, layerTrackObject, 0);
  FIELD(int, layerMagneticZone, 0);
};

}  // namespace vehicle_sim
