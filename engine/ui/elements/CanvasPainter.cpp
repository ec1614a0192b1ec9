/*
 * Paints a canvas by recursion: an element's own graphics first, then its children, with positions
 * converted from y-up units to y-down pixels. Pivot and ink pass down through Inherited, while
 * transforms, tints, groups and clips are pushed on the painter and must be popped in reverse
 * order. Elements marked inFront are queued in overlays_ and painted after the main tree. The
 * layout must already have set the element sizes.
 */
#include "engine/ui/elements/CanvasPainter.hpp"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "engine/ui/elements/StartBox.hpp"

namespace engine {

namespace {

/// The components of an object that affect painting.
struct PaintComponents {
  // Slots from `count` on are uninitialized. Graphics beyond the eighth are skipped.
  std::array<Graphic*, 8> graphics;
  size_t count = 0;
  const CanvasGroup* group = nullptr;
  std::array<VertexColorModifier*, 2> modifiers{};

  explicit PaintComponents(const Object& object) {
    for (const auto& component : object.Components()) {
      const int role = component->GetType().role;
      if (role == Role::kNone || !component->IsOn()) continue;
      if (role == Role::kCanvasGroup) group = static_cast<const CanvasGroup*>(component.get());
      if (role == Role::kVertexColorModifier) {
        // A third modifier would replace the second.
        const size_t slot = modifiers[0] ? 1 : 0;
        modifiers[slot] = static_cast<VertexColorModifier*>(component.get());
      }
      if (role == Role::kGraphic && count < graphics.size()) graphics[count++] = static_cast<Graphic*>(component.get());
    }
    std::sort(graphics.begin(), graphics.begin() + static_cast<std::ptrdiff_t>(count),
              [](const Graphic* a, const Graphic* b) { return a->GetType().order < b->GetType().order; });
  }
};

PixelRect Snapped(const PixelRect& r) {
  // Rounds the edges instead of the size, so neighbours still meet: a rectangle from 10.4 to 20.7
  // becomes 10 to 21, and one starting at 20.7 starts at 21.
  const float left = std::round(r.x);
  const float root = std::round(r.y);
  return {left, root, std::round(r.Right()) - left, std::round(r.Top()) - root};
}

}  // namespace

void CanvasPainter::Paint(const Canvas& canvas) {
  Element* root = canvas.GetObject().Get<Element>();
  if (!root || root->Parent()) return;
  scale_ = canvas.Scale();
  const Vec2 screen = Screen::Of(canvas.GetWorld()).size;
  overlays_.clear();
  Paint(*root, {{screen.x * root->pivot.x, screen.y * (1 - root->pivot.y)}, {}}, true);
  for (size_t i = 0; i < overlays_.size(); ++i) {  // may grow while iterating
    // Copied, because painting it may append to overlays_ and move its storage. The saved
    // transform keeps the element in its parent's space, but its ancestors' clips and group
    // opacity no longer apply.
    const Overlay overlay = overlays_[i];
    painter_.PushTransform(overlay.transform);
    Paint(*overlay.element, overlay.inherited, false);
    painter_.PopTransform();
  }
}

void CanvasPainter::Paint(Element& element, Inherited inherited, bool isRoot) {
  const Object& object = element.GetObject();
  const PaintComponents components(object);
  const float alpha = Clamp01(element.opacity * (components.group ? components.group->alpha : 1));
  // Skips the whole subtree, including its inFront elements.
  if (alpha <= 0) return;
  if (element.ink.a >= 0) inherited.ink = element.ink;

  const Vec2 size = element.layoutSize_ * scale_;
  // With the pivot at (200, 100), a size of 100 x 40 and pivot fractions (0.5, 0.25), the top left
  // corner is (150, 70).
  const PixelRect exact{inherited.pivot.x - element.pivot.x * size.x,
                        inherited.pivot.y - (1 - element.pivot.y) * size.y, size.x, size.y};
  Affine transform = painter_.Transform();
  const Quat& rotation = object.LocalRotation();
  const Vec3& scale = object.LocalScale();
  // The root is left out because its local scale is the canvas scale, which scale_ already
  // contains. A rotation about z has the angle 2 * atan2(z, w).
  if (!isRoot && (rotation.z != 0 || scale.x != 1 || scale.y != 1))
    transform = transform.About(inherited.pivot, 2 * std::atan2(rotation.z, rotation.w) / kDegrees, {scale.x, scale.y});
  if (element.zoom != 1)
    transform = transform.About({exact.x + size.x / 2, exact.y + size.y / 2}, 0, {element.zoom, element.zoom});
  painter_.PushTransform(transform);
  const bool snap = element.snap && transform.IsPlain();
  const PixelRect rect = element.snap ? Snapped(exact) : exact;

  if (components.group) ++canvasGroups_;
  // Several overlapping parts must fade as one picture; at alpha 0.5 they would otherwise show
  // through each other. A lone graphic without children gets its alpha through the tint instead.
  const bool isGroup = alpha < 1 && (components.count > 1 || !object.Children().empty());
  const bool isTinted = element.brightness != 1 || (alpha < 1 && !isGroup);
  if (isGroup) painter_.BeginGroup(alpha);
  if (isTinted) painter_.PushTint(element.brightness, isGroup ? 1 : alpha);

  const PaintContext context{painter_, glyphs_, sprites_, rect, exact, scale_, inherited.ink, snap};
  // Marks where this element's vertices begin, so that the modifiers leave earlier elements alone.
  // They run before the children add theirs.
  const size_t firstVertex = painter_.Vertices().size();
  for (size_t i = 0; i < components.count; ++i)
    object.GetWorld()->Guard(object, "Draw", [&] { components.graphics[i]->Draw(context); });
  for (VertexColorModifier* modifier : components.modifiers)
    if (modifier && painter_.Vertices().size() > firstVertex)
      painter_.Recolor(firstVertex, [&](std::span<UiPainter::ColoredVertex> vertices) { modifier->Recolor(vertices); });

  // Pushed after the element's own graphics, so it clips the children alone, to the outline of the
  // graphic with the lowest order.
  if (element.clip) painter_.PushClip(components.count ? components.graphics[0]->Outline(context) : RoundBox{rect});
  for (const auto& childObject : object.Children()) {
    Element* child = childObject->IsActiveSelf() ? childObject->Get<Element>() : nullptr;
    if (!child) continue;
    const Vec3& position = childObject->LocalPosition();
    const Inherited childState{inherited.pivot + Vec2{position.x, -position.y} * scale_, inherited.ink};
    if (child->inFront)
      overlays_.push_back({child, childState, painter_.Transform()});
    else
      Paint(*child, childState, false);
  }
  if (element.clip) painter_.PopClip();
  if (focus == &object) focusFrame_ = FocusFrame{rect, painter_.Transform()};
  // Decreased before the test below, so the outermost group itself draws the frame, still within
  // its own tint and opacity. Without a group around it, the focused element draws it right away.
  if (components.group) --canvasGroups_;
  if (focusFrame_ && canvasGroups_ == 0) DrawFocusFrame(context);

  if (isTinted) painter_.PopTint();
  if (isGroup) painter_.EndGroup();
  painter_.PopTransform();
}

/// Drawn when its panel is complete: by then the clip rectangles of lists are gone, and no neighbour can cover it.
void CanvasPainter::DrawFocusFrame(PaintContext context) {
  // The context belongs to the panel being finished, so the rectangle and transform saved at the
  // focused element replace its own. The reset keeps the frame from being drawn twice.
  context.rect = focusFrame_->rect;
  painter_.PushTransform(focusFrame_->transform);
  StartBox::Draw(context, focusColor);
  painter_.PopTransform();
  focusFrame_.reset();
}

}  // namespace engine
