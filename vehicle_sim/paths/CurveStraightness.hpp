#pragma once
#include "engine/math/Vec.hpp"

/// How straight a path runs on, measured while a track is made; races only read the results.
namespace vehicle_sim {

/// How well two directions agree: 1 when they are the same.
float EvaluateSpeedIndex(const engine::Vec3& d1, const engine::Vec3& d2, float curveDotExp);
/// Multiplies that into a straightness, but not where the path starts to turn to the other side: an S-bend can be
/// driven faster than a bend as long. `sign` remembers the side, 0 at the start.
void EvaluateSpeedIndex(const engine::Vec3& d1, const engine::Vec3& d2, float curveDotExp, float& straightness,
                        float& sign);

}  // namespace vehicle_sim
