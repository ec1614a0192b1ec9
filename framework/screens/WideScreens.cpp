/*
 * Adapts layouts to full-screen devices when each component wakes: it pads scroll content or
 * grids, or switches the component's own object on or off. Padding is added to what the layout
 * already has, so a second Wake would add it again.
 */
#include "framework/screens/WideScreens.hpp"

#include "engine/ui/controls/ScrollView.hpp"
#include "framework/constants/ScreenConst.hpp"
#include "framework/utils/ScreenUtils.hpp"

namespace framework {

using engine::Flow;

void IgnoreFullScreenEdgeWideScrollView::Wake() {
  const engine::ScrollView* view = GetObject().Get<engine::ScrollView>();
  engine::Element* content = view && ScreenUtils::IsFullScreen() ? view->Content() : nullptr;
  if (!content) return;
  const bool portrait = ScreenUtils::IsPortrait();
  const auto gap = static_cast<float>(ScreenConst::FullScreenEdgeOffset);
  // Padding follows the orientation: a column gets it only in portrait and a row only in
  // landscape, while a grid gets it in both.
  if (portrait && (content->flow == Flow::Grid || content->flow == Flow::Column)) {
    content->pad.top += gap;
    content->pad.bottom += gap;
  } else if (!portrait && (content->flow == Flow::Grid || content->flow == Flow::Row)) {
    content->pad.left += gap;
    content->pad.right += gap;
  }
}

void FullScreenEdgeGap::Wake() {
  GetObject().SetActive(ScreenUtils::IsFullScreen());
}

void FullScreenEdgeGapForGrid::Wake() {
  engine::Element* grid = GetObject().Get<engine::Element>();
  if (!ScreenUtils::IsFullScreen() || !grid || grid->flow != Flow::Grid) return;
  grid->pad.left += static_cast<float>(leftAddOnGap);
  grid->pad.right += static_cast<float>(rightAddOnGap);
}

}  // namespace framework
