#pragma once
#include "engine/objects/World.hpp"

namespace framework {

/// The world in which the one game of this process runs. The program sets it before start-up and takes it back at the
/// end; managers, models and screens reach its services through it.
engine::World& GameWorld();
void SetGameWorld(engine::World* world);

}  // namespace framework
