#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"

/// Authoring tools that assign the layers of QVS_LayerManager. The game doesn't use them yet.
namespace vehicle_sim::KitLayers {

void CheckLayerMask(const QVS_LayerManager& layers);              ///< logs when they were never set up
uint32_t SetDefaultCameraLayers(const QVS_LayerManager& layers);  ///< culling mask of a mirror camera
void SetDefaultMirrorCameraLayers(QVC_Main& car);
/// Finds the car's hitches, too. Helmet and head may be missing.
void SetDefaultVehicleLayers(QVC_Main& car, Object* helmet = nullptr, Object* head = nullptr);
void SetDefaultVehicleTriggersLayers(const QVS_LayerManager& layers, std::initializer_list<Object*> triggers);
void AddTerrainMaterialsManager(World& world, const QVS_LayerManager& layers);  ///< to all its terrains

}  // namespace vehicle_sim::KitLayers
