/*
 * Puts the parts of a car, its triggers and the terrains on the layers named in QVS_LayerManager,
 * and builds the culling mask of the mirror cameras from the same numbers. For a car, the whole
 * tree gets a general layer first and special parts are then overwritten, so the order matters.
 * Running a tool again gives the same layers.
 */
#include "vehicle_sim/authoring/KitLayers.hpp"

#include "engine/core/Log.hpp"
#include "vehicle_sim/controller/QVS_TerrainManager.hpp"

namespace vehicle_sim::KitLayers {

// Each part is judged by its own collider, so a solid child below a trigger still gets the vehicle
// layer.
static void AssignVehicleLayers(Object& part, const QVS_LayerManager& layers) {
  const Collider* collider = part.Get<Collider>();
  part.layer = collider && collider->trigger ? layers.layerTrigger : layers.layerVehicle;
  for (const auto& child : part.Children()) AssignVehicleLayers(*child, layers);
}

void CheckLayerMask(const QVS_LayerManager& layers) {
  // An empty road name stands for a table that was never filled in. This only logs; the caller
  // carries on.
  if (layers.s_layerRoad.empty())
    LogError("The layers of roads and cars have no names: fill in vehicle_sim/Assets/QVS_LayerManager.yaml.");
}

uint32_t SetDefaultCameraLayers(const QVS_LayerManager& layers) {
  constexpr int kDefault = 0;
  constexpr int kWater = 4;
  uint32_t mask = 0;
  for (int layer :
       {kDefault, kWater, layers.layerRoad, layers.layerVehicle, layers.layerOffroad, layers.layerObstacle,
        layers.layerHelmet, layers.layerTerrain, layers.layerTrackObject, layers.layerMagneticZone, layers.layerCurb})
    mask |= 1u << layer;
  // Cleared last, so these stay hidden even if one shares its number with a layer above. Layer
  // numbers must be 0 to 31 to fit the mask: layer 8 is bit 256.
  for (int layer : {layers.layerMarker, layers.layerTrigger, layers.layerAttachmentPoint}) mask &= ~(1u << layer);
  return mask;
}

void SetDefaultMirrorCameraLayers(QVC_Main& car) {
  car.qvcVS.mirrorsCameraCullingMask = SetDefaultCameraLayers(*car.kit->layers);
  car.ApplyMirrorCameraLayers();
}

void SetDefaultVehicleLayers(QVC_Main& car, Object* helmet, Object* head) {
  const QVS_LayerManager& layers = *car.kit->layers;
  car.trailerAttachmentPoint = car.GetObject().Find("TrailerAttachmentPoint");
  car.tractorAttachmentPoint = car.GetObject().Find("TractorAttachmentPoint");
  car.CheckCustomVehicleColliders();
  // Has to precede the helmet and the hitches, because it overwrites the layer of every part below
  // the car.
  AssignVehicleLayers(car.GetObject(), layers);
  for (Object* part : {helmet, head}) {
    if (!part) continue;
    part->layer = layers.layerHelmet;
    // Reaches direct children only; deeper parts keep the layer they had.
    for (const auto& child : part->Children()) child->layer = layers.layerHelmet;
  }
  for (Object* hitch : {car.trailerAttachmentPoint.Get(), car.tractorAttachmentPoint.Get()})
    if (hitch) hitch->layer = layers.layerAttachmentPoint;
}

void SetDefaultVehicleTriggersLayers(const QVS_LayerManager& layers, std::initializer_list<Object*> triggers) {
  for (Object* trigger : triggers)
    if (trigger) trigger->layer = layers.layerTrigger;
}

void AddTerrainMaterialsManager(World& world, const QVS_LayerManager& layers) {
  for (TerrainCollider* terrain : world.FindAll<TerrainCollider>()) {
    terrain->GetObject().layer = layers.layerTerrain;
    terrain->Changed();
    // An existing manager is kept and reads the terrain's properties again.
    terrain->GetObject().GetOrAdd<QVS_TerrainManager>().GetTerrainProps();
  }
}

}  // namespace vehicle_sim::KitLayers
