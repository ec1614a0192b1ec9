/*
 * Declares the tip's panel, which lays out, places and times the text, and the module that checks
 * a request before opening it.
 */
#pragma once
#include "engine/ui/elements/LayoutElement.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/PanelModule.hpp"

namespace framework {

/// A toast: a line of text that fades out by itself.
class PopupTipPanel : public PanelBase {
 public:
  explicit PopupTipPanel(UIModuleBase& module);
  void OnPanelReadyToOpen(const MessageParams& parameters) override;

 private:
  void Show(const std::string& content);  ///< wraps long texts
  void MoveTo(const engine::Element& marker);

  // The same node is bound twice: here for its opacity, below for its place and size.
  Bound<engine::CanvasGroup> root{this, "Window/Tip"};
  Bound<engine::Element> tipElement{this, "Window/Tip"};
  Bound<engine::Text> tipText{this, "Window/Tip/Tip_Text"};
  Bound<engine::LayoutElement> textLayout{this, "Window/Tip/Tip_Text"};
  // The three markers only lend their anchors and position to the tip.
  Bound<engine::Element> top{this, "Top"};
  Bound<engine::Element> middle{this, "Middle"};
  Bound<engine::Element> bottom{this, "Bottom"};
  // Kept so that the next tip can stop this one's fade.
  engine::Playing tipSequence_;
};

class PopupTipModule : public PanelModule<PopupTipPanel> {
 public:
  void OpenPanel(const MessageParams& parameters) override;
};

}  // namespace framework
