#pragma once
#include <functional>

#include "engine/objects/World.hpp"
#include "engine/physics/Collider.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace framework {

using VoidDataDelegate = std::function<void(engine::UiEvent&)>;
using VoidGameObjectDelegate = std::function<void(engine::Object&)>;

/// Gives an object without a box collider a flat one, as large as its sprite.
void AddFlatCollider(engine::Object& object);

/// CRTP base of components that handle some kinds of UI events. An object has at most one of each class.
template <class Self, engine::UiEventKind... kinds>
class EventHandlerBase : public engine::Component, public engine::UiEventHandler {
 public:
  static constexpr engine::UiEventKinds kKinds = sizeof...(kinds) > 0 ? engine::UiEventKinds{kinds...}
                                                                      : engine::UiEventKinds::All();
  engine::UiEventKinds Handled() const override { return kKinds; }

  static Self& Get(engine::Object& object) { return object.GetOrAdd<Self>(); }
  static Self& Get(engine::Component& sibling) { return Get(sibling.GetObject()); }
  /// For objects of the scene, which need a collider to be hit; see EventUtil::AddCamera3DRaycaster.
  static Self& GetForm3D(engine::Object& object) {
    object.GetOrAdd<engine::BoxCollider>();
    return Get(object);
  }
  static Self& GetForm3D(engine::Component& sibling) { return GetForm3D(sibling.GetObject()); }
  static Self& GetForm2D(engine::Object& object) {
    AddFlatCollider(object);
    return Get(object);
  }
  static Self& GetForm2D(engine::Component& sibling) { return GetForm2D(sibling.GetObject()); }
  static void Remove(engine::Object& object) {
    if (Self* present = object.Get<Self>()) object.Remove(*present);
  }
};

template <class Self>
using ClickHandlerBase =
    EventHandlerBase<Self, engine::UiEventKind::Enter, engine::UiEventKind::Exit, engine::UiEventKind::Down,
                     engine::UiEventKind::Up, engine::UiEventKind::Click>;
template <class Self>
using DragHandlerBase =
    EventHandlerBase<Self, engine::UiEventKind::BeginDrag, engine::UiEventKind::Drag, engine::UiEventKind::EndDrag>;

/// Exposes an element's UI events as callbacks: `EventListener::Get(object).onDrag = WhileAlive([this](engine::UiEvent&
/// event) { ... });`
class EventListener : public EventHandlerBase<EventListener> {
 public:
  FIELDS(EventListener)
  VoidDataDelegate onPointerEnter;
  VoidDataDelegate onPointerExit;
  VoidDataDelegate onClickDown;
  VoidDataDelegate onClickUp;
  VoidDataDelegate onClick;
  VoidDataDelegate onBeginDrag;
  VoidDataDelegate onDrag;
  VoidDataDelegate onEndDrag;
  VoidDataDelegate onScroll;
  VoidDataDelegate onSelect;
  VoidDataDelegate onDeselect;
  VoidDataDelegate onUpdateSelect;
  VoidDataDelegate onSubmit;
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;

  // The game doesn't use this yet.
  void ClearAllEvent();
};

/// Like EventListener, but the callbacks also get the object, so that one can serve several.
class EventTriggerListener : public EventHandlerBase<EventTriggerListener> {
 public:
  FIELDS(EventTriggerListener)
  std::function<void(engine::UiEvent&, engine::Object&)> onEnter;
  std::function<void(engine::UiEvent&, engine::Object&)> onExit;
  std::function<void(engine::UiEvent&, engine::Object&)> onDown;
  std::function<void(engine::UiEvent&, engine::Object&)> onUp;
  std::function<void(engine::UiEvent&, engine::Object&)> onClick;
  std::function<void(engine::UiEvent&, engine::Object&)> onBeginDrag;
  std::function<void(engine::UiEvent&, engine::Object&)> onDrag;
  std::function<void(engine::UiEvent&, engine::Object&)> onEndDrag;
  std::function<void(engine::UiEvent&, engine::Object&)> onDrop;
  std::function<void(engine::UiEvent&, engine::Object&)> onScroll;
  std::function<void(engine::UiEvent&, engine::Object&)> onSelect;
  std::function<void(engine::UiEvent&, engine::Object&)> onDeselect;
  std::function<void(engine::UiEvent&, engine::Object&)> onUpdateSelect;
  std::function<void(engine::UiEvent&, engine::Object&)> onSubmit;
  std::function<void(engine::UiEvent&, engine::Object&)> onMove;
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

/// Handles drags only; presses and clicks bubble up.
class DragListener : public DragHandlerBase<DragListener> {
 public:
  FIELDS(DragListener)
  VoidDataDelegate onBeginDrag;
  VoidDataDelegate onDrag;
  VoidDataDelegate onEndDrag;
  void ClearAllEvent() { onBeginDrag = onDrag = onEndDrag = {}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

/// Adds long presses and double clicks. If onLongPress is set, a long press suppresses the click.
class ClickListener : public ClickHandlerBase<ClickListener> {
 public:
  FIELDS(ClickListener)
  FIELD(float, longPressDuration, 1);  ///< s, in game time
  VoidDataDelegate onPointerEnter;
  VoidDataDelegate onPointerExit;
  VoidDataDelegate onClickDown;
  VoidDataDelegate onClickUp;
  VoidDataDelegate onClick;
  VoidDataDelegate onDblClick;
  VoidDataDelegate onLongPressUp;
  VoidGameObjectDelegate onLongPress;

  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
  void Frame() override;

  // The game doesn't use these yet.
  void ClearAllEvent();
  void InvokeOnClick(engine::UiEvent& event) const;

 private:
  bool isPointerDown_ = false;
  bool isLongPressTriggered_ = false;
  double pointerDownTime_ = 0;
};

}  // namespace framework
