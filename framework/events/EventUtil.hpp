#pragma once
#include <vector>

#include "engine/render/Camera.hpp"
#include "framework/events/EventListener.hpp"

namespace framework {

/// UI raycasts at the first touch, and synthetic events.
namespace EventUtil {
std::vector<engine::Object*> GetPosRaycastResults(engine::Vec2 screenPosition);  ///< sorted front to back
/// Passes a new event of this kind through to what lies behind the hit object: the next one, or all.
void PenetrateExecuteClick(const engine::UiEvent& event, engine::UiEventKind kind, bool once);
void PenetrateExecuteDrag(const engine::UiEvent& event, engine::UiEventKind kind, bool once);

// The game doesn't use these yet.

/// From now on, colliders seen by this camera receive events too, behind the UI. Canvases need no raycaster.
void AddCamera3DRaycaster(engine::Camera& camera);

inline void AddCamera2DRaycaster(engine::Camera& camera) {
  AddCamera3DRaycaster(camera);  // a 2D collider is a flat box in the same physics world
}
void ExecuteClickEvent(engine::Object& object);
engine::Object* GetTopRaycastResult();
bool HasRaycastResult();  ///< true when nothing is hit
bool HasPointerInEventObj();
}  // namespace EventUtil

/// Forwards its object's events to a listener on another object.
#define CONNECTOR(Kind)                                                      \
  class Kind##Connector : public Kind##HandlerBase<Kind##Connector> {        \
   public:                                                                   \
    FIELDS(Kind##Connector)                                                  \
    FIELD(engine::Ref<Kind##Listener>, listener);                            \
    void Handle(engine::UiEventKind kind, engine::UiEvent& event) override { \
      if (listener) listener->Handle(kind, event);                           \
    }                                                                        \
  }
CONNECTOR(Click);
CONNECTOR(Drag);
CONNECTOR(Event);
#undef CONNECTOR

/// Lets clicks, drags or both pass through to whatever lies behind its object.
#define PENETRATER(Name, ...)                                                                                \
  class Name : public EventHandlerBase<Name, __VA_ARGS__> {                                                  \
   public:                                                                                                   \
    FIELDS(Name)                                                                                             \
    FIELD(bool, isPenetrateOnce, true);                                                                      \
    static Name& Add(engine::Object& object) { return Get(object); }                                         \
    void Handle(engine::UiEventKind kind, engine::UiEvent& event) override {                                 \
      (DragListener::kKinds.Has(kind) ? EventUtil::PenetrateExecuteDrag : EventUtil::PenetrateExecuteClick)( \
          event, kind, isPenetrateOnce);                                                                     \
    }                                                                                                        \
  }
#define PRESSES engine::UiEventKind::Down, engine::UiEventKind::Up, engine::UiEventKind::Click
#define DRAGS engine::UiEventKind::BeginDrag, engine::UiEventKind::Drag, engine::UiEventKind::EndDrag
PENETRATER(ClickPenetrater, PRESSES);
PENETRATER(DragPenetrater, DRAGS);
PENETRATER(EventPenetrater, PRESSES, DRAGS, engine::UiEventKind::Scroll);
#undef DRAGS
#undef PRESSES
#undef PENETRATER

}  // namespace framework
