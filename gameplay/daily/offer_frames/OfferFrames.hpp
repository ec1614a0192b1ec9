#pragma once
#include "framework/screens/PanelModule.hpp"

// Three screens without contents of their own. No code opens them, but the popup table can.
namespace gameplay {

class OfferFramePanel : public framework::PanelBase {
 public:
  explicit OfferFramePanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override {
    OnClick(closeButton, [this] { Module.OnCloseClick(); });
  }

 private:
  Bound<engine::Button> closeButton{this, "MiddleWindow/Root_CavasGroup/TopTitle/Close_Button"};
};

class RestoreAdsRewardModule : public framework::PanelModule<OfferFramePanel> {};
class SixStageModule : public framework::PanelModule<OfferFramePanel> {};
class ThreeStageModule : public framework::PanelModule<OfferFramePanel> {};

}  // namespace gameplay
