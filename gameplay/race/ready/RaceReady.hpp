#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

class RaceReadyModule;

/// The countdown before a race, one number for each lamp of the start lights. It closes itself.
class RaceReadyPanel : public framework::PanelBase {
 public:
  explicit RaceReadyPanel(RaceReadyModule& module);
  void Awake() override;
  void RefreshPanel(const framework::MessageParams& parameters) override;  ///< the lights' new status

 private:
  framework::UIModuleBase& module_;
  Bound<engine::Element> countdown{this, "MiddleWindow/CountingDown_Transform_Animation"};
  Bound<engine::Text> numberText{this, "MiddleWindow/CountingDown_Transform_Animation/Number_Text"};
  Bound<engine::Button> raceStartButton{
      this, "BottomWindow/MainButton_HorizontalLayoutGroup/Left_VerticalLayoutGroup/RaceStart_Button"};
};

class RaceReadyModule : public framework::PanelModule<RaceReadyPanel, RaceReadyModule> {
 public:
  void RefreshPanel(const framework::MessageParams& parameters) override;  ///< opens it, too
};

}  // namespace gameplay
