/*
 * Declares a selectable control that adds Click and Submit to the event kinds of its base and
 * turns both into one signal.
 */
#pragma once
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

class Button : public Selectable {
 public:
  FIELDS_FROM(Button, Selectable)

  Signal<> onClick;  ///< may also be called directly: button.onClick()

  UiEventKinds Handled() const override {
    return Selectable::Handled() | UiEventKinds{UiEventKind::Click, UiEventKind::Submit};
  }
  void Handle(UiEventKind kind, UiEvent& event) override;
};

}  // namespace engine
