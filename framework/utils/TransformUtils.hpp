#pragma once
#include <functional>
#include <string_view>

#include "engine/objects/World.hpp"
#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/elements/LayoutGroup.hpp"
#include "engine/ui/elements/Text.hpp"

namespace framework {

/// Helpers for an object's children and for the positions and sizes of UI elements. A null element is only logged.
namespace TransformUtils {

void DisactiveAllChild(engine::Object& root);
void SetParent(engine::Object& object, engine::Object* parent);  ///< and resets the local transform

/// Moves the pivot to match the text alignment, and returns it.
engine::Vec2 SetTextPivotByTextAlignment(engine::Element* text, engine::TextAlign alignment);

/// Scrolls a grid to one of its cells; cell 0 is at the left.
void HorizontalJumpToCurrentIndex(engine::ScrollView& view, const engine::Element& grid, float moveTime,
                                  int targetIndex, int totalCellCount, float windowWidth,
                                  std::function<void()> complete = {});

// The game doesn't use these yet.
void ClearChild(engine::Object& root);
void ActiveAllChild(engine::Object& root);
void DestroyChild(engine::Object& parent, std::string_view childPath);
template <class T>
void DestroyChild(engine::Object& parent) {
  if (T* component = parent.Get<T>()) parent.Remove(*component);
}
template <class T>
void DestroyChilds(engine::Object& parent) {
  for (T* component : parent.FindAll<T>(engine::Search::Children)) component->GetObject().Remove(*component);
}
void SetChildLayer(engine::Object& root, int layer);  ///< the render layer, recursively for active children

/// Forces the layout pass that normally runs before drawing, for code that reads sizes after changing content.
void ResetHorizontalLayoutGroup(engine::LayoutGroup* group);
inline void ResetVerticalLayoutGroup(engine::LayoutGroup* group) {
  ResetHorizontalLayoutGroup(group);
}
void ReEnableComponent(engine::Component* component);  ///< toggles it off and on twice, one frame each

void SetRectWidth(engine::Element* element, float width);
void SetRectHeight(engine::Element* element, float height);
void SetAnchoredPositionX(engine::Element* element, float x, bool ignoreLog = false);
void SetAnchoredPositionY(engine::Element* element, float y, bool ignoreLog = false);
void SetRectWidthPercent(engine::Element& element, float minWidth, float maxWidth, float percent);
void SetRectHeightPercent(engine::Element& element, float minHeight, float maxHeight, float percent);

/// Moves the anchor to the target and keeps its window 100 units inside the screen's sides.
void ClampWindowsPositionInScreen(engine::Object& anchor, engine::Element& window, const engine::Object& target);

void VerticalJumpToCurrentIndex(engine::ScrollView& view, const engine::Element& grid, float moveTime, int targetIndex,
                                int totalCellCount, float maxCellPerPage, std::function<void()> complete = {});
float GetIndexProgress(float cellSize, float spacing, int targetIndex, int totalCellCount, int maxCellPerPage);

}  // namespace TransformUtils

/// Conversions between world, screen and UI space, through the main camera.
namespace RectLayoutUtils {
void StretchToEdge(engine::Element& element);  ///< anchors it to fill its parent

// The game doesn't use these yet.
engine::Vec3 ScreenPointToWorldPos(const engine::Vec3& screenPoint);  ///< z: distance from the camera
engine::Vec3 WorldPointToScreenPos(const engine::Vec3& point);
engine::Vec2 ScreenPosToUIPos(const engine::Element& parent, const engine::Vec3& screenPoint);
}  // namespace RectLayoutUtils

/// Scrolls a target into view, so that its pivot ends up at the given offset from the viewport's top left corner. The
/// game doesn't use it yet.
namespace UIScrollViewUtils {
void SnapTo(engine::Element& viewport, engine::Element& content, const engine::Element& target, float offsetX,
            float offsetY);
void HorizontalSnapTo(engine::Element& viewport, engine::Element& content, const engine::Element& target,
                      float offsetX);
}  // namespace UIScrollViewUtils

}  // namespace framework
