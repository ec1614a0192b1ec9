#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Object.hpp"
#include "engine/ui/Role.hpp"

namespace engine {

/// Rules a whole subtree: it fades as one, and may stop reacting.
class CanvasGroup : public Component {
 public:
  static constexpr int kRole = Role::kCanvasGroup;
  FIELDS(CanvasGroup)
  FIELD(float, alpha, 1);
  FIELD(bool, interactable, true);  ///< off: buttons and the like don't react, but still catch presses
  FIELD(bool, hitTest, true);       ///< off: presses go through to what lies behind
};

/// Whether all groups above an object let it react.
bool IsInteractable(const Object& object);

}  // namespace engine
