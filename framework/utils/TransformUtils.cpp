#include "framework/utils/TransformUtils.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/elements/Canvas.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "framework/CoroutineManager.hpp"
#include "framework/GameWorld.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using engine::Element;
using engine::Object;
using engine::Vec2;
using engine::Vec3;

namespace TransformUtils {

/// Iterates over a snapshot, because the callback may reparent or destroy children.
template <class F>
static void ForEachChild(Object& root, const F& call) {
  std::vector<engine::Ref<Object>> children;
  for (const auto& child : root.Children()) children.emplace_back(*child);
  for (const auto& child : children)
    if (child) call(*child);
}

void DisactiveAllChild(Object& root) {
  ForEachChild(root, [](Object& child) { child.SetActive(false); });
}
void SetParent(Object& object, Object* parent) {
  object.SetParent(parent, engine::Keep::None);
}

Vec2 SetTextPivotByTextAlignment(Element* text, engine::TextAlign alignment) {
  if (!text) return {};
  const int column = static_cast<int>(alignment) % 3;  // left, centre, right
  text->pivot = {static_cast<float>(column) / 2, 0.5f};
  return text->pivot;
}

static void Scroll(engine::ScrollView& view, Vec2 to, float moveTime, std::function<void()> complete) {
  engine::Tween scroll =
      engine::Change<&engine::ScrollView::Position, &engine::ScrollView::SetPosition>(view, to, moveTime);
  if (complete) scroll.Then(std::move(complete));
  GameWorld().Get<engine::Tweens>().Play(scroll);
}

void HorizontalJumpToCurrentIndex(engine::ScrollView& view, const Element& grid, float moveTime, int targetIndex,
                                  int totalCellCount, float windowWidth, std::function<void()> complete) {
  LogUtils::Info("moveTime: ", moveTime, ", targetIndex:", targetIndex);
  const auto count = static_cast<float>(totalCellCount);
  const float scrollRange =
      grid.cellSize.x * count + grid.gap.x * (count - 1) + grid.pad.left + grid.pad.right - windowWidth;
  const float distance = (grid.cellSize.x + grid.gap.x) * static_cast<float>(targetIndex);
  const float progress = scrollRange > 0 ? engine::Clamp01(distance / scrollRange) : 0;
  LogUtils::Info("targetProgress:", progress);
  Scroll(view, {progress, 0}, moveTime, std::move(complete));
}

// The game doesn't use these yet.
void ClearChild(Object& root) {
  ForEachChild(root, [](Object& child) { GameWorld().Destroy(child); });
}
void ActiveAllChild(Object& root) {
  ForEachChild(root, [](Object& child) { child.SetActive(true); });
}
void DestroyChild(Object& parent, std::string_view childPath) {
  if (Object* child = parent.Find(childPath)) GameWorld().Destroy(*child);
}
void SetChildLayer(Object& root, int layer) {
  root.layer = layer;
  ForEachChild(root, [&](Object& child) {
    if (child.IsActive()) SetChildLayer(child, layer);
  });
}

void ResetHorizontalLayoutGroup(engine::LayoutGroup* group) {
  if (engine::Canvas* canvas = group ? group->GetElement().FindCanvas() : nullptr) canvas->LayOut();
}

static engine::Task ToggleTwice(engine::Ref<engine::Component> component) {
  for (int step = 0; component; ++step) {
    component->SetEnabled(step % 2 == 1);
    if (step == 3) co_return;
    co_await engine::EndOfFrame();
  }
}

void ReEnableComponent(engine::Component* component) {
  if (component) CoroutineManager::Instance().StartRoutine(ToggleTwice(component));
}

void SetRectWidth(Element* element, float width) {
  if (!element) return LogUtils::Warning("rtf == nil ");
  element->ownSize.x = width / element->GetObject().LocalScale().x;
}
void SetRectHeight(Element* element, float height) {
  if (!element) return LogUtils::Warning(" rtf == nil ");
  element->ownSize.y = height / element->GetObject().LocalScale().y;
}
void SetAnchoredPositionX(Element* element, float x, bool ignoreLog) {
  if (element) return element->SetAnchoredPosition({x, element->AnchoredPosition().y});
  if (!ignoreLog) LogUtils::Warning("rtf == nil ");
}
void SetAnchoredPositionY(Element* element, float y, bool ignoreLog) {
  if (element) return element->SetAnchoredPosition({element->AnchoredPosition().x, y});
  if (!ignoreLog) LogUtils::Warning("transform == nil ");
}
void SetRectWidthPercent(Element& element, float minWidth, float maxWidth, float percent) {
  element.ownSize.x = engine::Lerp(minWidth, maxWidth, percent);
}
void SetRectHeightPercent(Element& element, float minHeight, float maxHeight, float percent) {
  element.ownSize.y = engine::Lerp(minHeight, maxHeight, percent);
}

void ClampWindowsPositionInScreen(Object& anchor, Element& window, const Object& target) {
  constexpr float kHalfScreen = 960;
  constexpr float kMargin = 100;
  const float half = window.ownSize.x / 2;
  const float height = window.GetObject().LocalPosition().y;
  anchor.SetPosition(target.Position());
  const float at = anchor.LocalPosition().x;
  if (at - half < kMargin - kHalfScreen)
    window.GetObject().SetLocalPosition({half + kMargin - (at + kHalfScreen), height, 0});
  if (at + half > kHalfScreen - kMargin)
    window.GetObject().SetLocalPosition({-(half + kMargin - (kHalfScreen - at)), height, 0});
}

/// 1 is the top, also when all cells fit on the page.
static float VerticalProgress(float cellSize, float spacing, int index, int count, float perPage) {
  const float scrollRange = (static_cast<float>(count) - perPage) * cellSize;
  const float progress =
      scrollRange > 0 ? engine::Clamp01(1 - (cellSize + spacing) / scrollRange * static_cast<float>(index)) : 1;
  LogUtils::Info("targetProgress:", progress);
  return progress;
}

void VerticalJumpToCurrentIndex(engine::ScrollView& view, const Element& grid, float moveTime, int targetIndex,
                                int totalCellCount, float maxCellPerPage, std::function<void()> complete) {
  LogUtils::Info("moveTime: ", moveTime, ", targetIndex:", targetIndex);
  const float progress = VerticalProgress(grid.cellSize.y, grid.gap.y, targetIndex, totalCellCount, maxCellPerPage);
  Scroll(view, {0, progress}, moveTime, std::move(complete));
}

float GetIndexProgress(float cellSize, float spacing, int targetIndex, int totalCellCount, int maxCellPerPage) {
  return VerticalProgress(cellSize, spacing, targetIndex, totalCellCount, static_cast<float>(maxCellPerPage));
}

}  // namespace TransformUtils

namespace RectLayoutUtils {

void StretchToEdge(Element& element) {
  element.anchorMax = {1, 1};
  element.anchorMin = {0, 0};
  element.SetOffsets({0, 0}, {0, 0});
}

// The game doesn't use these yet.

static engine::Camera* MainCamera() {
  return GameWorld().Get<engine::Renderer>().MainCamera();
}

Vec3 ScreenPointToWorldPos(const Vec3& screenPoint) {
  const engine::Camera* camera = MainCamera();
  return camera ? camera->ToWorld(screenPoint) : Vec3{};
}
Vec3 WorldPointToScreenPos(const Vec3& point) {
  const engine::Camera* camera = MainCamera();
  return camera ? camera->ToScreen(point) : Vec3{};
}
Vec2 ScreenPosToUIPos(const Element& parent, const Vec3& screenPoint) {
  const Vec3 local = parent.GetObject().ToLocal({screenPoint.x, screenPoint.y, 0});
  return {local.x, local.y};
}

}  // namespace RectLayoutUtils

// The game doesn't use these yet.

namespace UIScrollViewUtils {

constexpr float kSnapTime = 0.5f;  // s

/// An element's top left corner in viewport space.
static Vec2 TopLeft(const Element& element, const Element& viewport) {
  const engine::Rect rect = element.LocalRect();
  const Vec3 corner = viewport.GetObject().ToLocal(element.GetObject().ToWorld({rect.x, rect.Top(), 0}));
  return {corner.x, corner.y};
}

/// The vector from the target to the content's top left corner.
static Vec2 OffsetFromTarget(Element& viewport, Element& content, const Element& target) {
  if (engine::Canvas* canvas = viewport.FindCanvas()) canvas->LayOut();
  const Vec3 at = viewport.GetObject().ToLocal(target.GetObject().Position());
  return TopLeft(content, viewport) - Vec2{at.x, at.y};
}

/// The content's corner relative to the viewport's. Unlike the anchored position, it is independent of pivot and
/// anchors.
static Vec2 ScrollOffset(const Element& viewport, const Element& content) {
  return TopLeft(content, viewport) - TopLeft(viewport, viewport);
}

static void ScrollTo(const Element& viewport, Element& content, Vec2 to) {
  const Vec2 anchored = content.AnchoredPosition() + to - ScrollOffset(viewport, content);
  GameWorld().Get<engine::Tweens>().Play(engine::Change<&Element::AnchoredPosition, &Element::SetAnchoredPosition>(
      content, anchored, kSnapTime, engine::Ease::OutSine));
}

void SnapTo(Element& viewport, Element& content, const Element& target, float offsetX, float offsetY) {
  ScrollTo(viewport, content, OffsetFromTarget(viewport, content, target) + Vec2{offsetX, offsetY});
}

void HorizontalSnapTo(Element& viewport, Element& content, const Element& target, float offsetX) {
  float x = OffsetFromTarget(viewport, content, target).x + offsetX;
  if (x >= 1) x = 0;  // the content never moves right of its start
  const engine::Canvas* canvas = viewport.FindCanvas();
  const float screenWidth = engine::Screen::Of(GameWorld()).size.x / (canvas ? canvas->Scale() : 1);  // units, as x
  if (x < screenWidth - content.Size().x) {
    const float end = std::min(viewport.Size().x - content.Size().x, 0.0f);
    LogUtils::Plain<engine::LogLevel::Warning>("endX: ", x, ", Screen.width: ", screenWidth,
                                               ", scrollRect.rect.width: ", viewport.Size().x,
                                               ", content width: ", content.Size().x, ", finally endX: ", end);
    x = end;
  }
  ScrollTo(viewport, content, {x, ScrollOffset(viewport, content).y});
}

}  // namespace UIScrollViewUtils

}  // namespace framework
