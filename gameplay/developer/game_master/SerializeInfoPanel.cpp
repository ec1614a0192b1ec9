/*
 * Fills a pop-up with the title and text from its open message, and copies the shown text to the
 * clipboard on request. Awake wires the two buttons, and a later opening replaces both texts. The
 * scroll view is stopped before its content moves, so leftover scrolling can't shift it.
 */
#include "gameplay/developer/game_master/SerializeInfoPanel.hpp"

#include "engine/render/Display.hpp"
#include "framework/utils/LogUtils.hpp"

namespace gameplay {

SerializeInfoPanel::SerializeInfoPanel(framework::UIModuleBase& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::GMLayer}) {}

void SerializeInfoPanel::Awake() {
  OnClick(copyButton, [this] { OnCopyClick(); });
  OnClick(closeButton, [this] { Module.ClosePanel({}); });
}

void SerializeInfoPanel::OnPanelReadyToOpen(const framework::MessageParams& parameters) {
  titleText->text = parameters.GetData<std::string>(0);
  contentText->text = parameters.GetData<std::string>(1);
  scrollView->Stop();
  scrollView->Content()->SetAnchoredPosition({});  // a new text is read from its top
}

void SerializeInfoPanel::OnCopyClick() {
  framework::LogUtils::Lime("已复制到剪切板");
  framework::GameWorld().Get<engine::Display>().SetClipboard(contentText->text);
}

}  // namespace gameplay
