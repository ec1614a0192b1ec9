#pragma once
#include <span>

#include "tables/TableSet.hpp"
#include "vehicle_sim/controller/RaceValues.hpp"

namespace gameplay {

/// The parts that a car was bought with.
std::vector<const records::VehicleUpgradeConfig*> StockParts(const tables::TableSet& tables, int vehicleID);

/// Orders the opponents' cars as qualifying would, the fastest first. The first car is the player's and stays on pole.
void SortGrid(std::span<const records::VehicleConfig*> field);

/// What a car's row in the tables and its installed parts give it for a race; see QVC_Main::ApplyRaceValues.
vehicle_sim::RaceValues VehicleValues(const records::VehiclePerformanceConfig& row,
                                      std::span<const records::VehicleUpgradeConfig* const> installed);

/// How much of the engine power that the player's parts add the first opponent makes up for. In the first chapters
/// parts are a newcomer's success; later they win races, but not without a contest.
float MatchedPartsShare(int chapter);

}  // namespace gameplay
