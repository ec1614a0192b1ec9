/*
 * Fires onClick on a click or submit, provided that the button is interactable.
 */
#include "engine/ui/controls/Button.hpp"

namespace engine {

void Button::Handle(UiEventKind kind, UiEvent& event) {
  Selectable::Handle(kind, event);
  if ((kind == UiEventKind::Click || kind == UiEventKind::Submit) && IsInteractable()) onClick();
}

}  // namespace engine
