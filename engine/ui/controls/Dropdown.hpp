#pragma once
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/elements/Text.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

/// Selects one of several options from a popup list.
class Dropdown : public Selectable {
 public:
  FIELDS_FROM(Dropdown, Selectable)
  FIELD(std::vector<std::string>, options);
  FIELD(int, value);          ///< read-only; use Set
  FIELD(Ref<Text>, caption);  ///< shows the selected option
  FIELD(Ref<Object>, list);   ///< inactive while closed
  FIELD(Ref<Object>, item);   ///< a button with a text in the list, cloned for each option

  Signal<int> onValueChanged;

  void Set(int value);  ///< notifies listeners on a change
  void SetWithoutNotify(int value);
  void SetOptions(std::vector<std::string> texts);
  bool IsOpen() const { return open_; }

  void Enable() override;
  void Disable() override;
  void Frame() override;
  UiEventKinds Handled() const override {
    return Selectable::Handled() | UiEventKinds{UiEventKind::Click, UiEventKind::Submit};
  }
  void Handle(UiEventKind kind, UiEvent& event) override;

 private:
  void Open();
  void Close();

  bool open_ = false;
  std::vector<Ref<Object>> items_;
};

}  // namespace engine
