#pragma once
#include "engine/objects/Object.hpp"
#include "vehicle_sim/paths/QVAICore_StartGrid.hpp"
#include "vehicle_sim/paths/QVAICore_WaypointNavigator.hpp"
#include "vehicle_sim/paths/QVAI_VehicleWaypointStatus.hpp"
#include "vehicle_sim/paths/QVAI_WaypointSpeed.hpp"

namespace vehicle_sim {

/// A path that cars follow: the race track, or a way through the pit lane. Its points lie 5 m apart; the speed and the
/// navigator points of one number belong together.
struct QVAI_WaypointInstance {
  static constexpr float kSpacing = 5;  ///< m between points

  FIELDS(QVAI_WaypointInstance)
  FIELD(engine::Ref<engine::Object>, trInstanceContainer);  ///< what belongs to the path hangs under it
  FIELD(bool, isRaceTrack, true);
  FIELD(bool, isLoop, true);  ///< its last point leads back to its first

  FIELD(std::vector<QVAICore_WaypointNavigator>, qvaiWaypointNavigator);  ///< in driving order
  FIELD(std::vector<std::string>, navigatorPresetNameList);
  FIELD(int, numberOfNavigatorPreset, 0);  ///< lines through the track
  FIELD(std::vector<QVAI_WaypointSpeed>, qvaiWaypointSpeed);
  FIELD(std::vector<std::string>, speedPresetNameList);
  FIELD(int, numberOfSpeedPreset, 0);
  FIELD(std::vector<float>, raceWidths);  ///< m, of the road at each speed point

  FIELD(engine::Ref<QVAICore_StartGrid>, qvaiStartGrid);
  FIELD(engine::Ref<engine::Object>, trStartGridContainer);
  FIELD(engine::Ref<engine::Object>, trStartingFlag);  ///< marks the line on the small map
  FIELD(int, startingGridNumberOfPositions, 30);
  FIELD(float, startDistance, 15);                  ///< m from the last point of the path back to the first place
  FIELD(float, startingGridRelativeDistance, 10);   ///< m from place to place
  FIELD(float, startingGridDistanceFromCenter, 5);  ///< m to the right, then to the left, and so on
  FIELD(float, xShift, 0);                          ///< m to the right, for all places
  FIELD(bool, addCoreGrid, true);                   ///< each place gets a mark
  FIELD(float, coreGridSize, 1);
  FIELD(std::vector<QVAI_VehicleWaypointStatus>, vehicleWaypointStatus);  ///< for each place

  FIELD(engine::Ref<engine::Object>, trTVCameraContainer);

  // ---- pit paths ----
  FIELD(int, pitstopInstanceCloserIndexAtEntrance, 0);  ///< point of the race track where it begins
  FIELD(int, pitstopInstanceCloserIndexAtExit, 0);      ///< and where it ends
  FIELD(float, pitStopDistanceFromPath, 10);            ///< m
  FIELD(bool, pitstopLeftSide, true);
  /// Start places in the garages and stops before them, two cars each.
  FIELD(std::vector<engine::Ref<engine::Object>>, goGargesInsidePositions);
  FIELD(std::vector<engine::Ref<engine::Object>>, goGargesPitstopPositions);
};

}  // namespace vehicle_sim
