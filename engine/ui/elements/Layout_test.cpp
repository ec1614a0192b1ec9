// Tests of anchors at several aspect ratios, of rows, columns and grids, and of changes made by code.
#include <gmock/gmock.h>

#include "engine/ui/UiStage.hpp"

namespace engine {
namespace {

/// The screen rectangle in pixels, from the lower left corner.
Rect ScreenRect(const Object& object) {
  // LocalRect is relative to the element's own origin, so two opposite corners go through ToWorld.
  // Their difference gives the size, which holds as long as the element isn't rotated.
  const Rect rect = object.Get<Element>()->LocalRect();
  const Vec3 corner = object.ToWorld({rect.x, rect.y, 0});
  const Vec3 end = object.ToWorld({rect.Right(), rect.Top(), 0});
  return {corner.x, corner.y, end.x - corner.x, end.y - corner.y};
}

// The argument is a pointer to an Object, as Find returns it, and must not be null because it is
// dereferenced. The tolerance of a hundredth of a pixel allows for expected values with rounded
// thirds, such as 66.667.
MATCHER_P4(IsAt, x, y, width, height, "") {
  const Rect actual = ScreenRect(*arg);
  *result_listener << "which is at " << actual.x << ", " << actual.y << ", " << actual.width << " x " << actual.height;
  return std::abs(actual.x - x) < 0.01f && std::abs(actual.y - y) < 0.01f && std::abs(actual.width - width) < 0.01f &&
         std::abs(actual.height - height) < 0.01f;
}

constexpr const char* kCorners = R"(
Element: {}
/Content:
  safe: true
  /Low: {left: 100, bottom: 48, size: [440, 96]}
  /High: {right: 48, top: 28, size: 88}
/Wide: {width: 1720}
/Shares: {left: 25%, right: 25%, height: 50%}
)";

// Each case gives the screen and the expected pixel rectangles of Low, High, Wide and Shares. At
// 1920 x 1080 a unit is one pixel, so High starts at 1920 - 48 - 88 = 1784. At 940 x 1000 a unit
// is half a pixel, so Low's 440 units become 220. At 1280 x 720 it is two thirds.
TEST(Layout, ResolvesAnchorsAtEachAspectRatio) {
  // In the 2400 x 1080 case the safe area cuts 90 pixels from the left only, but Content is inset
  // on both sides: Low starts at 90 + 100 = 190 and High at 2400 - 90 - 48 - 88 = 2174. Wide and
  // Shares aren't in Content, so they use the whole screen.
  struct {
    Screen screen;
    Rect low;
    Rect high;
    Rect wide;
    Rect shares;
  } const cases[] = {
      {Screen::Whole(1920, 1080), {100, 48, 440, 96}, {1784, 964, 88, 88}, {100, 0, 1720, 1080}, {480, 270, 960, 540}},
      {{{2400, 1080}, {90, 0, 2310, 1080}},
       {190, 48, 440, 96},
       {2174, 964, 88, 88},
       {340, 0, 1720, 1080},
       {600, 270, 1200, 540}},
      {Screen::Whole(2048, 1536),
       {100, 48, 440, 96},
       {1912, 1420, 88, 88},
       {164, 0, 1720, 1536},
       {512, 384, 1024, 768}},
      {Screen::Whole(940, 1000), {50, 24, 220, 48}, {872, 942, 44, 44}, {40, 0, 860, 1000}, {235, 250, 470, 500}},
      {Screen::Whole(1280, 720),
       {66.667f, 32, 293.333f, 64},
       {1189.333f, 642.667f, 58.667f, 58.667f},
       {66.667f, 0, 1146.667f, 720},
       {320, 180, 640, 360}},
  };
  for (const auto& [screen, low, high, wide, shares] : cases) {
    SCOPED_TRACE(testing::Message() << screen.size.x << " x " << screen.size.y);
    UiStage stage(screen);
    const Object& shown = stage.Show(kCorners);
    EXPECT_THAT(shown.Find("Content/Low"), IsAt(low.x, low.y, low.width, low.height));
    EXPECT_THAT(shown.Find("Content/High"), IsAt(high.x, high.y, high.width, high.height));
    EXPECT_THAT(shown.Find("Wide"), IsAt(wide.x, wide.y, wide.width, wide.height));
    EXPECT_THAT(shown.Find("Shares"), IsAt(shares.x, shares.y, shares.width, shares.height));
  }
}

TEST(Layout, LinesUpChildren) {
  UiStage stage;
  const Object& shown = stage.Show(R"(
Element: {}
/Row:
  left: 0
  top: 0
  row: 10
  pad: [5, 0]
  /One: {size: [100, 50]}
  /Off: {size: [300, 300], active: false}
  /Two: {size: [200, 80]}
  /Badge: {right: -20, top: -20, size: 40}     # outside the flow
/Bar:
  left: 0
  right: 0
  bottom: 0
  height: 100
  row: 0
  /Left: {size: [120, 100%]}
  /Middle: {height: 40, grow: 1}
  /Right: {size: [80, 20]}
/Cells:
  left: 0
  bottom: 200
  width: 250
  flow: Grid
  cellSize: [100, 50]
  gap: [10, 10]
  /Cell $i: {repeat: 3}
)");
  // The width is 5 + 100 + 10 + 200 + 5 = 320 and the height is that of Two, the tallest child in
  // the flow. Off is inactive and Badge has anchors of its own, so neither adds to the size or
  // takes up a gap.
  EXPECT_THAT(shown.Find("Row"), IsAt(0, 1000, 320, 80));
  // Children are centred across the row: 1000 + (80 - 50) / 2 = 1015.
  EXPECT_THAT(shown.Find("Row/One"), IsAt(5, 1015, 100, 50));
  EXPECT_THAT(shown.Find("Row/Two"), IsAt(115, 1000, 200, 80));
  // Negative insets push the badge 20 units past the row's upper right corner, to a right edge of
  // 340 and a top edge of 1100.
  EXPECT_THAT(shown.Find("Row/Badge"), IsAt(300, 1060, 40, 40));
  EXPECT_THAT(shown.Find("Bar/Left"), IsAt(0, 0, 120, 100));
  // With grow, Middle takes what the fixed widths leave: 1920 - 120 - 80 = 1720.
  EXPECT_THAT(shown.Find("Bar/Middle"), IsAt(120, 30, 1720, 40));
  EXPECT_THAT(shown.Find("Bar/Right"), IsAt(1840, 40, 80, 20));
  // Two cells and a gap need 210 of the 250 units and a third would need 320, so the cells wrap
  // into two rows: 50 + 10 + 50 = 110.
  EXPECT_THAT(shown.Find("Cells"), IsAt(0, 200, 250, 110));
  // Cells fill from the upper left and are numbered from 0, so Cell 1 ends the upper row and Cell
  // 2 starts the lower one.
  EXPECT_THAT(shown.Find("Cells/Cell 1"), IsAt(110, 260, 100, 50));
  EXPECT_THAT(shown.Find("Cells/Cell 2"), IsAt(0, 200, 100, 50));
}

TEST(Layout, AppliesChangesFromCode) {
  UiStage stage;
  Object& shown =
      stage.Show("Element: {}\n/Window: {left: 0, top: 0, bottom: 0, width: 400, /Inner: {right: 0, size: 50}}");
  Object& window = *shown.Find("Window");
  Element& element = *window.Get<Element>();
  const Vec2 home = element.AnchoredPosition();

  element.SetAnchoredPosition({home.x - 100, home.y});  // takes effect in the same frame
  EXPECT_THAT(&window, IsAt(-100, 0, 400, 1080));
  // Resizing keeps the pivot in place. The window's centre stays at x = 100, so it now spans -200
  // to 400, and Inner follows the right edge to 350.
  element.SetSize({600, element.Size().y});
  EXPECT_EQ(element.Size(), (Vec2{600, 1080}));
  EXPECT_THAT(window.Find("Inner"), IsAt(350, 515, 50, 50));

  stage.Frame();
  // Moving the object directly must survive the next layout pass and show up in the anchored
  // position. The pivot is the centre, so the left edge lands at 960 - 600 / 2 = 660.
  window.SetPosition({960, 540, 0});  // world space is screen pixels
  stage.Frame();
  EXPECT_THAT(&window, IsAt(660, 0, 600, 1080));
  EXPECT_EQ(element.AnchoredPosition(), (Vec2{960, 0}));

  // The offsets are those of the lower left and upper right corners from their anchors. Both
  // horizontal anchors are at the left edge, so the width is 30 - 10 = 20. Vertically the window
  // is stretched, from 20 to 1080 - 40 = 1040.
  element.SetOffsets({10, 20}, {30, -40});
  EXPECT_EQ(element.OffsetMax(), (Vec2{30, -40}));
  EXPECT_THAT(&window, IsAt(10, 20, 20, 1020));
}

TEST(Layout, SupportsReparenting) {
  UiStage stage;
  Object& shown = stage.Show(
      "Element: {}\n/A: {left: 0, size: 100, /Moved: {left: 10, bottom: 10, size: 20}}\n/B: {right: 0, size: 400}");
  Object& moved = *shown.Find("A/Moved");
  stage.Frame();
  // B spans 1520 to 1920 horizontally and 340 to 740 vertically, so offsets of 10 put the element
  // at 1530, 350.
  moved.SetParent(shown.Find("B"), Keep::Local);  // keeps its offsets from the edges
  stage.Frame();
  EXPECT_THAT(&moved, IsAt(1530, 350, 20, 20));
  // Now the offsets have to change instead, so that the element stays where it is on the screen.
  moved.SetParent(shown.Find("A"), Keep::World);
  stage.Frame();
  EXPECT_THAT(&moved, IsAt(1530, 350, 20, 20));
}

TEST(Layout, MeasuresInactiveElements) {
  UiStage stage;
  const Object& shown = stage.Show(R"(
Element: {}
/Window: {active: false, width: 50%, top: 0, column: 10, /Line $i: {repeat: 3, height: 40, width: 100%}}
/Row: {left: 0, row: 0, /Off: {active: false, size: [70, 30]}}
)");
  // Half of 1920 is 960, and three lines with two gaps are 3 * 40 + 2 * 10 = 140 high. Code can
  // thus read the size of a window before showing it.
  EXPECT_EQ(shown.Find("Window")->Get<Element>()->Size(), (Vec2{960, 140}));
  EXPECT_EQ(shown.Find("Window/Line 2")->Get<Element>()->Size(), (Vec2{960, 40}));
  EXPECT_EQ(shown.Find("Row/Off")->Get<Element>()->Size(), (Vec2{70, 30}));
}

}  // namespace
}  // namespace engine
