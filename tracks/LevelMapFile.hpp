#pragma once
#include "tracks/Planting.hpp"
#include "tracks/RacePath.hpp"

namespace tracks {

/// The text of a track's template: what a race loads. `folder` holds its models.
std::string WriteLevelMap(const std::string& folder, const Lap& lap, const Sides& sides, const Corridor& corridor,
                          const RacePath& path, const std::vector<Pose>& grid, const Planter& planter,
                          const TrackMesh& solid);

}  // namespace tracks
