#pragma once
#include "tracks/Planting.hpp"
#include "tracks/RacePath.hpp"

namespace tracks {

/// Writes the level map template that a race loads. `folder` holds the track's meshes.
std::string WriteLevelMap(const std::string& folder, const TrackDrawing& drawing, const Lap& lap, const Sides& sides,
                          const Corridor& corridor, const RacePath& path, const std::vector<Pose>& grid,
                          const Planter& planter, const TrackMesh& solid);

/// The part of that template with a trigger box around each stretch that has a reverb.
std::string WriteReverbZones(const TrackDrawing& drawing, const Lap& lap);

}  // namespace tracks
