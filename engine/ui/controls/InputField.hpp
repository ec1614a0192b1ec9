#pragma once
#include "engine/ui/Text.hpp"
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

/// A line into which the player types while it is selected.
class InputField : public Selectable {
 public:
  FIELDS_FROM(InputField, Selectable)
  FIELD(std::string, value);        ///< read it; change it by Set
  FIELD(Ref<Text>, content);        ///< shows it
  FIELD(Ref<Object>, placeholder);  ///< shown while it is empty
  FIELD(int, characterLimit);       ///< 0: none
  FIELD(bool, secret);              ///< shows dots
  FIELD(bool, digitsOnly);

  // The border of the plate.
  FIELD(Color, idleColor);
  FIELD(Color, typingColor);
  FIELD(Color, faultColor);

  Signal<const std::string&> onValueChanged;
  Signal<const std::string&> onEndEdit;  ///< editing ends in any way but by its destruction
  Signal<const std::string&> onSubmit;   ///< Return

  void Set(const std::string& value);  ///< tells the listeners when that is a change
  void SetWithoutNotify(const std::string& value);
  void ShowFault(bool fault);  ///< until the player types again

  void Enable() override;
  void Disable() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

 private:
  void Begin();
  void End();
  void Type();
  void Insert(const std::string& typed);
  void PlaceCaret(Vec2 screenPoint);
  void Show();

  size_t caret_ = 0;  ///< byte of the value
  bool typing_ = false, fault_ = false;
  double caretTime_ = 0;  ///< when it last moved: it blinks from then on
};

}  // namespace engine
