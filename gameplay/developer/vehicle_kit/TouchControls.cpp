/*
 * Turns pointer events into input. TouchButton only records the press in the canvas's shared
 * state, and its Frame ramps the level from that; TouchJoystick sets its value directly from the
 * drag; QVS_DragHandler passes the movement on to the scene camera.
 */
#include "gameplay/developer/vehicle_kit/TouchControls.hpp"

#include "gameplay/developer/vehicle_kit/KitView.hpp"

namespace gameplay {

using engine::UiEventKind;

void TouchButton::Handle(UiEventKind kind, engine::UiEvent& event) {
  if (!canvas) return;
  canvas->controls[control].isPressed = kind == UiEventKind::Down;
  canvas->controls[control].pressPosition = event.pressPosition;
}

void TouchButton::Frame() {
  if (!canvas) return;
  // Resets the control in each frame while the button is not interactable, so a held press can't
  // keep its level.
  if (const auto* button = GetObject().Get<engine::Button>(); button && !button->IsInteractable()) return Disable();
  vehicle_sim::QVC_UIController& state = canvas->controls[control];
  const vehicle_sim::QVC_Resources& settings = *canvas->settings;
  // Levels per second: a sensitivity of 5 at 0.02 s per frame adds 0.1, so full level takes ten
  // frames.
  const float rate = state.isPressed ? settings.uiButtonPressSensitivity : -settings.uiButtonReleaseSensitivity;
  state.inputValue = engine::Clamp01(state.inputValue + rate * GetWorld().Delta());
}

void TouchButton::Disable() {
  if (!canvas) return;
  canvas->controls[control].isPressed = false;
  canvas->controls[control].inputValue = 0;
  canvas->MoveMarker(control);
}

void TouchJoystick::Handle(UiEventKind kind, engine::UiEvent& event) {
  constexpr float kGain = 0.5f;  // knob travel per pixel of finger travel
  if (kind == UiEventKind::Up) return Release();
  if (kind == UiEventKind::Down) {
    trJoy->SetActive(true);
    return trJoy->SetPosition({event.pressPosition.x, event.pressPosition.y, 0});
  }
  const engine::Vec2 offset = event.position - event.pressPosition;
  // With a base 200 wide, Travel is 100: a 100 pixel drag gives 0.5, and 200 pixels reach the
  // limit.
  SetValue(std::clamp((isVertical ? offset.y : offset.x) * kGain / Travel(), -1.0f, 1.0f));
}

void TouchJoystick::Release() {
  if (!trJoy) return;
  SetValue(0);
  trJoy->SetActive(false);
}

void TouchJoystick::SetValue(float value) {
  inputValue = value;
  const engine::Vec2 axis = isVertical ? engine::Vec2{0, 1} : engine::Vec2{1, 0};
  handleSprite->Get<engine::Element>()->SetAnchoredPosition(axis * (value * Travel()));
}

float TouchJoystick::Travel() const {
  return trJoy->Get<engine::Element>()->ownSize.x / 2;
}

void QVS_DragHandler::Handle(UiEventKind kind, engine::UiEvent& event) {
  QVS_Camera* camera = kit::SceneCamera(GetWorld());
  if (!camera) return;
  // EndDrag is the only other kind in Handled, and it clears the flag.
  camera->pointerPressed = kind == UiEventKind::Drag;
  if (camera->pointerPressed) camera->OnDrag(event.delta);
}

}  // namespace gameplay
