/*
 * Combines a car's performance row with its stock parts; a missing row throws, since there is
 * nothing to start from, while missing parts just leave the row's values.
 */
#include "gameplay/race/flow/StockVehicleModel.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "gameplay/race/flow/VehicleValues.hpp"

namespace gameplay {

vehicle_sim::RaceValues StockVehicleModel::Values(int vehicleID) {
  const auto* performance = framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(vehicleID);
  if (!performance) throw std::runtime_error("There is no performance row for car " + std::to_string(vehicleID));
  return VehicleValues(*performance, StockParts(framework::ConfigTables(), vehicleID));
}

}  // namespace gameplay
