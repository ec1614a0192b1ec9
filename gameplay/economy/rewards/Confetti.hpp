#pragma once
#include "engine/tween/Tween.hpp"

namespace gameplay {

/// Throws the children of `root` outwards; they spin, fall and fade. The UI has no particle system, so it is a tween.
engine::Tween ConfettiBurst(engine::Object& root, float radius);

}  // namespace gameplay
