#pragma once
#include "engine/ui/LayoutElement.hpp"
#include "engine/ui/Text.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/PanelModule.hpp"

namespace framework {

/// A line of text that fades away by itself.
class PopupTipPanel : public PanelBase {
 public:
  explicit PopupTipPanel(UIModuleBase& module);
  void OnPanelReadyToOpen(const MessageParams& parameters) override;

 private:
  void Show(const std::string& content);  ///< in several lines when it is long
  void MoveTo(const engine::Element& marker);

  Bound<engine::CanvasGroup> root{this, "Window/Tip"};
  Bound<engine::Element> place{this, "Window/Tip"};
  Bound<engine::Text> tipText{this, "Window/Tip/Tip_Text"};
  Bound<engine::LayoutElement> textRoom{this, "Window/Tip/Tip_Text"};
  Bound<engine::Element> top{this, "Top"}, middle{this, "Middle"}, bottom{this, "Bottom"};
  engine::Playing tipSequence_;
};

class PopupTipModule : public PanelModule<PopupTipPanel> {
 public:
  void OpenPanel(const MessageParams& parameters) override;
};

}  // namespace framework
