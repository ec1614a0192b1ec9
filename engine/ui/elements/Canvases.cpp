/*
 * Keeps weak order of registration as well as the canvases themselves: Add moves a canvas to the
 * end, and the stable sort in BackToFront then draws the one enabled last in front among equal
 * orders.
 */
#include "engine/ui/elements/Canvases.hpp"

#include <algorithm>

namespace engine {

void Canvases::Add(Canvas& canvas) {
  std::erase(canvases_, Ref<Canvas>(canvas));  // it may have been re-enabled within a frame
  canvases_.emplace_back(canvas);
}

std::vector<Canvas*> Canvases::BackToFront() const {
  std::vector<Canvas*> sorted;
  for (const Ref<Canvas>& canvas : canvases_)
    if (canvas && canvas->IsOn()) sorted.push_back(canvas.Get());
  std::ranges::stable_sort(sorted, {}, &Canvas::order);
  return sorted;
}

void Canvases::DropDisabled() {
  // Also removes references whose canvas is gone.
  std::erase_if(canvases_, [](const Ref<Canvas>& canvas) { return !canvas || !canvas->IsOn(); });
}

}  // namespace engine
