#pragma once
#include "engine/host/Script.hpp"
#include "engine/objects/World.hpp"

/// The engine's built-in script steps. The host, the game and its features add their own.
namespace engine {

void AddInputSteps(Script& script, const World& world);  ///< simulated mouse, touch, keyboard, gamepad and tilt
void AddCheckSteps(Script& script, const World& world);  ///< assertions about the UI

}  // namespace engine
