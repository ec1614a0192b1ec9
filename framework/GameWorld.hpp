#pragma once
#include "engine/objects/World.hpp"

namespace framework {

/// The world of this process's one game. The program sets it before start-up and clears it at shutdown; managers,
/// models and screens reach the engine's services through it.
engine::World& GameWorld();
void SetGameWorld(engine::World* world);

}  // namespace framework
