#pragma once
#include <vector>

#include "engine/render/Camera.hpp"
#include "framework/events/EventListener.hpp"

namespace framework {

/// Questions about what lies under the first finger, and ways to send events there.
namespace EventUtil {
/// From now on colliders that this camera sees take events too, behind the interface. Canvases need nothing like it.
void AddCamera3DRaycaster(engine::Camera& camera);
void ExecuteClickEvent(engine::Object& object);
std::vector<engine::Object*> GetPosRaycastResults(engine::Vec2 screenPosition);  ///< the front-most first
engine::Object* GetTopRaycastResult();
bool HasRaycastResult();  ///< true when nothing is hit
bool HasPointerInEventObj();
/// Sends a fresh event of that kind to what lies under the thing that was hit: to the front-most one, or to all.
void PenetrateExecuteClick(const engine::UiEvent& event, engine::UiEventKind kind, bool once);
void PenetrateExecuteDrag(const engine::UiEvent& event, engine::UiEventKind kind, bool once);
}  // namespace EventUtil

/// Hands the events of its object to a listener on another one.
#define CONNECTOR(Kind)                                                      \
  class Kind##Connector : public Kind##Taker<Kind##Connector> {              \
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

/// Lets presses and clicks, drags, or all of them go on to what lies under its object.
#define PENETRATER(Name, ...)                                                                                \
  class Name : public EventTaker<Name, __VA_ARGS__> {                                                        \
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
