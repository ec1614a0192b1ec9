/*
 * Edits one line of UTF-8 text, with the caret and the selection's anchor kept as byte offsets.
 * Select or Click starts the editing, and from then on UpdateSelect runs the frame's input events
 * in order through Insert and Edit. After that the listeners are notified once, the visuals
 * refreshed, and Tab or Return handled. Listeners may destroy the field or end its editing, so
 * this is checked before its state is used again. Deselect or disabling ends the editing.
 */
#include "engine/ui/controls/InputField.hpp"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Display.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/events/Dispatchers.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "engine/ui/text/Utf8.hpp"

namespace engine {

namespace {

constexpr const char* kDot = "\u2022";

// DecodeUtf8 moves the offset past the character it reads, so this counts characters, not bytes:
// "é" has 2 bytes and counts as 1.
size_t CountCharacters(const std::string& text) {
  size_t count = 0;
  for (size_t offset = 0; offset < text.size(); ++count) DecodeUtf8(text, offset);
  return count;
}

// Goes back one byte, then on over continuation bytes (10xxxxxx). In "a€", which has 4 bytes,
// offset 4 passes 3 and 2 and stops at 1. Offset 0 stays 0.
size_t PreviousBoundary(const std::string& text, size_t offset) {
  while (offset > 0 && (static_cast<unsigned char>(text[--offset]) & 0xc0) == 0x80) {
  }
  return offset;
}

size_t NextBoundary(const std::string& text, size_t offset) {
  if (offset < text.size()) DecodeUtf8(text, offset);
  return offset;
}

}  // namespace

void InputField::Set(const std::string& newValue) {
  if (newValue == value) return;
  SetWithoutNotify(newValue);
  onValueChanged(value);
}

void InputField::SetWithoutNotify(const std::string& newValue) {
  value = newValue;
  // The old offsets may lie beyond the end of the new text.
  MoveCaret(value.size(), false);
  UpdateVisuals();
}

void InputField::ShowFault(bool fault) {
  fault_ = fault;
  UpdateVisuals();
}

void InputField::UpdateVisuals() {
  if (content) {
    std::string shown = value;
    if (secret) {
      shown.clear();
      for (size_t i = CountCharacters(value); i > 0; --i) shown += kDot;
    }
    content->text = shown;
    content->marks = false;
    const double since = GetWorld().RealTime() - caretTime_;
    constexpr double kBlinkPeriod = 1;  // s
    // The caret shows in the first half of each period, so setting caretTime_ to the present makes
    // it visible at once.
    const bool caretVisible = typing_ && std::fmod(since, kBlinkPeriod) < kBlinkPeriod / 2;
    // Converts an offset in `value` to one in the shown text. In a secret "é1", offset 2 follows
    // one character and becomes 3, as a dot takes 3 bytes.
    const auto shownAt = [&](size_t offset) {
      return secret ? CountCharacters(value.substr(0, offset)) * std::char_traits<char>::length(kDot) : offset;
    };
    content->caret = caretVisible ? static_cast<int>(shownAt(caret_)) : -1;
    const auto [from, to] = std::minmax({caret_, anchor_});
    content->selectionBegin = typing_ ? shownAt(from) : 0;
    content->selectionEnd = typing_ ? shownAt(to) : 0;
    // Overflowing text shows its end, where the player types.
    const bool overflows = content->PreferredSize().x > content->GetElement().Size().x;
    content->align = overflows ? TextAlign::MiddleRight : TextAlign::MiddleLeft;
  }
  if (placeholder) placeholder->SetActive(value.empty() && !typing_);
  if (Image* plate = GetObject().Get<Image>(); plate && plate->border > 0) {
    plate->borderColor = typing_ ? typingColor : idleColor;
    if (fault_) plate->borderColor = faultColor;
  }
}

void InputField::Enable() {
  Selectable::Enable();
  UpdateVisuals();
}

void InputField::Disable() {
  Selectable::Disable();
  EndEdit();
}

void InputField::BeginEdit() {
  if (typing_ || !IsInteractable()) return;
  typing_ = true;
  fault_ = false;
  MoveCaret(value.size(), false);
  caretTime_ = GetWorld().RealTime();
}

void InputField::EndEdit() {
  if (!typing_) return;
  // Cleared before the listeners run, so that a nested call returns at once and onEndEdit fires
  // once per edit.
  typing_ = false;
  if (Input* input = GetWorld().FindService<Input>()) input->textField.reset();
  UpdateVisuals();
  if (GetSlot()) onEndEdit(value);  // once the field is destroyed, so is everything that a listener would touch
}

void InputField::MoveCaret(size_t offset, bool selects) {
  caret_ = offset;
  // An anchor equal to the caret means that nothing is selected.
  if (!selects) anchor_ = offset;
}

void InputField::Erase(size_t from, size_t to) {
  value.erase(from, to - from);
  MoveCaret(from, false);
}

void InputField::Insert(const std::string& typed) {
  // The braces make minmax return copies. Its two-argument form would return references to caret_
  // and anchor_, which Erase changes below.
  const auto [from, to] = std::minmax({caret_, anchor_});
  std::string accepted;
  // The selection is about to be replaced, so it doesn't count towards the limit. With a limit of
  // 5 and 2 of 5 characters selected, the count starts at 3 and two more are accepted.
  size_t count = CountCharacters(value) - CountCharacters(value.substr(from, to - from));
  for (size_t offset = 0; offset < typed.size();) {
    const char32_t character = DecodeUtf8(typed, offset);
    // Control characters are dropped, line breaks among them, which keeps pasted text on a single
    // line.
    if (character < 32 || (digitsOnly && (character < '0' || character > '9'))) continue;
    if (characterLimit > 0 && count++ >= static_cast<size_t>(characterLimit)) break;
    AppendUtf8(accepted, character);
  }
  // If nothing is accepted, the selection survives.
  if (accepted.empty()) return;
  Erase(from, to);
  value.insert(from, accepted);
  MoveCaret(caret_ + accepted.size(), false);
}

/// Control with a letter.
void InputField::Command(Key letter) {
  Display* display = GetWorld().FindService<Display>();
  const auto [from, to] = std::minmax({caret_, anchor_});
  const bool copies = letter == Key::C || letter == Key::X;
  if (letter == Key::A) {
    anchor_ = 0;
    caret_ = value.size();
  }
  // Pasting goes through Insert, so the digit filter and the character limit apply to it too.
  if (letter == Key::V && display) Insert(display->Clipboard());
  // A secret field can't be copied or cut. With an empty selection the clipboard keeps what it
  // has.
  if (!copies || !display || secret || from == to) return;
  display->SetClipboard(value.substr(from, to - from));
  if (letter == Key::X) Erase(from, to);
}

void InputField::Edit(Key key, const Input& input) {
  // A modifier released in this same frame still counts, or a quick Shift+Left within one frame
  // would move the caret without selecting.
  const auto isDown = [&](Key modifier) { return input.IsHeld(modifier) || input.WentUp(modifier); };
  const bool selects = isDown(Key::LeftShift) || isDown(Key::RightShift);
  const auto [from, to] = std::minmax({caret_, anchor_});
  const bool hasSelection = from < to;
  // For Left the end is offset 0, for Right it is the size. With Shift held or text selected the
  // arrow counts as used.
  const bool isAtEnd = caret_ == (key == Key::LeftArrow ? 0 : value.size()) && !hasSelection && !selects;
  const bool isSideways = key == Key::LeftArrow || key == Key::RightArrow;
  if (key == Key::UpArrow || key == Key::DownArrow || (isSideways && isAtEnd)) unusedArrow_ = key;
  switch (key) {
    // Without a selection `to` is the caret, so this erases the character before it, and nothing
    // at offset 0.
    case Key::Backspace: return Erase(hasSelection ? from : PreviousBoundary(value, caret_), to);
    case Key::Delete: return Erase(from, hasSelection ? to : NextBoundary(value, caret_));
    // Without Shift, an arrow collapses the selection to its own side: with bytes 2 to 5 selected,
    // Left goes to 2 and Right to 5.
    case Key::LeftArrow: return MoveCaret(hasSelection && !selects ? from : PreviousBoundary(value, caret_), selects);
    case Key::RightArrow: return MoveCaret(hasSelection && !selects ? to : NextBoundary(value, caret_), selects);
    case Key::Home: return MoveCaret(0, selects);
    case Key::End: return MoveCaret(value.size(), selects);
    default: break;
  }
  if (isDown(Key::LeftControl) || isDown(Key::RightControl)) Command(key);
}

void InputField::ProcessKeys(size_t firstEvent) {
  Input* input = GetWorld().FindService<Input>();
  if (!input) return;
  const std::string before = value;
  bool submitted = false;
  bool leaves = false;
  size_t index = firstEvent;
  unusedArrow_ = Key::None;
  // Stops after a Tab, with `index` at the event behind it, from where the next field continues.
  while (index < input->Events().size() && !leaves) {
    const InputEvent& event = input->Events()[index++];
    if (event.kind == InputEvent::Text) Insert(event.text);
    if (event.kind != InputEvent::KeyChange || event.value == 0) continue;
    caretTime_ = GetWorld().RealTime();
    if (event.key == Key::Return) submitted = true;
    if (event.key == Key::Tab) leaves = true;
    Edit(event.key, *input);
  }
  const Ref<InputField> alive(*this);
  // Compares the results of the whole frame: a character typed and erased again within it notifies
  // nobody.
  if (value != before) {
    fault_ = false;
    onValueChanged(value);
  }
  if (!alive || !typing_) return;
  UpdateVisuals();
  const Rect rect = GetObject().Get<Element>()->LocalRect();
  const Vec3 low = GetObject().ToWorld({rect.x, rect.y, 0});
  const Vec3 high = GetObject().ToWorld({rect.Right(), rect.Top(), 0});
  // GoToFirst takes a set rectangle as the sign that some field is being edited; EndEdit resets
  // it.
  input->textField = Rect{low.x, low.y, high.x - low.x, high.y - low.y};
  if (leaves) return GoToNextField(index);
  if (!submitted) return;
  // Evaluated before onSubmit, whose listeners may change the value or destroy the field.
  const bool goesOn = typesOn && !value.empty();
  onSubmit(value);
  const auto* dispatchers = alive && !goesOn ? GetWorld().FindService<Dispatchers>() : nullptr;
  if (dispatchers && dispatchers->Active()) dispatchers->Active()->Select(nullptr);
}

std::vector<InputField*> InputField::FindReachable(World& world) {
  const EventDispatcher* dispatcher = world.Get<Dispatchers>().Active();
  std::vector<InputField*> fields = world.FindAll<InputField>();
  // Without an active dispatcher the result is empty, so a caller with a non-empty result may use
  // Active() unchecked.
  std::erase_if(fields, [&](const InputField* field) {
    return !dispatcher || !field->IsInteractable() || !dispatcher->IsReachable(field->GetObject());
  });
  return fields;
}

void InputField::GoToFirst(World& world) {
  const Input& input = world.Get<Input>();
  if (input.textField || !input.WentDown(Key::Tab)) return;
  const std::vector<InputField*> fields = FindReachable(world);
  if (fields.empty()) return;
  const auto tab = std::ranges::find(input.Events(), Key::Tab, &InputEvent::key);
  world.Get<Dispatchers>().Active()->Select(&fields.front()->GetObject());
  // Starts behind the Tab, which would otherwise move on to the next field at once.
  fields.front()->ProcessKeys(static_cast<size_t>(tab - input.Events().begin()) + 1);
}

/// What was typed after the Tab key in the same frame goes there too: it may be a password.
void InputField::GoToNextField(size_t firstEvent) {
  EventDispatcher* dispatcher = GetWorld().Get<Dispatchers>().Active();
  const std::vector<InputField*> fields = FindReachable(GetWorld());
  const auto self = std::ranges::find(fields, this);
  if (self == fields.end()) return;
  // The last field wraps around to the first. It is held by a Ref because the listeners told by
  // Select may destroy it.
  const Ref<InputField> next(self + 1 == fields.end() ? *fields.front() : **(self + 1));
  dispatcher->Select(&next->GetObject());  // also tells the listeners of this field, which may close the screen
  // Further Tabs in the same frame recurse through here. This ends, as each call starts at a later
  // event.
  if (next) next->ProcessKeys(firstEvent);
}

void InputField::PlaceCaret(Vec2 screenPoint) {
  // In a secret field the displayed offsets belong to the dots, not to the value.
  if (!content || secret) return;
  MoveCaret(std::min(content->CaretIndexAt(screenPoint), value.size()), false);
  caretTime_ = GetWorld().RealTime();
}

UiEventKinds InputField::Handled() const {
  return Selectable::Handled() | UiEventKinds{UiEventKind::UpdateSelect, UiEventKind::Click};
}

void InputField::Handle(UiEventKind kind, UiEvent& event) {
  Selectable::Handle(kind, event);
  if (kind == UiEventKind::Select || kind == UiEventKind::Click)
    BeginEdit();  // Click too, as it may be selected already
  if (kind == UiEventKind::Deselect) EndEdit();
  // Comes after BeginEdit, which puts the caret at the end of the text.
  if (kind == UiEventKind::Click && typing_) PlaceCaret(event.position);
  if (kind == UiEventKind::UpdateSelect && typing_) ProcessKeys();
}

}  // namespace engine
