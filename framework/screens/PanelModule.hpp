#pragma once
#include "framework/screens/PanelBase.hpp"

namespace framework {

/// The usual module of a screen: `class StoreModule : public PanelModule<StorePanel> {};`. Give the panel the module's
/// own class as the second type when it needs it: `PanelModule<StorePanel, StoreModule>`.
template <class Panel, class Self = UIModuleBase>
class PanelModule : public UIModuleBase {
 public:
  void OpenPanel(const MessageParams& parameters) override {
    if (!panel) panel = std::make_shared<Panel>(static_cast<Self&>(*this));
    std::shared_ptr(panel)->OpenPanel(parameters);
    isPanelOpen_ = true;
  }
  void HidePanel(const MessageParams& parameters) override {
    if (panel) std::shared_ptr(panel)->HidePanel(parameters);
    isPanelOpen_ = false;
  }
  void ClosePanel(const MessageParams& parameters) override {
    isPanelOpen_ = false;
    if (const std::shared_ptr<Panel> closing = std::exchange(panel, nullptr)) closing->ClosePanel(parameters);
  }
  void RefreshPanel(const MessageParams& parameters) override {
    if (panel) std::shared_ptr(panel)->RefreshPanel(parameters);
  }
  std::shared_ptr<PanelBase> MakePanel() override { return std::make_shared<Panel>(static_cast<Self&>(*this)); }

 protected:
  std::shared_ptr<Panel> panel;
};

}  // namespace framework
