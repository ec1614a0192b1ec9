#pragma once
#include "engine/ui/Text.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/PanelModule.hpp"

namespace framework {

class PopupTipModule;

/// A line of text that fades away by itself.
class PopupTipPanel : public PanelBase {
 public:
  explicit PopupTipPanel(PopupTipModule& module);
  void Awake() override { root->hitTest = false; }
  void OnPanelReadyToOpen(const MessageParams& parameters) override;

 private:
  Bound<engine::CanvasGroup> root{this, "Window/Tip"};
  Bound<engine::Element> place{this, "Window/Tip"};
  Bound<engine::Text> tipText{this, "Window/Tip/Tip_Text"};
  Bound<engine::Element> top{this, "Top"}, middle{this, "Middle"}, bottom{this, "Bottom"};
  engine::Playing tipSequence_;
};

class PopupTipModule : public PanelModule<PopupTipPanel, PopupTipModule> {
 public:
  void OpenPanel(const MessageParams& parameters) override;
};

}  // namespace framework
