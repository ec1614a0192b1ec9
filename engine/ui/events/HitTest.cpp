/*
 * Walks the element tree of a canvas and collects the objects under a point, front to back.
 * Children come before their parent and later siblings before earlier ones. Hits in `inFront`
 * subtrees are gathered apart and put ahead of the others, wherever they are in the tree.
 */
#include "engine/ui/events/HitTest.hpp"

#include <algorithm>

#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Graphic.hpp"
#include "engine/ui/events/HitArea.hpp"

namespace engine {

namespace {

bool Contains(const Element& element, Vec2 point, float padding) {
  const Vec3 local = element.GetObject().ToLocal({point.x, point.y, 0});
  const Rect rect = element.LaidOutRect();
  return Rect{rect.x - padding, rect.y - padding, rect.width + 2 * padding, rect.height + 2 * padding}.Contains(
      local.x, local.y);
}

struct Hits {
  std::vector<Object*> front;  ///< in `inFront` subtrees
  std::vector<Object*> others;
};

void Visit(Element& element, Vec2 point, Hits& hits, bool inFront, bool isClipped) {
  Object& object = element.GetObject();
  bool isTarget = false;
  bool inArea = true;
  float padding = 0;
  for (const auto& component : object.Components()) {
    const int role = component->GetType().role;
    if (role == Role::kNone || !component->IsOn()) continue;
    // This drops the whole subtree, including `inFront` descendants.
    if (role == Role::kCanvasGroup && !static_cast<const CanvasGroup&>(*component).hitTest) return;
    if (role == Role::kHitArea) inArea = static_cast<const HitArea&>(*component).Contains(point);
    if (role != Role::kGraphic) continue;
    const Graphic& graphic = static_cast<const Graphic&>(*component);
    isTarget = isTarget || graphic.hitTest;
    padding = std::max(padding, graphic.reach);
  }
  // An element's clip applies to its children, not to itself. A child that is `inFront` escapes
  // it.
  const bool clipsChildren = isClipped || (element.clip && !Contains(element, point, 0));
  for (size_t i = object.Children().size(); i-- > 0;) {
    const auto& child = object.Children()[i];
    if (Element* childElement = child->IsActiveSelf() ? child->Get<Element>() : nullptr)
      Visit(*childElement, point, hits, inFront || childElement->inFront, clipsChildren && !childElement->inFront);
  }
  // The largest `reach` of the graphics widens the target: a 20 unit square with reach 5 accepts
  // 30 by 30.
  if (isTarget && inArea && !isClipped && Contains(element, point, padding))
    (inFront ? hits.front : hits.others).push_back(&object);
}

}  // namespace

void HitTest(const Canvas& canvas, Vec2 screenPoint, std::vector<Object*>& hits) {
  Element* root = canvas.GetObject().Get<Element>();
  // A nested canvas is skipped, as the walk from the outer root can reach it and would list its
  // objects twice.
  if (!root || root->Parent()) return;
  Hits found;
  Visit(*root, screenPoint, found, false, false);
  hits.insert(hits.end(), found.front.begin(), found.front.end());
  hits.insert(hits.end(), found.others.begin(), found.others.end());
}

}  // namespace engine
