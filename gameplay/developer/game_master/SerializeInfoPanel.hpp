#pragma once
#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// Shows a long text with a copy button. The parameters of its open message are the title and the text.
class SerializeInfoPanel : public framework::PanelBase {
 public:
  explicit SerializeInfoPanel(framework::UIModuleBase& module);
  void Awake() override;
  void OnPanelReadyToOpen(const framework::MessageParams& parameters) override;

 private:
  void OnCopyClick();

  Bound<engine::Button> copyButton{this, "BottomWindow/TitleGroup/Copy_Button"};
  Bound<engine::Button> closeButton{this, "BottomWindow/TitleGroup/Close_Button"};
  Bound<engine::Text> titleText{this, "BottomWindow/TitleGroup/Title_Text"};
  Bound<engine::ScrollView> scrollView{this, "BottomWindow/LeftGMGridLayout/Scroll View"};
  Bound<engine::Text> contentText{this, "BottomWindow/LeftGMGridLayout/Scroll View/Viewport/Conrent/Content_Text"};
};

class SerializeInfoModule : public framework::PanelModule<SerializeInfoPanel> {};

}  // namespace gameplay
