#pragma once
#include "engine/ui/Element.hpp"

/// Questions about the screen's shape, and the canvas that follows it.
namespace framework::ScreenUtils {

bool IsPortrait();
bool IsFullScreen();    ///< wider than 16:9, as phones with notches are
bool IsSquareScreen();  ///< tablet-shaped, as AdptiveCanvas found
void SetIsSquareScreen(bool square);
void AdptiveCanvas(engine::Object& canvas);  ///< sets the reference size and match for the screen's shape

bool IsUIInsideOfScreen(const engine::Element& element);
bool IsUIInsideOf80PercentScreen(const engine::Element& element);
void CaptureScreenShotGameView(const std::string& fileName = "");  ///< into "ScreenShots" in the data folder

void SetScreenSleepTimeForRace();  ///< 10 minutes
void SetScreenSleepTimeForIdle();  ///< 1 minute

}  // namespace framework::ScreenUtils
