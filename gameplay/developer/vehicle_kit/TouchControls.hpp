#pragma once
#include "engine/ui/events/UiEvent.hpp"
#include "vehicle_sim/controller/QVC_CanvasSceneManager.hpp"

namespace gameplay {

/// An on-screen pedal, steering button or touch zone. Its level ramps up while it is held, and down after the release.
class TouchButton : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(TouchButton)
  engine::Ref<vehicle_sim::QVC_CanvasSceneManager> canvas;  ///< holds its state
  vehicle_sim::QVC_CanvasSceneManager::Control control = {};

  void Frame() override;
  void Disable() override;
  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Down, engine::UiEventKind::Up}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

/// A one-axis joystick that appears under the finger, anywhere in its object's rectangle.
class TouchJoystick : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(TouchJoystick)
  FIELD(bool, isVertical);
  FIELD(engine::Ref<engine::Object>, trJoy);         ///< the base; its width sets the travel
  FIELD(engine::Ref<engine::Object>, handleSprite);  ///< the knob
  float inputValue = 0;                              ///< -1 to 1

  void Disable() override { Release(); }
  engine::UiEventKinds Handled() const override {
    return {engine::UiEventKind::Down, engine::UiEventKind::Drag, engine::UiEventKind::Up};
  }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;

 private:
  void Release();
  void SetValue(float value);
  float Travel() const;
};

/// A full-screen surface behind the controls; dragging on it orbits the camera.
class QVS_DragHandler : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(QVS_DragHandler)

  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Drag, engine::UiEventKind::EndDrag}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

}  // namespace gameplay
