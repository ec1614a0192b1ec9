#pragma once
#include "engine/host/Script.hpp"

namespace gameplay {

/// Adds the script step `check focus`.
void AddFocusCheck(engine::Script& script);

}  // namespace gameplay
