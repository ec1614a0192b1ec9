/*
 * Switches between two objects to show its state and, when turned on, turns off the other toggles
 * of its group. Clicks and submits go through Set, which notifies; SetWithoutNotify changes the
 * whole group silently.
 */
#include "engine/ui/controls/Toggle.hpp"

#include "engine/objects/World.hpp"

namespace engine {

std::vector<Toggle*> Toggle::OthersInGroup() const {
  std::vector<Toggle*> others;
  if (group)
    for (Toggle* toggle : group->FindAll<Toggle>(Search::Children, true))
      if (toggle != this && toggle->group == group) others.push_back(toggle);
  return others;
}

void Toggle::Set(bool on) {
  if (on == isSet) return;
  isSet = on;
  UpdateVisuals();
  if (on)
    for (Toggle* other : OthersInGroup()) other->Set(false);
  onValueChanged(on);
}

void Toggle::SetWithoutNotify(bool on) {
  isSet = on;
  UpdateVisuals();
  if (on)
    for (Toggle* other : OthersInGroup()) other->SetWithoutNotify(false);
}

void Toggle::UpdateVisuals() const {
  if (shownOn) shownOn->SetActive(isSet);
  if (shownOff) shownOff->SetActive(!isSet);
}

void Toggle::Enable() {
  Selectable::Enable();
  UpdateVisuals();
}

void Toggle::Handle(UiEventKind kind, UiEvent& event) {
  Selectable::Handle(kind, event);
  if ((kind != UiEventKind::Click && kind != UiEventKind::Submit) || !IsInteractable()) return;
  // This limits the player alone: code can still call Set(false) and leave a group with nothing
  // on.
  if (!isSet || !group) Set(!isSet);
}

}  // namespace engine
