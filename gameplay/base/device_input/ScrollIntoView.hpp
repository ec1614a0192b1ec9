#pragma once
#include "engine/math/Rect.hpp"
#include "engine/objects/Object.hpp"

namespace gameplay {

engine::Rect ScreenRectOf(const engine::Object& element);  ///< in pixels
/// The ancestor whose clip rectangle hides a part of the element now; null if it can be seen whole.
const engine::Object* FindCuttingParent(const engine::Object& element);

/// Scrolls the nearest scroll view above an element just far enough to show it and a little of its neighbour.
void ScrollIntoView(engine::Object& element);

}  // namespace gameplay
