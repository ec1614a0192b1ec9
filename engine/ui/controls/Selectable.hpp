#pragma once
#include "engine/math/Fields.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace engine {

/// What a player can press or choose. All kinds look alike: smaller and darker while pressed, faded while they don't
/// react, and in a start box while selected without a pointer.
class Selectable : public Component, public UiEventHandler {
 public:
  FIELDS(Selectable)
  FIELD(bool, interactable, true);  ///< see SetInteractable
  FIELD(bool, fadesWhenOff, true);
  FIELD(bool, pressLook, true);

  void SetInteractable(bool on);
  bool IsInteractable() const;  ///< by itself and by all groups above
  bool IsPressed() const { return pressed_; }

  void Enable() override;
  void Disable() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

 protected:
  void SetPressed(bool pressed);

 private:
  void ShowPress(bool pressed);
  Playing release_;
  bool pressed_ = false;
};

}  // namespace engine
