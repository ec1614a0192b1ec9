/*
 * Answers questions about the screen's shape, fits canvases to it and passes sleep timeouts to the
 * display. Orientation and width are worked out from the current size at each call. The tablet
 * answer is instead stored by the last canvas adaptation, and is false until there has been one.
 */
#include "framework/utils/ScreenUtils.hpp"

#include "engine/core/DateFormat.hpp"
#include "engine/render/Display.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/elements/Canvas.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/GameWorld.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework::ScreenUtils {

namespace {

constexpr float kStandardAspect = 1.7777778f;  // 16:9
constexpr float kTabletReferenceHeight = 1536;
constexpr float kRaceSleepTimeout = 600;  // s
constexpr float kIdleSleepTimeout = 60;   // s

bool isSquareScreen = false;

engine::Vec2 Size() {
  return engine::Screen::Of(GameWorld()).size;
}

bool IsBetween(const engine::Element& element, float from, float to) {
  const engine::Canvas* canvas = element.FindCanvas();
  const float middle = element.GetObject().Position().x;  // pixels
  // The element's size is in canvas units and its position in pixels, so the half width needs the
  // canvas scale. Only the horizontal extent counts. On a screen 1000 pixels wide, an element 80
  // wide at scale 2 and centred on 300 spans 220 to 380 and lies within 0.2 to 0.8.
  const float half = element.Size().x / 2 * (canvas ? canvas->Scale() : 1);
  return middle - half >= from * Size().x && middle + half <= to * Size().x;
}

}  // namespace

bool IsPortrait() {
  return Size().x < Size().y;
}

bool IsFullScreen() {
  const engine::Vec2 size = Size();
  // Longer side over shorter, so turning the device doesn't change the answer: 2400x1080 gives
  // 2.22 and passes, 1920x1200 gives 1.6 and doesn't.
  return std::max(size.x, size.y) / std::min(size.x, size.y) > kStandardAspect;
}

bool IsSquareScreen() {
  return isSquareScreen;
}

void AdptiveCanvas(engine::Object& object) {
  const engine::CanvasScale scale = engine::CanvasScale::For(Size());
  // The object must carry a canvas, as the result is used without a test.
  object.Get<engine::Canvas>()->Use(scale);
  // The shorter side of the chosen reference resolution marks the tablet one, whichever way the
  // screen is turned.
  isSquareScreen = std::min(scale.referenceSize.x, scale.referenceSize.y) == kTabletReferenceHeight;
  LogUtils::Plain("[ScreenUtils] Adapt() ", isSquareScreen ? "iPad屏幕" : "宽屏",
                  scale.match > 0 ? "，横屏" : "，竖屏");
}

bool IsUIInsideOfScreen(const engine::Element& element) {
  return IsBetween(element, 0, 1);
}
bool IsUIInsideOf80PercentScreen(const engine::Element& element) {
  return IsBetween(element, 0.2f, 0.8f);
}

void CaptureScreenShotGameView(const std::string& fileName) {
  const engine::DateTime now = TimeUtils::TimeStampToDateTimeUTC(TimeUtils::GetNowClientTimestamp());
  // Without a name the file is called after the UTC time, down to the second.
  const std::string name = fileName.empty() ? engine::FormatDateTime(now, "yyyyMMddHHmmss") : fileName;
  const std::filesystem::path file = AppConst::DataFolder / "ScreenShots" / (name + ".png");
  engine::WriteFile(file, GameWorld().Get<engine::Display>().Capture()->ToPng());
  LogUtils::Plain("[ScreenUtils] CaptureScreenShotGameView() ", file.parent_path().string());
}

void SetScreenSleepTimeForRace() {
  GameWorld().Get<engine::Display>().SetSleepTimeout(kRaceSleepTimeout);
}
void SetScreenSleepTimeForIdle() {
  GameWorld().Get<engine::Display>().SetSleepTimeout(kIdleSleepTimeout);
}

}  // namespace framework::ScreenUtils
