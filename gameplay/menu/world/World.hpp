#pragma once
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The first tab of the main menu: one tile for each way of racing.
class WorldPanel : public framework::PanelBase {
 public:
  explicit WorldPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override;

 private:
#define TILES "BottomWindow/Scroll View/Viewport/Content_VerticalLayoutGroup/"
  Bound<engine::Button> quickRaceButton{this, TILES "FirstLine_HorizontalLayout/QuickRace_Button"};
  Bound<engine::Button> storyRaceButton{this, TILES "FirstLine_HorizontalLayout/StoryRace_Button"};
  Bound<engine::Button> rivalsButton{this, TILES "FirstLine_HorizontalLayout/Rivals_Button"};
  Bound<engine::Button> testSceneButton{this, TILES "FirstLine_HorizontalLayout/TestScene_Button"};
  Bound<engine::Button> curcuitRaceButton{this, TILES "SecondLine_HorizontalLayout/CurcuitRace_Button"};
  Bound<engine::Button> dragRaceButton{this, TILES "SecondLine_HorizontalLayout/DragRace_Button"};
#undef TILES
};

class WorldModule : public framework::PanelModule<WorldPanel> {};

}  // namespace gameplay
