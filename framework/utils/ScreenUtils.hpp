#pragma once
#include "engine/ui/elements/Element.hpp"

/// Screen orientation and aspect-ratio queries, canvas scaling and the sleep timeout.
namespace framework::ScreenUtils {

bool IsPortrait();
bool IsFullScreen();                         ///< wider than 16:9, as phones with notches are
void AdptiveCanvas(engine::Object& canvas);  ///< picks the reference resolution for the aspect ratio

// The game doesn't use these yet.
bool IsSquareScreen();  ///< tablet-shaped, as AdptiveCanvas found
bool IsUIInsideOfScreen(const engine::Element& element);
bool IsUIInsideOf80PercentScreen(const engine::Element& element);
void CaptureScreenShotGameView(const std::string& fileName = "");  ///< into "ScreenShots" in the data folder
void SetScreenSleepTimeForRace();                                  ///< 10 minutes
void SetScreenSleepTimeForIdle();                                  ///< 1 minute

}  // namespace framework::ScreenUtils
