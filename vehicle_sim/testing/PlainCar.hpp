#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

/// A car without a model: 1300 kg, five gears, four driven wheels, on numbers that drive well.
QVC_Main& MakePlainCar(World& world, SuspensionType type = SuspensionType::QVSFrictionsQVSSuspensions);

}  // namespace vehicle_sim
