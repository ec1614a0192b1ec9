#pragma once
#include "engine/objects/Object.hpp"
#include "vehicle_sim/paths/QVAICore_StartGrid.hpp"
#include "vehicle_sim/paths/QVAICore_WaypointNavigator.hpp"
#include "vehicle_sim/paths/QVAI_VehicleWaypointStatus.hpp"
#include "vehicle_sim/paths/QVAI_WaypointSpeed.hpp"

namespace vehicle_sim {

/// A waypoint path: the race track or a pit lane. Waypoints are 5 m apart; the speed and navigator lists are parallel.
struct QVAI_WaypointInstance {
  static constexpr float kSpacing = 5;  ///< m between waypoints

  FIELDS(QVAI_WaypointInstance)
  FIELD(engine::Ref<engine::Object>, trInstanceContainer);  ///< parent of the path's objects
  FIELD(bool, isRaceTrack, true);
  FIELD(bool, isLoop, true);  ///< the last waypoint connects to the first

  FIELD(std::vector<QVAICore_WaypointNavigator>, qvaiWaypointNavigator);  ///< in driving order
  FIELD(std::vector<std::string>, navigatorPresetNameList);
  FIELD(int, numberOfNavigatorPreset, 0);  ///< number of racing lines
  FIELD(std::vector<QVAI_WaypointSpeed>, qvaiWaypointSpeed);
  FIELD(std::vector<std::string>, speedPresetNameList);
  FIELD(int, numberOfSpeedPreset, 0);
  FIELD(std::vector<float>, raceWidths);  ///< road width at each waypoint, m

  FIELD(engine::Ref<QVAICore_StartGrid>, qvaiStartGrid);
  FIELD(engine::Ref<engine::Object>, trStartGridContainer);
  FIELD(engine::Ref<engine::Object>, trStartingFlag);  ///< marks the start line on the minimap
  FIELD(int, startingGridNumberOfPositions, 30);
  FIELD(float, startDistance, 15);                  ///< m from the last waypoint back to pole position
  FIELD(float, startingGridRelativeDistance, 10);   ///< m between slots
  FIELD(float, startingGridDistanceFromCenter, 5);  ///< m; alternately right and left
  FIELD(float, xShift, 0);                          ///< m to the right, for all slots
  FIELD(bool, addCoreGrid, true);                   ///< paints a marking on each slot
  FIELD(float, coreGridSize, 1);
  FIELD(std::vector<QVAI_VehicleWaypointStatus>, vehicleWaypointStatus);  ///< per grid slot

  FIELD(engine::Ref<engine::Object>, trTVCameraContainer);

  // ---- pit paths ----
  FIELD(int, pitstopInstanceCloserIndexAtEntrance, 0);  ///< race track waypoint at the pit entry
  FIELD(int, pitstopInstanceCloserIndexAtExit, 0);      ///< race track waypoint at the pit exit
  FIELD(float, pitStopDistanceFromPath, 10);            ///< m
  FIELD(bool, pitstopLeftSide, true);
  /// Start positions inside the garages, and the pit boxes in front of them; two cars each.
  FIELD(std::vector<engine::Ref<engine::Object>>, goGargesInsidePositions);
  FIELD(std::vector<engine::Ref<engine::Object>>, goGargesPitstopPositions);
};

}  // namespace vehicle_sim
