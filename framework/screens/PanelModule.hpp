#pragma once
#include "framework/screens/PanelBase.hpp"

namespace framework {

/// The default module of a screen: `class StoreModule : public PanelModule<StorePanel> {};`. If the panel needs the
/// module's own type, pass it second: `PanelModule<StorePanel, StoreModule>`.
template <class Panel, class Self = UIModuleBase>
class PanelModule : public UIModuleBase {
 public:
  void OpenPanel(const MessageParams& parameters) override {
    if (!HasPanel()) panel = std::make_shared<Panel>(static_cast<Self&>(*this));
    std::shared_ptr(panel)->OpenPanel(parameters);  // a copy: its hooks may reset `panel`
    isPanelOpen_ = HasPanel();
  }
  void HidePanel(const MessageParams& parameters) override {
    if (HasPanel()) panel->HidePanel(parameters);
    isPanelOpen_ = false;
  }
  void ClosePanel(const MessageParams& parameters) override {
    isPanelOpen_ = false;
    if (const std::shared_ptr<Panel> closing = std::exchange(panel, nullptr)) closing->ClosePanel(parameters);
  }
  void RefreshPanel(const MessageParams& parameters) override {
    if (HasPanel()) panel->RefreshPanel(parameters);
  }
  void Update(float deltaTime) override {
    if (HasPanel()) panel->Update(deltaTime);
  }
  void UpdatePerSecond() override {
    if (HasPanel()) panel->UpdatePerSecond();
  }
  std::shared_ptr<PanelBase> MakePanel() override { return std::make_shared<Panel>(static_cast<Self&>(*this)); }

 protected:
  /// True for an open or hidden panel. A panel may close itself without telling its module.
  bool HasPanel() const { return panel && panel->IsOnCanvas(); }

  std::shared_ptr<Panel> panel;
};

}  // namespace framework
