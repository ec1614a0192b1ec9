#pragma once
#include "vehicle_sim/testing/ProvingGround.hpp"

namespace vehicle_sim {

/// A car without a model: 1300 kg, five gears, four driven wheels, on numbers that drive well.
QVC_Main& MakePlainCar(World& world, SuspensionType type = SuspensionType::QVSFrictionsQVSSuspensions);

/// The same for the proving ground; `change` comes before the car wakes.
ProvingGround::CarFactory PlainCar(SuspensionType type = SuspensionType::QVSFrictionsQVSSuspensions,
                                   const std::function<void(QVC_Main&)>& change = {});

}  // namespace vehicle_sim
