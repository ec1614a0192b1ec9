#pragma once
#include <functional>
#include <string>

#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace vehicle_sim {
class QVC_Main;
}

namespace gameplay {

/// Spawns drivable cars outside a race. If a template is missing, nothing is spawned and the callback doesn't run.
class VehicleSystem : public framework::GameSystemBase, public framework::Singleton<VehicleSystem> {
 public:
  using SpawnCallback = std::function<void(vehicle_sim::QVC_Main&)>;

  static void SpawnVehiclePrefab(const std::string& path, const engine::Pose& spawnPose, const SpawnCallback& callback);

  // The game doesn't use this yet.
  static void SpawnDrivingVehicle(const records::VehicleConfig& car, const SpawnCallback& callback);  ///< at the origin
};

}  // namespace gameplay
