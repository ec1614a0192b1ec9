#pragma once
#include "vehicle_sim/controller/QVC_Resources.hpp"

namespace vehicle_sim {

/// Indices and names of the layers that cars and tracks use. They must match "Assets/Physics".
class QVS_LayerManager : public AssetBase {
 public:
  static constexpr const char* kPath = "Assets/QVS_LayerManager";
  FIELDS(QVS_LayerManager)
  FIELD(int, layerRoad, 0);
  FIELD(std::string, s_layerRoad);
  FIELD(int, layerVehicle, 0);
  FIELD(std::string, s_layerVehicle);
  FIELD(int, layerOffroad, 0);
  FIELD(std::string, s_layerOffroad);
  FIELD(int, layerCurb, 0);
  FIELD(std::string, s_layerCurb);
  FIELD(int, layerObstacle, 0);
  FIELD(std::string, s_layerObstacle);
  FIELD(int, layerMarker, 0);
  FIELD(std::string, s_layerMarker);
  FIELD(int, layerHelmet, 0);
  FIELD(std::string, s_layerHelmet);
  FIELD(int, layerTrigger, 0);
  FIELD(std::string, s_layerTrigger);
  FIELD(int, layerAttachmentPoint, 0);
  FIELD(std::string, s_layerAttachmentPoint);
  FIELD(int, layerTerrain, 0);
  FIELD(std::string, s_layerTerrain);
  FIELD(int, layerTrackObject, 0);
  FIELD(std::string, s_layerTrackObject);
  FIELD(int, layerMagneticZone, 0);
  FIELD(std::string, s_layerMagneticZone);
};

enum class Camera_Type {
  THIRD_PERSON,
  FIRST_PERSON,
  EXTERNAL_FIXED,
  EXTERNAL_FLOATING,
  DETACHED_FIXED,
  DETACHED_FIXED_ORIENTED
};
constexpr auto NamesOf(Camera_Type) {
  return std::to_array<const char*>({"THIRD_PERSON", "FIRST_PERSON", "EXTERNAL_FIXED", "EXTERNAL_FLOATING",
                                     "DETACHED_FIXED", "DETACHED_FIXED_ORIENTED"});
}

/// Which camera types a race offers, and which one it starts with.
class QVS_Resources : public AssetBase {
 public:
  static constexpr const char* kPath = "Assets/QVS_Resources";
  FIELDS(QVS_Resources)
  FIELD(Asset<Template>, qvs_Canvas);
  FIELD(Asset<Template>, qvs_Camera);
  FIELD(std::string, qvs_SpriteCharTable);
  FIELD(bool, useThirdPersonCameras);
  FIELD(bool, useFirstPersonCameras);
  FIELD(bool, useExternalFixedCameras);
  FIELD(bool, useTVCameras);
  FIELD(bool, useExternalFloatingCameras);
  FIELD(bool, useDetachedFixedCamera);
  FIELD(bool, useDetachedFixedOrientedCamera);
  FIELD(Camera_Type, startCameraType, Camera_Type::THIRD_PERSON);
  FIELD(Camera_Type, currentCameraType, Camera_Type::THIRD_PERSON);
  FIELD(int, currentVehicleCameraIndex, 0);
  FIELD(int, currentTVCameraInstanceIndex, 0);
  FIELD(int, firstPersonCameraIndex, 0);
  FIELD(int, thirdPersonCameraIndex, 0);
  FIELD(int, externalFloatingCameraIndex, 0);
  FIELD(int, externalFixedCameraIndex, 0);
};

/// The three settings assets of the vehicle kit, shared by all cars and cached by Resources.
struct KitAssets {
  static void RegisterLoaders(Resources& resources);
  explicit KitAssets(Resources& loadedFrom);

  Asset<QVC_Resources> resources;
  Asset<QVS_LayerManager> layers;
  Asset<QVS_Resources> cameras;
  std::vector<std::string> missing;  ///< assets that failed to load; defaults replace them, but no race should start
};

}  // namespace vehicle_sim
