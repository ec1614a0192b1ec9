#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

// The small screens of a race.
namespace gameplay {

/// Announces a new lap for two seconds. The text is the first parameter of its open message.
class NewLapHintPanel : public framework::PanelBase {
 public:
  explicit NewLapHintPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void OnPanelReadyToOpen(const MessageParams& parameters) override;

 private:
  Bound<engine::Text> lapHintText{this, "TopWindow/Root_CanvasGroup/LapHint_Text"};
};

class NewLapHintModule : public framework::PanelModule<NewLapHintPanel> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;  ///< not without a text
};

/// All that is left while the HUD is hidden: a button that fades out, and brings the HUD back even then.
class HUDHidingPanel : public framework::PanelBase {
 public:
  explicit HUDHidingPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override;

 private:
  Bound<engine::CanvasGroup> rootCanvasGroup{this, "TopWindow/Root_CanvasGroup"};
  Bound<engine::Button> reOpenRacingUIButton{this, "TopWindow/Root_CanvasGroup/ReOpenRacingUI_Button"};
};

class HUDHidingModule : public framework::PanelModule<HUDHidingPanel> {};

/// A frame that nothing opens: race control has a wrong-way warning of its own.
class WrongWayPanel : public framework::PanelBase {
 public:
  explicit WrongWayPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}

 private:
  Bound<engine::Text> tipText{this, "TopWindow/Root_CanvasGroup/Tip_Text"};
};

class WrongWayModule : public framework::PanelModule<WrongWayPanel> {};

/// A frame that nothing opens: achievements aren't announced during a race.
class HUDAchievementPanel : public framework::PanelBase {
 public:
  explicit HUDAchievementPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}

 private:
  Bound<engine::Text> titleText{this, "TopWindow/Root/Title_Text"};
  Bound<engine::Text> contentText{this, "TopWindow/Root/Content_Text"};
};

class HUDAchievementModule : public framework::PanelModule<HUDAchievementPanel> {};

}  // namespace gameplay
