#pragma once
#include "engine/objects/Component.hpp"

namespace framework {

/// Teaches this part's components. Before those of the engine and the game: the core takes its steps first.
void AddTypes(engine::ComponentTypes& types);

/// Gives the registry of screens the ones that live in this part.
void ProvideScreens();

}  // namespace framework
