#include "engine/ui/controls/InputField.hpp"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.hpp"
#include "engine/objects/World.hpp"
#include "engine/ui/Image.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "engine/ui/text/Utf8.hpp"

namespace engine {

namespace {

constexpr const char* kDot = "\u2022";

size_t CountCharacters(const std::string& text) {
  size_t count = 0;
  for (size_t at = 0; at < text.size(); ++count) NextCharacter(text, at);
  return count;
}

size_t Before(const std::string& text, size_t at) {
  while (at > 0 && (static_cast<unsigned char>(text[--at]) & 0xc0) == 0x80) {
  }
  return at;
}

size_t Behind(const std::string& text, size_t at) {
  if (at < text.size()) NextCharacter(text, at);
  return at;
}

}  // namespace

void InputField::Set(const std::string& wanted) {
  if (wanted == value) return;
  SetWithoutNotify(wanted);
  onValueChanged(value);
}

void InputField::SetWithoutNotify(const std::string& wanted) {
  value = wanted;
  caret_ = value.size();
  Show();
}

void InputField::ShowFault(bool fault) {
  fault_ = fault;
  Show();
}

void InputField::Show() {
  if (content) {
    std::string shown = value;
    if (secret) {
      shown.clear();
      for (size_t i = CountCharacters(value); i > 0; --i) shown += kDot;
    }
    content->text = shown;
    content->marks = false;
    const double since = GetWorld().RealTime() - caretTime_;
    const bool isLit = typing_ && std::fmod(since, 1.0) < 0.5;
    const size_t at = secret ? CountCharacters(value.substr(0, caret_)) * std::char_traits<char>::length(kDot) : caret_;
    content->caret = isLit ? static_cast<int>(at) : -1;
    // What is too long shows its end, where the player types.
    const bool isLong = content->PreferredSize().x > content->GetElement().Size().x;
    content->align = isLong ? TextAlign::MiddleRight : TextAlign::MiddleLeft;
  }
  if (placeholder) placeholder->SetActive(value.empty() && !typing_);
  if (Image* plate = GetObject().Get<Image>(); plate && plate->border > 0)
    plate->borderColor = fault_ ? faultColor : typing_ ? typingColor : idleColor;
}

void InputField::Enable() {
  Selectable::Enable();
  Show();
}

void InputField::Disable() {
  Selectable::Disable();
  End();
}

void InputField::Begin() {
  if (typing_ || !IsInteractable()) return;
  typing_ = true;
  fault_ = false;
  caret_ = value.size();
  caretTime_ = GetWorld().RealTime();
}

void InputField::End() {
  if (!typing_) return;
  typing_ = false;
  if (Input* input = GetWorld().FindService<Input>()) input->textField.reset();
  Show();
  if (GetSlot()) onEndEdit(value);  // once the field is destroyed, so is everything that a listener would touch
}

void InputField::Insert(const std::string& typed) {
  std::string fitting;
  size_t count = CountCharacters(value);
  for (size_t at = 0; at < typed.size();) {
    const char32_t character = NextCharacter(typed, at);
    if (character < 32 || (digitsOnly && (character < '0' || character > '9'))) continue;
    if (characterLimit > 0 && count++ >= static_cast<size_t>(characterLimit)) break;
    AddCharacter(fitting, character);
  }
  value.insert(caret_, fitting);
  caret_ += fitting.size();
}

void InputField::Type() {
  Input* input = GetWorld().FindService<Input>();
  if (!input) return;
  const std::string before = value;
  bool submitted = false;
  for (const InputEvent& event : input->Events()) {
    if (event.kind == InputEvent::Text) Insert(event.text);
    if (event.kind != InputEvent::KeyChange || event.value == 0) continue;
    caretTime_ = GetWorld().RealTime();
    switch (event.key) {
      case Key::Backspace: {
        const size_t from = Before(value, caret_);
        value.erase(from, caret_ - from);
        caret_ = from;
        break;
      }
      case Key::Delete: value.erase(caret_, Behind(value, caret_) - caret_); break;
      case Key::LeftArrow: caret_ = Before(value, caret_); break;
      case Key::RightArrow: caret_ = Behind(value, caret_); break;
      case Key::Home: caret_ = 0; break;
      case Key::End: caret_ = value.size(); break;
      case Key::Return: submitted = true; break;
      default: break;
    }
  }
  const Ref<InputField> alive(*this);
  if (value != before) fault_ = false, onValueChanged(value);
  if (!alive || !typing_) return;
  Show();
  const Rect rect = GetObject().Get<Element>()->LocalRect();
  const Vec3 low = GetObject().ToWorld({rect.x, rect.y, 0}), high = GetObject().ToWorld({rect.Right(), rect.Top(), 0});
  input->textField = Rect{low.x, low.y, high.x - low.x, high.y - low.y};
  if (!submitted) return;
  onSubmit(value);
  const Ui* ui = alive ? GetWorld().FindService<Ui>() : nullptr;
  if (ui && ui->Dispatcher()) ui->Dispatcher()->Select(nullptr);
}

void InputField::PlaceCaret(Vec2 screenPoint) {
  if (!content || secret) return;
  caret_ = std::min(content->CharacterAt(screenPoint), value.size());
  caretTime_ = GetWorld().RealTime();
}

UiEventKinds InputField::Handled() const {
  return Selectable::Handled() | UiEventKinds{UiEventKind::UpdateSelect, UiEventKind::Click};
}

void InputField::Handle(UiEventKind kind, UiEvent& event) {
  Selectable::Handle(kind, event);
  if (kind == UiEventKind::Select || kind == UiEventKind::Click) Begin();  // it stays selected while it is off
  if (kind == UiEventKind::Deselect) End();
  if (kind == UiEventKind::Click && typing_) PlaceCaret(event.position);
  if (kind == UiEventKind::UpdateSelect && typing_) Type();
}

}  // namespace engine
