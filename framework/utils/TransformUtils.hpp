#pragma once
#include <functional>
#include <string_view>

#include "engine/objects/World.hpp"
#include "engine/ui/LayoutGroup.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/controls/ScrollView.hpp"

namespace framework {

/// Helpers for the children of an object and for places and sizes of elements. An element that isn't there changes
/// nothing but the log.
namespace TransformUtils {

void ClearChild(engine::Object& root);
void DisactiveAllChild(engine::Object& root);
void ActiveAllChild(engine::Object& root);
void DestroyChild(engine::Object& parent, std::string_view childPath);
void SetChildLayer(engine::Object& root, int layer);  ///< the layer of rendering, for all active ones below too
void SetParent(engine::Object& object, engine::Object* parent);  ///< lies on its parent, unturned and in its size

template <class T>
void DestroyChild(engine::Object& parent) {
  if (T* component = parent.Get<T>()) parent.Remove(*component);
}
template <class T>
void DestroyChilds(engine::Object& parent) {
  for (T* component : parent.FindAll<T>(engine::Search::Children)) component->GetObject().Remove(*component);
}

/// Elements are laid out before each drawing; these do it now, for code that reads sizes after a change of content.
void ResetHorizontalLayoutGroup(engine::LayoutGroup* group);
inline void ResetVerticalLayoutGroup(engine::LayoutGroup* group) {
  ResetHorizontalLayoutGroup(group);
}
void ReEnableComponent(engine::Component* component);  ///< off and on twice, a frame for each

/// Puts the pivot where the text's lines are aligned, and gives it.
engine::Vec2 SetTextPivotByTextAlignment(engine::Element* text, engine::TextAlign alignment);

void SetRectWidth(engine::Element* element, float width);
void SetRectHeight(engine::Element* element, float height);
void SetAnchoredPositionX(engine::Element* element, float x, bool ignoreLog = false);
void SetAnchoredPositionY(engine::Element* element, float y, bool ignoreLog = false);
void SetRectWidthPercent(engine::Element& element, float minWidth, float maxWidth, float percent);
void SetRectHeightPercent(engine::Element& element, float minHeight, float maxHeight, float percent);

/// Hangs a window on an anchor that moves to the target, 100 units clear of the screen's sides.
void ClampWindowsPositionInScreen(engine::Object& anchor, engine::Element& window, const engine::Object& target);

/// Scroll a grid to one of its cells; cell 0 is at the left, or at the top.
void HorizontalJumpToCurrentIndex(engine::ScrollView& view, const engine::Element& grid, float moveTime,
                                  int targetIndex, int totalCellCount, float windowWidth,
                                  std::function<void()> complete = {});
void VerticalJumpToCurrentIndex(engine::ScrollView& view, const engine::Element& grid, float moveTime, int targetIndex,
                                int totalCellCount, float maxCellPerPage, std::function<void()> complete = {});
float GetIndexProgress(float cellSize, float spacing, int targetIndex, int totalCellCount, int maxCellPerPage);

}  // namespace TransformUtils

/// From points of the scene to places on the screen and back, by the main camera.
namespace RectLayoutUtils {
engine::Vec3 ScreenPointToWorldPos(const engine::Vec3& screenPoint);  ///< z: distance from the camera
engine::Vec3 WorldPointToScreenPos(const engine::Vec3& point);
engine::Vec2 ScreenPosToUIPos(const engine::Element& parent, const engine::Vec3& screenPoint);
void StretchToEdge(engine::Element& element);  ///< it fills its parent
}  // namespace RectLayoutUtils

/// Bring something inside a scrolling content into view: its pivot comes to lie at the offset from the viewport's upper
/// left corner.
namespace UIScrollViewUtils {
void SnapTo(engine::Element& viewport, engine::Element& content, const engine::Element& target, float offsetX,
            float offsetY);
void HorizontalSnapTo(engine::Element& viewport, engine::Element& content, const engine::Element& target,
                      float offsetX);
}  // namespace UIScrollViewUtils

}  // namespace framework
