#pragma once
#include "engine/ui/elements/SceneText.hpp"
#include "framework/screens/EntityBase.hpp"

namespace gameplay {

/// The display on the gantry over the finish line: first the countdown, then what the next crossing means.
class FinishLineTriggerObject : public framework::EntityBase {
 public:
  FinishLineTriggerObject();
  void SetDisplay(const std::string& text) { bannerText->text = text; }
  void OnPlayerIncrementalLap();  ///< also announces the new lap on the screen
  void EndCountdown();            ///< the display goes on to the laps, even if the player doesn't cross the line

 private:
  void DelayRefreshDisplay(float seconds);
  void RefreshLapDisplay();

  Bound<engine::SceneText> bannerText{this, "FinishBanner_Transform/Text"};
};

}  // namespace gameplay
