#pragma once
#include "engine/math/Vec.hpp"

/// Straightness (1 straight, 0 hairpin) of the path ahead. Computed when a track is built; races only read it.
namespace vehicle_sim {

/// The dot product of two directions, raised to `curveDotExp`: 1 when they are parallel.
float EvaluateSpeedIndex(const engine::Vec3& d1, const engine::Vec3& d2, float curveDotExp);
/// Multiplies that into `straightness`, except where the turn direction flips: an S-bend is faster than a single corner
/// of the same length. `sign` carries the turn direction between calls and starts at 0.
void EvaluateSpeedIndex(const engine::Vec3& d1, const engine::Vec3& d2, float curveDotExp, float& straightness,
                        float& sign);

}  // namespace vehicle_sim
