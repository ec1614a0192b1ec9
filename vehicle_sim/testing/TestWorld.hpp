#pragma once
#include <gtest/gtest.h>

#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_sim/testing/PlainCar.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"

namespace vehicle_sim {

/// This library's settings assets. The working directory must be the repository root.
inline Resources& TestResources() {
  static Resources& resources = *[] {
    auto* created = new Resources("vehicle_sim");
    RegisterVehicleLoaders(*created);
    engine::Physics::RegisterLoaders(*created);
    static const engine::Templates templates(ProvingGround::Types(), *created);
    return created;
  }();
  return resources;
}

/// The plain car, at rest on the proving ground.
class PlainCarTest : public testing::Test {
 protected:
  ProvingGround ground{TestResources(), PlainCar()};
  QVC_Main& car = ground.Car();
  QVC_VehicleSettings& settings = car.qvcVS;
};

}  // namespace vehicle_sim
