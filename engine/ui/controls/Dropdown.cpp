/*
 * Keeps an index into a list of texts and shows the choices as clones of one item object, which
 * are made on opening and destroyed on closing. A click or submit toggles the list, and picking a
 * clone sets the value and closes it. While open, it checks in each frame whether the selection
 * still lies on the control or within its list.
 */
#include "engine/ui/controls/Dropdown.hpp"

#include <algorithm>

#include "engine/objects/World.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/events/Dispatchers.hpp"
#include "engine/ui/events/EventDispatcher.hpp"

namespace engine {

void Dropdown::Set(int index) {
  const int previous = value;
  SetWithoutNotify(index);
  if (value != previous) onValueChanged(value);
}

void Dropdown::SetWithoutNotify(int index) {
  const int count = static_cast<int>(options.size());
  // With 3 options, index 7 becomes 2 and -1 becomes 0. Without options the value is 0.
  value = count ? std::clamp(index, 0, count - 1) : 0;
  if (caption) caption->text = count ? options[static_cast<size_t>(value)] : "";
}

void Dropdown::SetOptions(std::vector<std::string> texts) {
  // Open clones carry the indices and texts of the old options.
  Close();
  options = std::move(texts);
  // Fits the old value to the new options without notifying: 4 becomes 1 if there are two.
  SetWithoutNotify(value);
}

void Dropdown::Enable() {
  Selectable::Enable();
  SetWithoutNotify(value);
  if (list) list->SetActive(false);
}

void Dropdown::Disable() {
  Selectable::Disable();
  Close();
}

void Dropdown::Handle(UiEventKind kind, UiEvent& event) {
  Selectable::Handle(kind, event);
  if ((kind != UiEventKind::Click && kind != UiEventKind::Submit) || !IsInteractable()) return;
  if (open_)
    Close();
  else
    Open();
}

void Dropdown::Open() {
  if (open_ || !list || !item) return;
  open_ = true;
  // The item is only a pattern and stays hidden; its clones are activated one by one.
  item->SetActive(false);
  for (size_t i = 0; i < options.size(); ++i) {
    Object& copy = item->Parent()->AddCopy(*item, options[i]);
    if (Text* text = copy.Find<Text>(Search::Children, true)) text->text = options[i];
    if (Button* button = copy.Get<Button>())
      button->onClick.Add(
          [this, i] {
            Set(static_cast<int>(i));
            Close();
          },
          *this);
    copy.SetActive(true);
    items_.emplace_back(copy);
  }
  if (Element* element = list->Get<Element>()) element->inFront = true;
  list->SetActive(true);
}

void Dropdown::Close() {
  if (!open_) return;
  open_ = false;
  for (const Ref<Object>& copy : items_)
    if (copy) GetWorld().Destroy(*copy);
  items_.clear();
  if (list) list->SetActive(false);
}

void Dropdown::Frame() {
  if (!open_) return;
  const auto* dispatchers = GetWorld().FindService<Dispatchers>();
  const EventDispatcher* dispatcher = dispatchers ? dispatchers->Active() : nullptr;
  const Object* selected = dispatcher ? dispatcher->Selected() : nullptr;
  const bool isInside = selected && (selected == &GetObject() || (list && selected->IsDescendantOf(*list)));
  if (!isInside) Close();  // focus has moved elsewhere
}

}  // namespace engine
