#include "engine/ui/CanvasGroup.hpp"

namespace engine {

bool IsInteractable(const Object& object) {
  for (const Object* at = &object; at; at = at->Parent())
    for (const auto& component : at->Components())
      if (component->GetType().role == Role::kCanvasGroup && component->IsOn() &&
          !static_cast<const CanvasGroup&>(*component).interactable)
        return false;
  return true;
}

}  // namespace engine
