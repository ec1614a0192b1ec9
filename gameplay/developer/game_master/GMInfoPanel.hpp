#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The status line of debug mode: scene, user, server, versions and time. A tap hides or shows it.
class GMInfoPanel : public framework::PanelBase {
 public:
  explicit GMInfoPanel(framework::UIModuleBase& module);
  void Awake() override;
  void Update(float deltaTime) override;

 private:
  std::string StatusLine() const;

  std::string appVersion_;
  Bound<engine::CanvasGroup> infoRoot{this, "BottomWindow/InfoRoot_CanvasGroup"};
  Bound<engine::Button> toggleButton{this, "BottomWindow/InfoRoot_CanvasGroup/DisplayRoot/CopyUserID_Button"};
  Bound<engine::Text> infoText{this, "BottomWindow/InfoRoot_CanvasGroup/DisplayRoot/GMInfo_Text"};
};

class GMInfoModule : public framework::PanelModule<GMInfoPanel> {};

}  // namespace gameplay
