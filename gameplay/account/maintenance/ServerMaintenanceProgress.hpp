#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// Counts down the last five minutes before announced maintenance, above every screen. It runs in real time, so it goes
/// on in a paused race, and closes itself when the time has come.
class ServerMaintenanceProgressPanel : public framework::PanelBase {
 public:
  explicit ServerMaintenanceProgressPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::ServerMaintenance}) {}
  void Awake() override;
  void Update(float deltaTime) override;

 private:
  void BeginCountdown();
  void ShowTimeLeft();
  void ShowDialog(bool shown);

  float startRemainTimeGap_ = 0;  ///< s that the full bar stands for
  float remainTimer_ = 0;
  engine::Vec2 dialogPosition_;
#define ROOT "TopWindow/Root_CanvasGroup"
  Bound<engine::CanvasGroup> root{this, ROOT};
  Bound<engine::Text> timerSmallText{this, ROOT "/AlwaysOn_Transform/TimerSmall_Text"};
  Bound<engine::Image> fillImage{this, ROOT "/AlwaysOn_Transform/Background/Fill_Image"};
  Bound<engine::Element> dialog{this, ROOT "/Dialog_Transform"};
  Bound<engine::Text> timerBigText{this, ROOT "/Dialog_Transform/Image_Background/TimerBig_Text"};
  Bound<engine::Button> confirmButton{this, ROOT "/Dialog_Transform/Image_Background/Confirm_Button"};
#undef ROOT
};

class ServerMaintenanceProgressModule : public framework::PanelModule<ServerMaintenanceProgressPanel> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;
};

}  // namespace gameplay
