#pragma once
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

/// A checkbox. Toggles with the same `group` object act as radio buttons: turning one on turns the others off, and the
/// player can't turn the active one off.
class Toggle : public Selectable {
 public:
  FIELDS_FROM(Toggle, Selectable)
  FIELD(bool, isSet);            ///< read-only; use Set
  FIELD(Ref<Object>, shownOn);   ///< active while it is on
  FIELD(Ref<Object>, shownOff);  ///< active while it is off
  FIELD(Ref<Object>, group);

  Signal<bool> onValueChanged;

  void Set(bool on);  ///< notifies listeners on a change
  void SetWithoutNotify(bool on);

  void Enable() override;
  UiEventKinds Handled() const override {
    return Selectable::Handled() | UiEventKinds{UiEventKind::Click, UiEventKind::Submit};
  }
  void Handle(UiEventKind kind, UiEvent& event) override;

 private:
  void UpdateVisuals() const;
  std::vector<Toggle*> OthersInGroup() const;
};

}  // namespace engine
