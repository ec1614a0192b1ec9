#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/PanelModule.hpp"

namespace framework {

/// Base of warnings and dialogs: a modal window with a title, a text and a confirm button.
class PopupWindow : public PanelBase {
 public:
  explicit PopupWindow(UIModuleBase& module)
      : PanelBase(module, {.panelLayer = PanelLayer::DialogLayer,
                           .animationType = PanelAnimationType::ZoomOut,
                           .needBlackMask = true,
                           .needBlurMask = true}) {}

 protected:
  void Show(const std::string& title, const std::string& content, const std::string& confirm);
  /// A click runs the callback and closes this window only.
  void BindAnswer(engine::Button& button, Callback answer);

  Bound<engine::Button> closeButton{this, "Window/Content/Image_Background/Close_Button"};  ///< unused and hidden
  Bound<engine::Text> titleText{this, "Window/Content/Image_Background/Title_Text"};
  Bound<engine::Text> contentText{this, "Window/Content/Image_Background/Content_Text"};
  Bound<engine::Button> comfirmButton{this, "Window/Content/Bottom/Comfirm_Button"};
  Bound<engine::Text> confirmText{this, "Window/Content/Bottom/Comfirm_Button/Confirm_Text"};
};

class PopupWarningPanel : public PopupWindow {
 public:
  using PopupWindow::PopupWindow;
  void OnPanelReadyToOpen(const MessageParams& parameters) override;
};

class PopupDialogPanel : public PopupWindow {
 public:
  using PopupWindow::PopupWindow;
  void OnPanelReadyToOpen(const MessageParams& parameters) override;

 private:
  Bound<engine::Button> cancelButton{this, "Window/Content/Bottom/Cancel_Button"};
  Bound<engine::Text> cancelText{this, "Window/Content/Bottom/Cancel_Button/Cancel_Text"};
};

/// Each request stacks a new window on those still open. A close message closes the newest.
class PopupWarningModule : public PanelModule<PopupWarningPanel> {
 public:
  void Update(float /*deltaTime*/) override { isPanelOpen_ = isPanelOpen_ && HasPanel(); }  ///< it closes itself
  void OpenPanel(const MessageParams& parameters) override;
};

class PopupDialogModule : public PanelModule<PopupDialogPanel> {
 public:
  void OpenPanel(const MessageParams& parameters) override;
};

}  // namespace framework
