#pragma once
#include "vehicle_sim/paths/QVAI_TVCameraContainer.hpp"
#include "vehicle_sim/paths/QVAI_WaypointInstance.hpp"

namespace engine {
class Template;
}

namespace vehicle_sim {

/// The waypoint paths of a track. Path 0 is the race track, all others are pit lanes. The track tool writes them; a
/// race changes only the arrows, their colours, the grid and the pit state.
///
/// An index out of range throws std::out_of_range.
class QVAI_WaypointManager : public engine::Component {
 public:
  FIELDS(QVAI_WaypointManager)
  FIELD(bool, showLogs, true);
  FIELD(float, opponentPace, 1);  ///< scales their skill and power: fast tracks favour them
  FIELD(std::vector<QVAI_WaypointInstance>, qvaiWaypointInstances);
  FIELD(bool, showArrows, true);                    ///< help arrows on the navigator waypoints
  FIELD(std::vector<QVAI_TVCamera>, qvcTVCameras);  ///< filled by GetTVCamerasCameras

  // ---- manual path set-up: a path is laid out by driving it ----
  FIELD(engine::Ref<engine::Object>, qvaiPathSetupVehicle);  ///< a car with a QVAI_Main
  FIELD(bool, activeManualPathWaypointSetup, false);         ///< AI drivers ignore the paths meanwhile
  FIELD(bool, isRaceTrackSetup, true);                       ///< otherwise the new path is a pit lane

  // ---- straightness parameters; see CurveStraightness.cpp ----
  FIELD(int, numWpForSpeedCalculation, 20);      ///< look-ahead window, in waypoints
  FIELD(int, numWpForNavigatorCalculation, 30);  ///< the same for racing lines
  FIELD(float, curveStraightnessAmp, 1);
  FIELD(float, curveDotExp, 7);
  FIELD(int, heightDifferenceWaypointRange, 10);
  FIELD(float, heightDifferenceReducer, 0.45f);
  FIELD(float, heightDifferenceAmplifier, 0.25f);
  FIELD(float, curveHeightDifferenceExp, 2);
  FIELD(float, heightDifferenceThresholdForSpeed, 0.1f);

  // ---- used by races ----
  void ShowArrowsStatus(size_t instanceIndex);
  void SetWaypontNavigatorColors(size_t instanceIndex);
  /// Lays out the grid behind the line. `flag` (minimap start line) and `mark` (slot marking) are optional templates.
  void AddStartGrid(size_t instanceIndex, const engine::Object* flag = nullptr, const engine::Object* mark = nullptr);
  void RemoveStartGrid(size_t instanceIndex);
  /// Gives each path a status record per grid slot, and finds where the pit paths leave and rejoin the race track.
  void AddPitstopConnectionElements();

  // ---- used by the track tool ----
  void CalculateEntranceCloserIndex();
  void CalculateExitCloserIndex();
  void SetIsLoop(size_t instanceIndex);
  void SetDefaultStraightnessParameters();
  void SetDefaultHeightDifferenceParameters();
  void CurveStraighnessForSpeed(size_t instanceIndex);
  void CurveStraighnessForNavigator(size_t instanceIndex);

  // The game doesn't use these yet.
  void CheckTVCameraContainer(size_t instanceIndex);
  void GetTVCamerasCameras(size_t instanceIndex);
};

}  // namespace vehicle_sim
