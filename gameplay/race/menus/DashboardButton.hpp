#pragma once
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/elements/Element.hpp"

namespace gameplay {

/// Tints the icon of a race's button while a pointer is down on it.
class DashboardButton : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(DashboardButton)
  FIELD(engine::Color, pressingColor, 1, 1, 1, 0.6f);
  FIELD(engine::Color, normalColor, 1, 1, 1, 1);
  bool IsPressing = false;

  void Wake() override { Press(false); }
  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Down, engine::UiEventKind::Up}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent&) override { Press(kind == engine::UiEventKind::Down); }

 private:
  void Press(bool pressing) {
    IsPressing = pressing;
    GetObject().Get<engine::Element>()->ink = pressing ? pressingColor : normalColor;
  }
};

}  // namespace gameplay
