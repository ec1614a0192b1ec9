/*
 * Finds out whether a clipping ancestor cuts an element off, and scrolls a view so that the
 * element can be seen. Both work on screen rectangles in pixels, which makes elements at different
 * depths of the tree comparable. ScrollIntoView turns the resulting shift back into canvas units
 * before it animates the content.
 */
#include "gameplay/base/device_input/ScrollIntoView.hpp"

#include <algorithm>

#include "engine/tween/Tweens.hpp"
#include "engine/ui/controls/LoopScrollRect.hpp"
#include "engine/ui/elements/Canvas.hpp"

namespace gameplay {

namespace {

constexpr float kNeighbourPeek = 64;  // canvas units; also makes a recycling list create the next cell
constexpr float kScrollTime = 0.15f;  // s

struct Interval {
  float min;
  float max;
};

/// The shortest shift of the content that brings `target` into `view`, without leaving a gap at either end.
float ShiftIntoView(Interval target, Interval view, Interval content) {
  // With the view starting at 100 and the target at 40, the shift is 60. If the content itself
  // starts at 80, it is 20, as more would open a gap. A target that sticks out at both ends is
  // aligned by its min edge.
  if (target.min < view.min) return std::max(0.0f, view.min - std::max(target.min, content.min));
  if (target.max > view.max) return std::min(0.0f, view.max - std::min(target.max, content.max));
  return 0;
}

}  // namespace

engine::Rect ScreenRectOf(const engine::Object& element) {
  // The object must have an Element; it is used without a test.
  const engine::Rect local = element.Get<engine::Element>()->LaidOutRect();
  const engine::Vec3 min = element.ToWorld({local.x, local.y, 0});
  const engine::Vec3 max = element.ToWorld({local.x + local.width, local.y + local.height, 0});
  return {min.x, min.y, max.x - min.x, max.y - min.y};
}

const engine::Object* FindCuttingParent(const engine::Object& element) {
  constexpr float kRounding = 1.5f;  // pixels
  const engine::Rect rect = ScreenRectOf(element);
  for (const engine::Object* parent = element.Parent(); parent; parent = parent->Parent()) {
    const auto* clipping = parent->Get<engine::Element>();
    // Ancestors that don't clip can't hide anything. The search starts at the parent, so the
    // element's own clipping doesn't count.
    if (!clipping || !clipping->clip) continue;
    const engine::Rect window = ScreenRectOf(*parent);
    if (rect.x < window.x - kRounding || rect.y < window.y - kRounding || rect.Right() > window.Right() + kRounding ||
        rect.Top() > window.Top() + kRounding)
      return parent;
  }
  return nullptr;
}

void ScrollIntoView(engine::Object& element) {
  engine::ScrollView* view = element.Find<engine::ScrollView>(engine::Search::Parents);
  engine::Element* content = view ? view->Content() : nullptr;
  const engine::Canvas* canvas = content ? content->FindCanvas() : nullptr;
  // Covers a missing scroll view, content or canvas, since each lookup depends on the one before.
  if (!canvas) return;

  const float peek = kNeighbourPeek * canvas->Scale();
  const engine::Rect target = ScreenRectOf(element);
  const engine::Rect window = ScreenRectOf(view->Viewport()->GetObject());
  const engine::Rect limits = ScreenRectOf(content->GetObject());
  // A recycling list goes on beyond the cells that exist.
  const auto* list = dynamic_cast<const engine::LoopScrollRect*>(view);
  // Moves the limit out by one peek where more cells can follow; otherwise ShiftIntoView would
  // stop at the last existing cell and the list would get no reason to add another.
  const float moreBefore = list && list->FirstShown() > 0 ? peek : 0;
  const float moreAfter = list && list->EndShown() < list->totalCount ? peek : 0;

  engine::Vec2 shift;
  if (view->horizontal)
    shift.x = ShiftIntoView({target.x - peek, target.x + target.width + peek}, {window.x, window.x + window.width},
                            {limits.x - moreBefore, limits.x + limits.width + moreAfter});
  // Y grows upwards while the list runs downwards, so cells still to come extend the lower limit.
  if (view->vertical)
    shift.y = ShiftIntoView({target.y - peek, target.Top() + peek}, {window.y, window.Top()},
                            {limits.y - moreAfter, limits.Top() + moreBefore});

  // In increments, because a recycling list moves its content whenever it adds or drops a cell.
  const auto step = [content, total = shift / canvas->Scale(), done = 0.0f](float fraction) mutable {
    // Adds just the part since the last call: fractions 0.25 and then 0.6 move the content by 0.25
    // and 0.35 of the total.
    content->SetAnchoredPosition(content->AnchoredPosition() + total * (fraction - std::exchange(done, fraction)));
  };
  engine::Tweens& tweens = view->GetWorld().Get<engine::Tweens>();
  // The shift was measured from the current position, so an earlier scroll that kept running would
  // add its remainder and overshoot.
  tweens.StopAll(*content);
  view->Stop();
  tweens.Play(engine::Tween(*content, kScrollTime, engine::Ease::OutSine, step));
}

}  // namespace gameplay
