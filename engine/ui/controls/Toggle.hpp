#pragma once
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

/// On or off. Toggles that name the same group object are a choice: switching one on switches the others off, and the
/// player can't switch off the last.
class Toggle : public Selectable {
 public:
  FIELDS_FROM(Toggle, Selectable)
  FIELD(bool, isSet);            ///< read it; change it by Set
  FIELD(Ref<Object>, shownOn);   ///< active while it is on
  FIELD(Ref<Object>, shownOff);  ///< active while it is off
  FIELD(Ref<Object>, group);

  Signal<bool> onValueChanged;

  void Set(bool on);  ///< tells the listeners when that is a change
  void SetWithoutNotify(bool on);

  void Enable() override;
  UiEventKinds Handled() const override {
    return Selectable::Handled() | UiEventKinds{UiEventKind::Click, UiEventKind::Submit};
  }
  void Handle(UiEventKind kind, UiEvent& event) override;

 private:
  void Show() const;
  std::vector<Toggle*> Others() const;
};

}  // namespace engine
