#pragma once
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// Asks for consent to the privacy policy and the terms, once. Agreeing leads to the splash; disagreeing quits.
class PrivacyPolicyPanel : public framework::PanelBase {
 public:
  explicit PrivacyPolicyPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.animationType = framework::PanelAnimationType::ZoomOut, .needBlackMask = true}) {}
  void Awake() override;
  void Update(float deltaTime) override;

 private:
  void OnAcceptClick();

  Bound<engine::Object> content{this, "Window/Content"};
  Bound<engine::Button> privacyButton{this, "Window/Content/MiddleButtons/Privacy_Button"};
  Bound<engine::Button> termOfServiceButton{this, "Window/Content/MiddleButtons/TermOfService_Button"};
  Bound<engine::Button> disagreeButton{this, "Window/Content/Bottom/Disagree_Button"};
  Bound<engine::Button> agreeButton{this, "Window/Content/Bottom/Agree_Button"};
};

class PrivacyPolicyModule : public framework::PanelModule<PrivacyPolicyPanel> {
 public:
  static void OnPrivacyPolicyClick();
  static void OnTermOfUseClick();

  // The game doesn't use this yet.
  static void OnEulaClick();  ///< the template has no button for it
};

}  // namespace gameplay
