#pragma once
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The still picture behind the login screens and the main menu.
class BackgroundPanel : public framework::PanelBase {
 public:
  explicit BackgroundPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::MainLayer}) {}
};

class BackgroundModule : public framework::PanelModule<BackgroundPanel> {};

}  // namespace gameplay
