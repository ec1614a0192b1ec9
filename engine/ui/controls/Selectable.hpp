#pragma once
#include "engine/math/Fields.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace engine {

/// Base of all interactive controls, with their shared feedback: scaled and darkened while pressed, faded while
/// disabled, and marked by a StartBox while focused by keyboard or gamepad.
class Selectable : public Component, public UiEventHandler {
 public:
  FIELDS(Selectable)
  FIELD(bool, interactable, true);  ///< see SetInteractable
  FIELD(bool, fadesWhenOff, true);
  FIELD(bool, pressLook, true);

  void SetInteractable(bool on);
  bool IsInteractable() const;  ///< including the CanvasGroups above it

  void Enable() override;
  void Disable() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

  // The game doesn't use this yet.
  bool IsPressed() const { return pressed_; }

 protected:
  void SetPressed(bool pressed);

 private:
  void ShowPress(bool pressed);
  Playing release_;
  bool pressed_ = false;
};

}  // namespace engine
