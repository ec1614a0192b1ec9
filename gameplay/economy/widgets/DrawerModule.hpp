#pragma once
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// A module whose screen replaces the currency bar. The bar counts requests, so they are sent only when the panel
/// really comes or goes.
template <class Panel, class Self = framework::UIModuleBase>
class DrawerModule : public framework::PanelModule<Panel, Self> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override {
    if (!std::exchange(hidesBar_, true)) framework::Send(framework::PanelMessageID::PropertyPanel_Close);
    framework::PanelModule<Panel, Self>::OpenPanel(parameters);
  }
  void ClosePanel(const framework::MessageParams& parameters) override {
    if (std::exchange(hidesBar_, false)) framework::Send(framework::PanelMessageID::PropertyPanel_Open);
    framework::PanelModule<Panel, Self>::ClosePanel(parameters);
  }

 private:
  bool hidesBar_ = false;
};

}  // namespace gameplay
