#pragma once
#include <functional>

#include "engine/objects/World.hpp"
#include "engine/physics/Collider.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace framework {

using VoidDataDelegate = std::function<void(engine::UiEvent&)>;
using VoidGameObjectDelegate = std::function<void(engine::Object&)>;

/// A component that takes some kinds of events. There is one of its class on an object at most.
template <class Self, engine::UiEventKind... kinds>
class EventTaker : public engine::Component, public engine::UiEventHandler {
 public:
  static constexpr engine::UiEventKinds kKinds = sizeof...(kinds) > 0 ? engine::UiEventKinds{kinds...}
                                                                      : engine::UiEventKinds::All();
  engine::UiEventKinds Handled() const override { return kKinds; }

  static Self& Get(engine::Object& object) { return object.GetOrAdd<Self>(); }
  static Self& Get(engine::Component& beside) { return Get(beside.GetObject()); }
  static Self& GetForm3D(engine::Object& object) {  ///< of the scene; see EventUtil::AddCamera3DRaycaster
    object.GetOrAdd<engine::BoxCollider>();
    return Get(object);
  }
  static void Remove(engine::Object& object) {
    if (Self* present = object.Get<Self>()) object.Remove(*present);
  }
};

template <class Self>
using ClickTaker = EventTaker<Self, engine::UiEventKind::Enter, engine::UiEventKind::Exit, engine::UiEventKind::Down,
                              engine::UiEventKind::Up, engine::UiEventKind::Click>;
template <class Self>
using DragTaker =
    EventTaker<Self, engine::UiEventKind::BeginDrag, engine::UiEventKind::Drag, engine::UiEventKind::EndDrag>;

/// Hears what the player does to an element without a class of one's own:
/// `EventListener::Get(object).onDrag = [this](engine::UiEvent& event) { ... };`
class EventListener : public EventTaker<EventListener> {
 public:
  FIELDS(EventListener)
  VoidDataDelegate onPointerEnter, onPointerExit, onClickDown, onClickUp, onClick, onBeginDrag, onDrag, onEndDrag,
      onScroll, onSelect, onDeselect, onUpdateSelect, onSubmit;
  void ClearAllEvent();
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

/// The same for handlers that serve several objects.
class EventTriggerListener : public EventTaker<EventTriggerListener> {
 public:
  FIELDS(EventTriggerListener)
  std::function<void(engine::UiEvent&, engine::Object&)> onEnter, onExit, onDown, onUp, onClick, onBeginDrag, onDrag,
      onEndDrag, onDrop, onScroll, onSelect, onDeselect, onUpdateSelect, onSubmit, onMove;
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

/// Leaves presses and clicks to others.
class DragListener : public DragTaker<DragListener> {
 public:
  FIELDS(DragListener)
  VoidDataDelegate onBeginDrag, onDrag, onEndDrag;
  void ClearAllEvent() { onBeginDrag = onDrag = onEndDrag = {}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

/// Knows long presses and double clicks. A long press takes the place of its click, where somebody wants it.
class ClickListener : public ClickTaker<ClickListener> {
 public:
  FIELDS(ClickListener)
  FIELD(float, longPressDuration, 1);  ///< s of the game's time
  VoidDataDelegate onPointerEnter, onPointerExit, onClickDown, onClickUp, onClick, onDblClick, onLongPressUp;
  VoidGameObjectDelegate onLongPress;
  void ClearAllEvent();
  void InvokeOnClick(engine::UiEvent& event) const;

  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
  void Frame() override;

 private:
  bool isPointerDown_ = false, isLongPressTriggered_ = false;
  double pointerDownTime_ = 0;
};

}  // namespace framework
