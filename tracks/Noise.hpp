#pragma once
#include "engine/math/Vec.hpp"

namespace tracks {

/// Soft noise, 0 to 1: one hill or hollow in each square of size 1.
float Noise(float x, float y, int seed);
/// The same with smaller ones on top, each half as large and as high as the one before.
float Fractal(float x, float y, int seed, int levels);

}  // namespace tracks
