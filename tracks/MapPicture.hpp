#pragma once
#include "engine/render/Picture.hpp"
#include "tracks/Lap.hpp"

namespace tracks {

/// The lap from above on a clear ground, north up, with the start line across it.
Asset<engine::Picture> DrawMap(const Lap& lap, int size);

}  // namespace tracks
