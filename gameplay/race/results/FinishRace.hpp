#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The banner at the finish: first the position, then the time or speed. It plays once and closes itself.
class FinishRacePanel : public framework::PanelBase {
 public:
  explicit FinishRacePanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override;

 private:
  void SetTexts();

  Bound<engine::CanvasGroup> finishInCanvasGroup{this, "FinishIn_CanvasGroup"};
  Bound<engine::Text> finishText{this, "FinishIn_CanvasGroup/Finish_Text"};
  Bound<engine::Text> finishInText{this, "FinishIn_CanvasGroup/FinishIn_Text"};
  Bound<engine::CanvasGroup> lapInfoCanvasGroup{this, "LapInfo_CanvasGroup"};
  Bound<engine::Text> lapInfoTitleText{this, "LapInfo_CanvasGroup/LapInfoTitle_Text"};
  Bound<engine::Text> lapInfoContentText{this, "LapInfo_CanvasGroup/LapInfoContent_Text"};
};

class FinishRaceModule : public framework::PanelModule<FinishRacePanel> {};

}  // namespace gameplay
