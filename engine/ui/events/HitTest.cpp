#include "engine/ui/events/HitTest.hpp"

#include <algorithm>

#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Graphic.hpp"
#include "engine/ui/events/HitArea.hpp"

namespace engine {

namespace {

bool Contains(const Element& element, Vec2 point, float reach) {
  const Vec3 local = element.GetObject().ToLocal({point.x, point.y, 0});
  const Rect rect = element.LaidOutRect();
  return Rect{rect.x - reach, rect.y - reach, rect.width + 2 * reach, rect.height + 2 * reach}.Contains(local.x,
                                                                                                        local.y);
}

struct Hits {
  std::vector<Object*> front, others;  ///< of what lies in front of all else, and of the rest
};

void Visit(Element& element, Vec2 point, Hits& hits, bool inFront, bool isCut) {
  Object& object = element.GetObject();
  bool catches = false, inArea = true;
  float reach = 0;
  for (const auto& component : object.Components()) {
    const int role = component->GetType().role;
    if (role == Role::kNone || !component->IsOn()) continue;
    if (role == Role::kCanvasGroup && !static_cast<const CanvasGroup&>(*component).hitTest) return;
    if (role == Role::kHitArea) inArea = static_cast<const HitArea&>(*component).Contains(point);
    if (role != Role::kGraphic) continue;
    const Graphic& graphic = static_cast<const Graphic&>(*component);
    catches = catches || graphic.hitTest;
    reach = std::max(reach, graphic.reach);
  }
  const bool cutsChildren = isCut || (element.clip && !Contains(element, point, 0));
  for (size_t i = object.Children().size(); i-- > 0;) {
    const auto& child = object.Children()[i];
    if (Element* inner = child->IsActiveSelf() ? child->Get<Element>() : nullptr)
      Visit(*inner, point, hits, inFront || inner->inFront, cutsChildren && !inner->inFront);
  }
  if (catches && inArea && !isCut && Contains(element, point, reach))
    (inFront ? hits.front : hits.others).push_back(&object);
}

}  // namespace

void HitTest(const Canvas& canvas, Vec2 screenPoint, std::vector<Object*>& hits) {
  Element* top = canvas.GetObject().Get<Element>();
  if (!top || top->Parent()) return;
  Hits found;
  Visit(*top, screenPoint, found, false, false);
  hits.insert(hits.end(), found.front.begin(), found.front.end());
  hits.insert(hits.end(), found.others.begin(), found.others.end());
}

}  // namespace engine
