/*
 * Answers questions about the pointer from the engine's current input state and the UI's hit
 * tests. The phase queries go through IsFirstTouch, which looks at the first touch and honours
 * LockInput. The position and UI queries don't check the lock, so they keep working while input is
 * locked.
 */
#include "framework/utils/CustomInputUtils.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/GameWorld.hpp"

namespace framework {

static const engine::Touch* FirstTouch() {
  const auto& touches = GameWorld().Get<engine::Input>().Touches();
  return touches.empty() ? nullptr : &touches.front();
}
// False without a touch as well as under the lock, so "not down" doesn't imply "up".
static bool IsFirstTouch(engine::TouchPhase phase) {
  const engine::Touch* touch = CustomInputUtils::LockInput ? nullptr : FirstTouch();
  return touch && touch->phase == phase;
}

void CustomInputUtils::EnableInput() {
  LockInput = false;
}
void CustomInputUtils::DisableInput() {
  LockInput = true;
}
bool CustomInputUtils::IsMouseDown() {
  return IsFirstTouch(engine::TouchPhase::Began);
}
bool CustomInputUtils::IsMouseOnAndMoved() {
  return IsFirstTouch(engine::TouchPhase::Moved);
}
// A touch counts as on only between its first and last phase: Began and Ended both give false
// here.
bool CustomInputUtils::IsMouseOn() {
  return IsMouseOnAndMoved() || IsFirstTouch(engine::TouchPhase::Stationary);
}
bool CustomInputUtils::IsMouseUp() {
  return IsFirstTouch(engine::TouchPhase::Ended);
}

// Falls back to the mouse when nothing touches the screen; z is always 0.
engine::Vec3 CustomInputUtils::GetMouseScreenPosition() {
  const engine::Touch* touch = FirstTouch();
  const engine::Vec2 at = touch ? touch->position : GameWorld().Get<engine::Input>().MousePosition();
  return {at.x, at.y, 0};
}

engine::Vec3 CustomInputUtils::GetMouseWorldPosition(const engine::Camera& camera) {
  return camera.ToWorld(GetMouseScreenPosition());
}

// True if at least one touch is over the UI. The mouse counts only without touches and while its
// left button is held, so mere hovering gives false.
bool CustomInputUtils::IsPointerOverUI() {
  const engine::EventDispatcher* dispatcher = GameWorld().Get<engine::Ui>().Dispatcher();
  if (!dispatcher) return false;
  const engine::Input& input = GameWorld().Get<engine::Input>();
  for (const engine::Touch& touch : input.Touches())
    if (dispatcher->IsOver(touch.pointer)) return true;
  return input.Touches().empty() && input.IsHeld(engine::Key::MouseLeft) &&
         dispatcher->IsOver(engine::InputEvent::kMouse);
}

bool CustomInputUtils::IsPointerOverList() {
  const engine::EventDispatcher* dispatcher = GameWorld().Get<engine::Ui>().Dispatcher();
  if (!dispatcher) return false;
  const std::vector<engine::Object*> hits = dispatcher->Cast(GameWorld().Get<engine::Input>().MousePosition());
  // Only the front hit is asked for a scroll handler; a list further back in the hits doesn't
  // count.
  return !hits.empty() && engine::EventDispatcher::FindHandler(hits.front(), engine::UiEventKind::Scroll);
}

}  // namespace framework
