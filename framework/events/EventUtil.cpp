/*
 * Finds what lies under a screen position and sends synthetic events to objects through the UI's
 * dispatcher. The dispatcher may be absent, in which case casts return nothing and no event is
 * sent. Forwarded events go to objects found at the original event's position, and a static flag
 * shared by click and drag forwarding stops one forward from starting another.
 */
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
  // The assignment replaces an earlier camera's callback, and the Ref lets the callback do nothing
  // once the camera is gone.
  GameWorld().Get<engine::Dispatchers>().sceneRaycast = [view = engine::Ref<engine::Camera>(camera)](
                                                            engine::Vec2 point, std::vector<Object*>& hits) {
    if (!view) return;
    const engine::Vec3 from = view->ToWorld({point.x, point.y, view->near});
    // Running from the near to the far plane gives the cast its length, so nothing beyond the far
    // plane is hit.
    const engine::Vec3 ray = view->ToWorld({point.x, point.y, view->far}) - from;
    const engine::RayHit hit = view->GetWorld().Get<engine::Physics>().Cast({from, ray / ray.Length(), ray.Length()},
                                                                            {.layers = view->layers});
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
  // Only the first touch counts; without one the answer is false.
  const auto& touches = GameWorld().Get<engine::Input>().Touches();
  return Dispatcher() && !touches.empty() && Dispatcher()->IsOver(touches.front().pointer);
}

static void Penetrate(const UiEvent& event, UiEventKind kind, bool once, engine::Ref<Object> UiEvent::*target) {
  static bool isForwarding = false;  // re-entrancy guard: two overlapping ones would recurse forever
  if (isForwarding) return;
  for (Object* hit : GetPosRaycastResults(event.position)) {
    if (hit == event.hit.Get()) continue;
    UiEvent passed;
    // The new event carries just its target; the position and other fields aren't copied from the
    // original.
    passed.*target = *hit;
    isForwarding = true;
    GameWorld().Guard(*hit, "event", [&] { Dispatcher()->Send(*hit, kind, passed); });
    isForwarding = false;
    // The dispatcher is looked up again after each send, because the next one needs it to be there
    // still.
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
