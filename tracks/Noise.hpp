#pragma once
#include "engine/math/Vec.hpp"

namespace tracks {

/// 2D value noise in [0, 1] on a unit lattice, with quintic interpolation.
float ValueNoise(float x, float y, int seed);
/// Fractional Brownian motion: each octave has twice the frequency and half the amplitude.
float FractalNoise(float x, float y, int seed, int octaves);

}  // namespace tracks
