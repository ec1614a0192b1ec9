#pragma once
#include "tracks/Planting.hpp"
#include "tracks/RacePath.hpp"

namespace tracks {

/// Writes the level map template that a race loads. `folder` holds the track's meshes.
std::string WriteLevelMap(const std::string& folder, const Lap& lap, const Sides& sides, const Corridor& corridor,
                          const RacePath& path, const std::vector<Pose>& grid, const Planter& planter,
                          const TrackMesh& solid);

}  // namespace tracks
