#pragma once
#include "engine/core/Fields.hpp"
#include "engine/math/Color.hpp"
#include "engine/math/Quat.hpp"

/// Serialization of vectors, rotations and colours.
namespace engine {

ENGINE_CODEC(Vec2, "two numbers: [x, y]");
ENGINE_CODEC(Vec3, "three numbers: [x, y, z]");
ENGINE_CODEC(Quat, "three angles in degrees: [x, y, z]");
ENGINE_CODEC(Color, "a colour: F5F3EE, a name, or either with /0.5 for its alpha");

}  // namespace engine
