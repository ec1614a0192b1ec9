#include "framework/events/EventUtil.hpp"

#include "engine/physics/Physics.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/GameWorld.hpp"
#include "framework/utils/CustomInputUtils.hpp"

namespace framework::EventUtil {

using engine::Object;
using engine::UiEvent;
using engine::UiEventKind;

static const engine::EventDispatcher* Dispatcher() {
  return GameWorld().Get<engine::Ui>().Dispatcher();
}

void AddCamera3DRaycaster(engine::Camera& camera) {
  GameWorld().Get<engine::Ui>().sceneRaycast = [eye = engine::Ref<engine::Camera>(camera)](engine::Vec2 point,
                                                                                           std::vector<Object*>& hits) {
    if (!eye) return;
    const engine::Vec3 from = eye->ToWorld({point.x, point.y, eye->near}),
                       way = eye->ToWorld({point.x, point.y, eye->far}) - from;
    const engine::RayHit hit =
        eye->GetWorld().Get<engine::Physics>().Cast({from, way / way.Length(), way.Length()}, {.layers = eye->layers});
    if (hit) hits.push_back(&hit.collider->GetObject());
  };
}

void ExecuteClickEvent(Object& object) {
  UiEvent event;
  if (Dispatcher()) Dispatcher()->Send(object, UiEventKind::Click, event);
}

std::vector<Object*> GetPosRaycastResults(engine::Vec2 screenPosition) {
  return Dispatcher() ? Dispatcher()->Cast(screenPosition) : std::vector<Object*>();
}

Object* GetTopRaycastResult() {
  const engine::Vec3 at = CustomInputUtils::GetMouseScreenPosition();
  const std::vector<Object*> hits = GetPosRaycastResults({at.x, at.y});
  return hits.empty() ? nullptr : hits.front();
}

bool HasRaycastResult() {
  return GetTopRaycastResult() == nullptr;
}

bool HasPointerInEventObj() {
  const auto& touches = GameWorld().Get<engine::Input>().Touches();
  return Dispatcher() && !touches.empty() && Dispatcher()->IsOver(touches.front().pointer);
}

static void Penetrate(const UiEvent& event, UiEventKind kind, bool once, engine::Ref<Object> UiEvent::*taker) {
  static bool passing = false;  // two that lie over each other would hand it back and forth
  if (passing) return;
  for (Object* hit : GetPosRaycastResults(event.position)) {
    if (hit == event.hit.Get()) continue;
    UiEvent passed;
    passed.*taker = *hit;
    passing = true;
    GameWorld().Guard(*hit, "event", [&] { Dispatcher()->Send(*hit, kind, passed); });
    passing = false;
    if (once || !Dispatcher()) return;
  }
}

void PenetrateExecuteClick(const UiEvent& event, UiEventKind kind, bool once) {
  Penetrate(event, kind, once, &UiEvent::pressed);
}

void PenetrateExecuteDrag(const UiEvent& event, UiEventKind kind, bool once) {
  Penetrate(event, kind, once, &UiEvent::dragged);
}

}  // namespace framework::EventUtil
