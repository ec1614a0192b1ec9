#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/launch/GameLaunchManager.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/account/session/SystemProxy.hpp"

namespace gameplay {

/// A line with the version above every screen of an unfinished release.
class EarlyAccessPanel : public framework::PanelBase {
 public:
  explicit EarlyAccessPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::LoadingLayer,
                           .animationType = framework::PanelAnimationType::None}) {}
  void Start() override { RefreshPanel({}); }
  void RefreshPanel(const MessageParams& /*parameters*/) override {
    earlyAccessText->text = "EARLY ACCESS " + framework::GetVersionDisplay();
  }

 private:
  Bound<engine::Text> earlyAccessText{this, "EarlyAccess_Text"};
};

/// The banner gives way to a maintenance announcement for the rest of the run.
class EarlyAccessModule : public framework::PanelModule<EarlyAccessPanel> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override {
    if (ServerMaintenanceProxy::Instance().ServerMaintenanceStartTime == 0) PanelModule::OpenPanel(parameters);
  }
};

}  // namespace gameplay
