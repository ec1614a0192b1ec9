#pragma once
#include <functional>
#include <span>

#include "vehicle_sim/paths/PathPoint.hpp"

/// Tools that reshape a path while a track is made. A path whose ends lie at most 10 m apart is a loop; the ends of an
/// open one stay where they are and turn with their neighbours. `normals` says which way is up at each point; where it
/// is shorter than the path, a point keeps its own up.
namespace vehicle_sim::PathTools {

using Path = std::vector<PathPoint>;
using Normals = std::span<const engine::Vec3>;

/// Rounds the path off. With a range only the points less than that far from the start index change.
void SmoothElementsAll(Path& path, int iterations, int startIndex, int range, Normals normals);
/// Turns each point along the path.
void AlignElements(Path& path, Normals normals);
/// Moves each inner point between its neighbours, but not along its own up.
void SmoothElements(Path& path, int iterations, Normals normals);
/// Pulls the path tight, as a rubber band; `smooth` 1 only turns the points.
void TightenElements(Path& path, int iterations, float smooth, Normals normals);
/// Swings further out in bends.
void WidenElements(Path& path, int iterations, Normals normals);
/// Brings points of a line back that lie too far from the road's middle; `widths` of the road, at each point.
void KeepInRoad(const Path& middle, Path& line, std::span<const float> widths, float keepInRoadBorderDistance);

/// Distance along a ray to the ground; below 0 when there is none.
using Ground = std::function<float(const engine::Vec3& from, const engine::Vec3& direction, float length)>;
/// Lays a point onto the ground below it. Without ground it stays.
void LeanOnGround(PathPoint& point, float shiftUp, const Ground& ground);

}  // namespace vehicle_sim::PathTools
