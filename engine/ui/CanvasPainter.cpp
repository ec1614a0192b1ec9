#include "engine/ui/CanvasPainter.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Screen.hpp"
#include "engine/ui/StartBox.hpp"

namespace engine {

namespace {

/// The components of one object that matter for its picture.
struct Parts {
  std::array<Graphic*, 8> graphics;
  size_t count = 0;
  const CanvasGroup* group = nullptr;
  std::array<VertexColorModifier*, 2> recolorings{};

  explicit Parts(const Object& object) {
    for (const auto& component : object.Components()) {
      const int role = component->GetType().role;
      if (role == Role::kNone || !component->IsOn()) continue;
      if (role == Role::kCanvasGroup) group = static_cast<const CanvasGroup*>(component.get());
      if (role == Role::kRecolor)
        (recolorings[0] ? recolorings[1] : recolorings[0]) = static_cast<VertexColorModifier*>(component.get());
      if (role == Role::kGraphic && count < graphics.size()) graphics[count++] = static_cast<Graphic*>(component.get());
    }
    std::sort(graphics.begin(), graphics.begin() + static_cast<std::ptrdiff_t>(count),
              [](const Graphic* a, const Graphic* b) { return a->GetType().order < b->GetType().order; });
  }
};

PixelRect Snapped(const PixelRect& r) {
  const float left = std::round(r.x), top = std::round(r.y);
  return {left, top, std::round(r.Right()) - left, std::round(r.Top()) - top};
}

}  // namespace

void CanvasPainter::Paint(const Canvas& canvas) {
  Element* top = canvas.GetObject().Get<Element>();
  if (!top || top->Parent()) return;
  scale_ = canvas.Scale();
  const Vec2 screen = Screen::Of(canvas.GetWorld()).size;
  late_.clear();
  Paint(*top, {{screen.x * top->pivot.x, screen.y * (1 - top->pivot.y)}, {}}, true);
  for (size_t i = 0; i < late_.size(); ++i) {  // may grow
    const Late late = late_[i];
    painter_.PushTransform(late.transform);
    Paint(*late.element, late.place, false);
    painter_.PopTransform();
  }
}

void CanvasPainter::Paint(Element& element, Place place, bool isTop) {
  const Object& object = element.GetObject();
  const Parts parts(object);
  const float alpha = Clamp01(element.opacity * (parts.group ? parts.group->alpha : 1));
  if (alpha <= 0) return;
  if (element.ink.a >= 0) place.ink = element.ink;

  const Vec2 size = element.laidOut_ * scale_;
  const PixelRect exact{place.pivot.x - element.pivot.x * size.x, place.pivot.y - (1 - element.pivot.y) * size.y,
                        size.x, size.y};
  Affine transform = painter_.Transform();
  const Quat& turn = object.LocalRotation();
  const Vec3& scale = object.LocalScale();
  if (!isTop && (turn.z != 0 || scale.x != 1 || scale.y != 1))
    transform = transform.About(place.pivot, 2 * std::atan2(turn.z, turn.w) / kDegrees, {scale.x, scale.y});
  if (element.zoom != 1)
    transform = transform.About({exact.x + size.x / 2, exact.y + size.y / 2}, 0, {element.zoom, element.zoom});
  painter_.PushTransform(transform);
  const bool snap = element.snap && transform.IsPlain();
  const PixelRect at = element.snap ? Snapped(exact) : exact;

  const bool isGroup = alpha < 1 && (parts.count > 1 || !object.Children().empty());
  const bool isTinted = element.brightness != 1 || (alpha < 1 && !isGroup);
  if (isGroup) painter_.BeginGroup(alpha);
  if (isTinted) painter_.PushTint(element.brightness, isGroup ? 1 : alpha);

  const PaintContext context{painter_, letters_, sprites_, at, exact, scale_, place.ink, snap};
  const size_t before = painter_.Vertices().size();
  for (size_t i = 0; i < parts.count; ++i)
    object.GetWorld()->Guard(object, "Draw", [&] { parts.graphics[i]->Draw(context); });
  for (VertexColorModifier* recoloring : parts.recolorings)
    if (recoloring && painter_.Vertices().size() > before)
      painter_.Recolor(before, [&](std::span<UiPainter::ColoredVertex> corners) { recoloring->Recolor(corners); });

  if (element.clip) painter_.PushClip(parts.count ? parts.graphics[0]->Outline(context) : RoundBox{at});
  for (const auto& childObject : object.Children()) {
    Element* child = childObject->IsActiveSelf() ? childObject->Get<Element>() : nullptr;
    if (!child) continue;
    const Vec3& position = childObject->LocalPosition();
    const Place inner{place.pivot + Vec2{position.x, -position.y} * scale_, place.ink};
    if (child->inFront)
      late_.push_back({child, inner, painter_.Transform()});
    else
      Paint(*child, inner, false);
  }
  if (element.clip) painter_.PopClip();
  if (focus == &object) StartBox::Draw(context, focusColor);

  if (isTinted) painter_.PopTint();
  if (isGroup) painter_.EndGroup();
  painter_.PopTransform();
}

}  // namespace engine
