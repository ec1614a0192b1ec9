/*
 * Copies a car's template into the game world and hands its controller to a callback.
 * SpawnDrivingVehicle only works out the path and leaves the rest to SpawnVehiclePrefab, with a
 * default pose.
 */
#include "gameplay/garage/scene/VehicleSystem.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

void VehicleSystem::SpawnDrivingVehicle(const records::VehicleConfig& car, const SpawnCallback& callback) {
  SpawnVehiclePrefab(framework::PrefabPathConst::OfVehicle(car.prefabname()), {}, callback);
}

void VehicleSystem::SpawnVehiclePrefab(const std::string& path, const engine::Pose& spawnPose,
                                       const SpawnCallback& callback) {
  const engine::Asset<engine::Template> prefab = framework::ResourcesManager::Instance().Load(path);
  if (!prefab) return;
  engine::Object& car = framework::GameWorld().Copy(prefab->Root());
  // The car is placed first, so that the callback already finds it at its spawn pose.
  car.SetPositionAndRotation(spawnPose.position, spawnPose.rotation);
  vehicle_sim::QVC_Main* controller = car.Get<vehicle_sim::QVC_Main>();
  if (controller && callback) callback(*controller);
}

}  // namespace gameplay
