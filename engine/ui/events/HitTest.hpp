#pragma once
#include "engine/ui/Canvas.hpp"

namespace engine {

/// Appends what lies under a point of the screen, the front-most first.
void HitTest(const Canvas& canvas, Vec2 screenPoint, std::vector<Object*>& hits);

}  // namespace engine
