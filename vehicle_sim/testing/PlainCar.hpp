#pragma once
#include "vehicle_sim/testing/ProvingGround.hpp"

namespace vehicle_sim {

/// A well-behaved test car without a model: 1300 kg, five gears, all-wheel drive.
QVC_Main& MakePlainCar(World& world, SuspensionType type = SuspensionType::QVSFrictionsQVSSuspensions);

/// A factory for the same car. `change` runs before the car is activated.
ProvingGround::CarFactory PlainCar(SuspensionType type = SuspensionType::QVSFrictionsQVSSuspensions,
                                   const std::function<void(QVC_Main&)>& change = {});

}  // namespace vehicle_sim
