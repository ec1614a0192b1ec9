/*
 * Walks from the object up to the root and stops at the first enabled CanvasGroup that isn't
 * interactable; disabled groups are ignored. Checking the role first makes the static_cast valid.
 */
#include "engine/ui/elements/CanvasGroup.hpp"

namespace engine {

bool IsInteractable(const Object& object) {
  for (const Object* current = &object; current; current = current->Parent())
    for (const auto& component : current->Components())
      if (component->GetType().role == Role::kCanvasGroup && component->IsOn() &&
          !static_cast<const CanvasGroup&>(*component).interactable)
        return false;
  return true;
}

}  // namespace engine
