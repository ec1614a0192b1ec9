#pragma once
#include <functional>
#include <span>

#include "vehicle_sim/paths/PathPoint.hpp"

/// Smoothing and relaxation passes that shape a path when a track is built. A path whose ends are at most 10 m apart is
/// a loop; the ends of an open path keep their position. `normals` gives the up vector of each point; points beyond its
/// end keep their own.
namespace vehicle_sim::PathTools {

using Path = std::vector<PathPoint>;
using Normals = std::span<const engine::Vec3>;

/// Rotates each point to face along the path.
void AlignElements(Path& path, Normals normals);

/// Raycast against the ground: the hit distance, or a negative value on a miss.
using Ground = std::function<float(const engine::Vec3& from, const engine::Vec3& direction, float length)>;

// The game doesn't use these yet.

/// Smooths the path. With a non-zero `range`, only points closer than that to `startIndex` move.
void SmoothElementsAll(Path& path, int iterations, int startIndex, int range, Normals normals);
/// Laplacian smoothing of the inner points that leaves their height unchanged.
void SmoothElements(Path& path, int iterations, Normals normals);
/// Shortens the path by Laplacian relaxation, which cuts corners. With `smooth` 1 only the rotations change.
void TightenElements(Path& path, int iterations, float smooth, Normals normals);
/// Moves the path outwards in corners.
void WidenElements(Path& path, int iterations, Normals normals);
/// Pulls points of `line` back that are too far from the centre line. `widths` is the road width at each point.
void KeepInRoad(const Path& middle, Path& line, std::span<const float> widths, float keepInRoadBorderDistance);
/// Projects a point onto the ground below it; leaves it unchanged on a miss.
void LeanOnGround(PathPoint& point, float shiftUp, const Ground& ground);

}  // namespace vehicle_sim::PathTools
