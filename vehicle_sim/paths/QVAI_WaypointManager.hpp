#pragma once
#include "vehicle_sim/paths/QVAI_TVCameraContainer.hpp"
#include "vehicle_sim/paths/QVAI_WaypointInstance.hpp"

namespace engine {
class Template;
}

namespace vehicle_sim {

/// The paths of a track; each track has one. Path 0 is the race track, all others lead through the pit lane. Made by
/// the track tool; a race only reads it, but for arrows, colours, the grid and the pit fields of its status records.
///
/// A path, point or preset number that doesn't exist is an error of the caller and ends the call.
class QVAI_WaypointManager : public engine::Component {
 public:
  FIELDS(QVAI_WaypointManager)
  FIELD(bool, showLogs, true);
  FIELD(std::vector<QVAI_WaypointInstance>, qvaiWaypointInstances);
  FIELD(bool, showArrows, true);                    ///< help arrows on the navigator points
  FIELD(std::vector<QVAI_TVCamera>, qvcTVCameras);  ///< as GetTVCamerasCameras found them

  // ---- how straightness is measured; see CurveStraightness.cpp ----
  FIELD(int, numWpForSpeedCalculation, 20);      ///< points ahead that count
  FIELD(int, numWpForNavigatorCalculation, 30);  ///< the same for lines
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
  /// Lays the grid out behind the line. `flag` marks the line on the small map, `mark` each place; both may be none.
  void AddStartGrid(size_t instanceIndex, const engine::Object* flag = nullptr, const engine::Object* mark = nullptr);
  void RemoveStartGrid(size_t instanceIndex);
  /// Gives each path a status record for each grid place, and finds where pit paths leave and join the race track.
  void AddPitstopConnectionElements();

  // ---- used by the track tool ----
  void CalculateEntranceCloserIndex();
  void CalculateExitCloserIndex();
  void SetIsLoop(size_t instanceIndex);
  void SetDefaultStraightnessParameters();
  void SetDefaultHeightDifferenceParameters();
  void CurveStraighnessForSpeed(size_t instanceIndex);
  void CurveStraighnessForNavigator(size_t instanceIndex);
  void CheckTVCameraContainer(size_t instanceIndex);
  void GetTVCamerasCameras(size_t instanceIndex);
};

}  // namespace vehicle_sim
