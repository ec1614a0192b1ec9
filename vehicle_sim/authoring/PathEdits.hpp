#pragma once
#include "vehicle_sim/race/QVAI_VehicleSettings.hpp"

/// Authoring tools that edit waypoint paths by hand. An index out of range throws std::out_of_range.
/// The game doesn't use them yet.
namespace vehicle_sim::PathEdits {

/// Appends a point to a racing line. Where lines with lower indices are shorter, they get the point too.
void AddWaypoint(QVAI_WaypointInstance& path, size_t navigatorPreset, const PathPoint& point);
/// Moves a speed waypoint, or appends one on a level straight if there is none at `index`.
void SetSingleWaypointSpeed(QVAI_WaypointInstance& path, size_t index, const PathPoint& point);
/// Makes a racing line run through its arrows, after they have been moved.
void WaypointNavigatorTransformToPresetPosition(QVAI_WaypointManager& paths, size_t instanceIndex,
                                                size_t navigatorPreset);
/// Deleting the race track deletes its pit lanes too.
void DeleteWaypointInstance(QVAI_WaypointManager& paths, size_t instanceIndex);
void DeleteAllWaypointInstances(QVAI_WaypointManager& paths);

// ---- a spawn entry's speed presets for one path ----

float GetMaxTagetSpeedValue(const QVAI_VehicleSettings& entry);  ///< the top speed of its car, km/h
void SetAutomaticSpeedPresetDefaultValues(QVAI_VehicleSettings& entry, size_t instanceIndex);
void SetManualSpeedPresetDefaultValues(QVAI_VehicleSettings& entry, size_t instanceIndex);

}  // namespace vehicle_sim::PathEdits
