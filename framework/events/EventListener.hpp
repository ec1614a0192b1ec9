#pragma once
#include <array>
#include <functional>

#include "engine/objects/World.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "engine/ui/events/UiEvent.hpp"

// Hear what the player does to an element without a class of one's own:
//   EventListener::Get(object).On(engine::UiEventKind::Drag) = [this](engine::UiEvent& event) { ... };
namespace framework {

/// One function for each kind of event. Its object takes only the kinds that have one.
class EventListener : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(EventListener)
  using Call = std::function<void(engine::UiEvent&)>;

  static EventListener& Get(engine::Object& object) { return object.GetOrAdd<EventListener>(); }
  Call& On(engine::UiEventKind kind) { return calls_[static_cast<size_t>(kind)]; }
  void ClearAllEvent() { calls_ = {}; }

  engine::UiEventKinds Handled() const override;
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
  void Destroy() override { ClearAllEvent(); }

 private:
  std::array<Call, static_cast<size_t>(engine::UiEventKind::Move) + 1> calls_;
};
using EventTriggerListener = EventListener;
using DragListener = EventListener;

/// Knows long presses and double clicks. A long press takes the place of its click, where somebody wants it.
class ClickListener : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(ClickListener)
  FIELD(float, longPressDuration, 1);  ///< s of the game's time
  using Call = std::function<void(engine::UiEvent&)>;

  static ClickListener& Get(engine::Object& object) { return object.GetOrAdd<ClickListener>(); }
  Call onPointerEnter, onPointerExit, onClickDown, onClickUp, onClick, onDblClick, onLongPressUp;
  std::function<void(engine::Object&)> onLongPress;
  void ClearAllEvent();

  engine::UiEventKinds Handled() const override;
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
  void Frame() override;
  void Destroy() override { ClearAllEvent(); }

 private:
  bool isPointerDown_ = false, isLongPressTriggered_ = false;
  double pointerDownTime_ = 0;
};

/// Hands the events of its object to the listeners of another one.
class EventConnector : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(EventConnector)
  FIELD(engine::Ref<engine::Object>, listener);
  engine::UiEventKinds Handled() const override { return engine::UiEventKinds::All(); }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};
using ClickConnector = EventConnector;
using DragConnector = EventConnector;

/// Lets presses, clicks and drags go on to what lies under its object: to the front-most thing there, or to all.
class EventPenetrater : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(EventPenetrater)
  FIELD(bool, isPenetrateOnce, true);
  engine::UiEventKinds Handled() const override;
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};
using ClickPenetrater = EventPenetrater;
using DragPenetrater = EventPenetrater;

/// Questions about what lies under the first finger.
namespace EventUtil {
void ExecuteClickEvent(engine::Object& object);
std::vector<engine::Object*> GetPosRaycastResults(engine::Vec2 screenPosition);  ///< the front-most first
bool HasRaycastResult();                                                         ///< true when nothing is hit
engine::Object* GetTopRaycastResult();
}  // namespace EventUtil

}  // namespace framework
