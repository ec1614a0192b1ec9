#pragma once
#include "engine/render/Picture.hpp"
#include "tracks/Lap.hpp"

namespace tracks {

/// Draws the track's outline and start line on a transparent background, north up.
Asset<engine::Picture> DrawMap(const Lap& lap, int size);

}  // namespace tracks
