#pragma once
#include "tracks/Corridor.hpp"
#include "tracks/RacePath.hpp"

namespace tracks {

/// The grid slots as the waypoint manager lays them out, projected onto the collision mesh.
std::vector<Pose> PlaceGrid(const RacePath& path, const TrackMesh& solid);

/// Adds decals for the start line and the grid boxes.
void AddRoadMarkings(const Lap& lap, const std::vector<Pose>& grid, TrackMesh& ground);

/// The minimap's strip. It lies far below the terrain, where only the minimap camera sees it.
TrackMesh BuildMinimap(const Lap& lap, const Sides& sides);

}  // namespace tracks
