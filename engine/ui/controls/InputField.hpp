#pragma once
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/elements/Text.hpp"
#include "engine/ui/events/Signal.hpp"

namespace engine {

class Input;
enum class Key : uint8_t;

/// A single-line text input that takes keyboard input while it is selected. Tab goes to the next one, or to the first
/// if none is selected. Shift with the arrows, Home and End selects text; Control with A, C, X and V works as
/// everywhere.
class InputField : public Selectable {
 public:
  FIELDS_FROM(InputField, Selectable)
  FIELD(std::string, value);        ///< read-only; use Set
  FIELD(Ref<Text>, content);        ///< displays the value
  FIELD(Ref<Object>, placeholder);  ///< shown while it is empty
  FIELD(int, characterLimit);       ///< 0: none
  FIELD(bool, secret);              ///< password field
  FIELD(bool, digitsOnly);
  FIELD(bool, typesOn);  ///< Return doesn't end the typing, unless the field is empty

  // Border colours of the Image on the same object.
  FIELD(Color, idleColor);
  FIELD(Color, typingColor);
  FIELD(Color, faultColor);

  Signal<const std::string&> onValueChanged;
  Signal<const std::string&> onEndEdit;  ///< editing has ended, except by destruction
  Signal<const std::string&> onSubmit;   ///< Return

  void Set(const std::string& value);  ///< notifies listeners on a change
  void SetWithoutNotify(const std::string& value);
  void ShowFault(bool fault);  ///< error border, until the next edit
  /// False for what was pressed in this frame and moves nothing here: up and down, and an arrow at the end of the text.
  bool Uses(Key key) const { return key != unusedArrow_; }
  /// Selects the first field that a pointer could reach, if Tab was pressed while no field was selected.
  static void GoToFirst(World& world);

  void Enable() override;
  void Disable() override;
  UiEventKinds Handled() const override;
  void Handle(UiEventKind kind, UiEvent& event) override;

 private:
  void BeginEdit();
  void EndEdit();
  void ProcessKeys(size_t firstEvent = 0);
  void Edit(Key key, const Input& input);
  void Command(Key letter);
  void MoveCaret(size_t offset, bool selects);
  void Erase(size_t from, size_t to);
  static std::vector<InputField*> FindReachable(World& world);
  void GoToNextField(size_t firstEvent);
  void Insert(const std::string& typed);
  void PlaceCaret(Vec2 screenPoint);
  void UpdateVisuals();

  size_t caret_ = 0;   ///< byte offset in `value`
  size_t anchor_ = 0;  ///< the selection's other end; the caret's offset without a selection
  Key unusedArrow_{};
  bool typing_ = false;
  bool fault_ = false;
  double caretTime_ = 0;  ///< start of the blink cycle
};

}  // namespace engine
