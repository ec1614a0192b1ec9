/*
 * Edits the waypoint paths of a QVAI_WaypointManager by hand and fills in default speed presets
 * for AI cars. A path keeps two lists: navigator waypoints, which hold one point per preset line,
 * and speed waypoints. Points are added line by line, each call extending the first waypoint that
 * lacks one. After points have been moved, their transforms must be copied to the preset positions
 * before directions are worked out again.
 */
#include "vehicle_sim/authoring/PathEdits.hpp"

#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim::PathEdits {

namespace {

void DestroyContainer(World& world, const QVAI_WaypointInstance& path) {
  if (path.trInstanceContainer) world.Destroy(*path.trInstanceContainer, true);
}

SpeedPreset DefaultSpeedPreset(const QVAI_VehicleSettings& entry) {
  return SpeedPreset::Default(GetMaxTagetSpeedValue(entry));
}

}  // namespace

void AddWaypoint(QVAI_WaypointInstance& path, size_t navigatorPreset, const PathPoint& point) {
  std::vector<QVAICore_WaypointNavigator>& waypoints = path.qvaiWaypointNavigator;
  const auto lacksPoint = [&](const auto& waypoint) { return waypoint.valuesList.size() <= navigatorPreset; };
  const auto found = std::ranges::find_if(waypoints, lacksPoint);
  QVAICore_WaypointNavigator& next = found != waypoints.end() ? *found : waypoints.emplace_back();
  QVAICore_WPNavigatorValue value;
  value.originalPostion = point.position;
  value.originalRotation = point.rotation;
  value.transform = point;
  // Lines below this one that have no point yet get the same value: preset 2 on an empty waypoint
  // stores three copies. Points already there are kept.
  next.valuesList.resize(navigatorPreset + 1, value);
  path.numberOfNavigatorPreset = std::max(path.numberOfNavigatorPreset, static_cast<int>(navigatorPreset) + 1);
}

// An existing entry keeps its speed data and only moves. Any index past the end appends, so index
// 10 on a list of 3 becomes entry 3.
void SetSingleWaypointSpeed(QVAI_WaypointInstance& path, size_t index, const PathPoint& point) {
  if (index < path.qvaiWaypointSpeed.size())
    path.qvaiWaypointSpeed[index].transform = point;
  else
    path.qvaiWaypointSpeed.push_back(
        {.transform = point, .curveStraightnessForSpeedList = {1}, .heightStraightnessForSpeed = 1});
}

void WaypointNavigatorTransformToPresetPosition(QVAI_WaypointManager& paths, size_t instanceIndex,
                                                size_t navigatorPreset) {
  for (QVAICore_WaypointNavigator& waypoint : paths.qvaiWaypointInstances.at(instanceIndex).qvaiWaypointNavigator) {
    // Throws if a waypoint has no point for this preset; the waypoints before it have been changed
    // by then.
    QVAICore_WPNavigatorValue& point = waypoint.valuesList.at(navigatorPreset);
    point.originalPostion = point.transform.position;
    point.originalRotation = point.transform.rotation;
    point.manualModified = true;
  }
  // Comes last because it works from the positions just stored.
  paths.CurveStraighnessForNavigator(instanceIndex);
}

void DeleteWaypointInstance(QVAI_WaypointManager& paths, size_t instanceIndex) {
  std::vector<QVAI_WaypointInstance>& instances = paths.qvaiWaypointInstances;
  // The other paths go with the race track. Otherwise one entry is erased and the indices after it
  // move down by one.
  if (instances.at(instanceIndex).isRaceTrack) return DeleteAllWaypointInstances(paths);
  DestroyContainer(paths.GetWorld(), instances[instanceIndex]);
  instances.erase(instances.begin() + static_cast<std::ptrdiff_t>(instanceIndex));
}

void DeleteAllWaypointInstances(QVAI_WaypointManager& paths) {
  World& world = paths.GetWorld();
  // The list is emptied before the containers are destroyed, so it never holds a path whose
  // container is gone.
  for (const QVAI_WaypointInstance& path : std::exchange(paths.qvaiWaypointInstances, {}))
    DestroyContainer(world, path);
}

float GetMaxTagetSpeedValue(const QVAI_VehicleSettings& entry) {
  constexpr float kWithoutCar = 300;  // km/h
  const QVC_Main* car = entry.vehiclePrefab ? entry.vehiclePrefab->GetObject().Get<QVC_Main>() : nullptr;
  // Falls back to 300 both without a prefab and when the prefab has no QVC_Main.
  return car ? car->qvcVS.maximumSpeed_kph : kWithoutCar;
}

// The entry's list must already reach this index, otherwise at() throws.
void SetAutomaticSpeedPresetDefaultValues(QVAI_VehicleSettings& entry, size_t instanceIndex) {
  entry.automaticSpeed.at(instanceIndex) = DefaultSpeedPreset(entry);
}

void SetManualSpeedPresetDefaultValues(QVAI_VehicleSettings& entry, size_t instanceIndex) {
  entry.manualSpeed.at(instanceIndex) = DefaultSpeedPreset(entry);
}

}  // namespace vehicle_sim::PathEdits
