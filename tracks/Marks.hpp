#pragma once
#include "tracks/Corridor.hpp"
#include "tracks/RacePath.hpp"

namespace tracks {

/// The places of the grid as the paths' own rules lay them out, on the ground of the finished track.
std::vector<Pose> PlaceGrid(const RacePath& path, const TrackMesh& solid);

/// Paint on the road: the line, and a box for each place of the grid.
void DrawMarks(const Lap& lap, const std::vector<Pose>& grid, TrackMesh& ground);

/// The road as the small map of a race shows it: a bare strip that lies far below the land, where only that map's own
/// camera sees it.
TrackMesh DrawSmallMap(const Lap& lap, const Sides& sides);

}  // namespace tracks
