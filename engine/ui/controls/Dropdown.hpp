#pragma once
#include "engine/ui/Text.hpp"
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

/// One of several texts, chosen from a list that opens over everything.
class Dropdown : public Selectable {
 public:
  FIELDS_FROM(Dropdown, Selectable)
  FIELD(std::vector<std::string>, options);
  FIELD(int, value);          ///< read it; change it by Set
  FIELD(Ref<Text>, caption);  ///< shows the chosen one
  FIELD(Ref<Object>, list);   ///< switched off until it opens
  FIELD(Ref<Object>, item);   ///< in the list: a button with a text, copied for each option

  Signal<int> onValueChanged;

  void Set(int value);  ///< tells the listeners when that is a change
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
