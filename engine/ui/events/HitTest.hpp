#pragma once
#include "engine/ui/elements/Canvas.hpp"

namespace engine {

/// Appends the objects under a screen point, front to back.
void HitTest(const Canvas& canvas, Vec2 screenPoint, std::vector<Object*>& hits);

}  // namespace engine
