#pragma once
#include <gtest/gtest.h>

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

/// The plain car, at rest on the proving ground.
class PlainCarTest : public testing::Test {
 protected:
  ProvingGround ground{TestResources(), PlainCar()};
  QVC_Main& car = ground.Car();
  QVC_VehicleSettings& settings = car.qvcVS;
};

}  // namespace vehicle_sim
