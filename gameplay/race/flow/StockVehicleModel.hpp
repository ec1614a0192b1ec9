#pragma once
#include "vehicle_sim/controller/RaceValues.hpp"

namespace gameplay {

struct StockVehicleModel {
  /// A car's performance with the parts that it is sold with. Throws when the tables lack the car.
  static vehicle_sim::RaceValues Values(int vehicleID);
};

}  // namespace gameplay
