#include "tracks/Noise.hpp"

#include <cmath>
#include <cstdint>

namespace tracks {

float ValueNoise(float x, float y, int seed) {
  const auto at = [seed](int column, int row) {
    auto h = static_cast<uint32_t>(column) * 0x9e3779b1u ^ static_cast<uint32_t>(row) * 0x85ebca6bu ^
             static_cast<uint32_t>(seed) * 0xc2b2ae35u;
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    h = (h ^ h >> 12) * 0x297a2d39u;
    return static_cast<float>((h ^ h >> 15) >> 8) / 16777216.0f;
  };
  const float fx = std::floor(x);
  const float fy = std::floor(y);
  const float u = x - fx;
  const float v = y - fy;
  const int c = static_cast<int>(fx);
  const int r = static_cast<int>(fy);
  const float s = u * u * u * (u * (u * 6 - 15) + 10);
  const float t = v * v * v * (v * (v * 6 - 15) + 10);
  const float low = at(c, r) + (at(c + 1, r) - at(c, r)) * s;
  const float high = at(c, r + 1) + (at(c + 1, r + 1) - at(c, r + 1)) * s;
  return low + (high - low) * t;
}

float FractalNoise(float x, float y, int seed, int octaves) {
  float sum = 0;
  float weight = 1;
  float weights = 0;
  for (int level = 0; level < octaves; ++level) {
    sum += weight * ValueNoise(x, y, seed + level);
    weights += weight;
    weight /= 2;
    // Rotate each octave to hide the lattice.
    const float turned = x * 1.6f - y * 1.2f;
    y = x * 1.2f + y * 1.6f;
    x = turned;
  }
  return sum / weights;
}

}  // namespace tracks
