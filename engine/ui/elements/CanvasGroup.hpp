#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Object.hpp"
#include "engine/ui/elements/Role.hpp"

namespace engine {

/// Controls the opacity and interaction of a whole subtree.
class CanvasGroup : public Component {
 public:
  static constexpr int kRole = Role::kCanvasGroup;
  FIELDS(CanvasGroup)
  FIELD(float, alpha, 1);
  FIELD(bool, interactable, true);  ///< false: controls are disabled but still block pointer input
  FIELD(bool, hitTest, true);       ///< false: pointer input passes through
};

/// Whether every CanvasGroup on the object and its ancestors is interactable.
bool IsInteractable(const Object& object);

}  // namespace engine
