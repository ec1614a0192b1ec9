#pragma once
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_sim/testing/PlainCar.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"

namespace vehicle_sim {

/// The settings files beside this code, for tests that run in the project's root folder.
inline Resources& TestResources() {
  static Resources& resources = *[] {
    auto* made = new Resources("vehicle_sim");
    TeachVehicleAssets(*made);
    engine::Physics::Teach(*made);
    static const engine::Templates templates(ProvingGround::Types(), *made);
    return made;
  }();
  return resources;
}

}  // namespace vehicle_sim
