#pragma once
#include "engine/objects/Templates.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_sim/testing/RaceRun.hpp"
#include "vehicle_sim/testing/ToyCar.hpp"

namespace vehicle_sim {

/// Shared component types and assets for AI and race tests. The working directory must be the repository root.
struct TestKit {
  ComponentTypes types;
  Resources resources{"vehicle_sim"};
  Templates templates{types, resources};

  static TestKit& Get() {
    static TestKit& kit = *new TestKit;
    return kit;
  }

 private:
  TestKit() {
    engine::Physics::AddTypes(types);
    AddVehicleTypes(types);
    RaceRun::AddTypes(types);
    types.Add<ToyCar>();
    engine::Physics::RegisterLoaders(resources);
    RegisterVehicleLoaders(resources);
  }
};

}  // namespace vehicle_sim
