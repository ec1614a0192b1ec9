#pragma once
#include "engine/objects/Object.hpp"
#include "engine/render/SceneSprite.hpp"
#include "engine/ui/elements/SceneText.hpp"

namespace framework {

/// Sets the draw order of transparent drawables on an object and its active children. Sorting layers are integers.
/// The game doesn't use it yet.
namespace SortingLayerUtil {

template <class Kind = engine::Drawable>
void SetAllSortingLayer(engine::Object& root, int sortingLayer, int orderInLayer) {
  for (Kind* drawable : root.FindAll<Kind>(engine::Search::Children)) {
    drawable->sortingLayer = sortingLayer;
    drawable->order = orderInLayer;
  }
}
inline constexpr auto SetParticleSortingLayer = SetAllSortingLayer<engine::Drawable>;
inline constexpr auto SetSpriteSortingLayer = SetAllSortingLayer<engine::SceneSprite>;
inline constexpr auto SetTextSortingLayer = SetAllSortingLayer<engine::SceneText>;

}  // namespace SortingLayerUtil

}  // namespace framework
