/*
 * Fills warning and dialog windows from their message records and connects the buttons to the
 * callers' callbacks. The modules reject a missing record, let go of the previous window and then
 * open a new one. A click on an answer runs the callback first and closes its window afterwards.
 */
#include "framework/popups/PopupWindow.hpp"

#include "framework/utils/LogUtils.hpp"

namespace framework {

void PopupWindow::Show(const std::string& title, const std::string& content, const std::string& confirm) {
  titleText->text = title;
  contentText->text = content;
  confirmText->text = confirm;
}

void PopupWindow::BindAnswer(engine::Button& button, Callback answer) {
  OnClick(button, [this, answer = std::move(answer)] {
    // Callbacks are optional, and the window closes even without one.
    if (answer) answer();
    ClosePanel();
  });
}

void PopupWarningPanel::OnPanelReadyToOpen(const MessageParams& parameters) {
  const auto info = parameters.GetData<std::shared_ptr<const PopupWarningInfo>>(0);
  Show(info->Title, info->Content, info->ComfirmButtonText);
  BindAnswer(*comfirmButton, info->CallBack);
}

void PopupDialogPanel::OnPanelReadyToOpen(const MessageParams& parameters) {
  const auto info = parameters.GetData<std::shared_ptr<const PopupDialogInfo>>(0);
  Show(info->Title, info->Content, info->ComfirmButtonText);
  cancelText->text = info->CancelButtonText;
  // Makes one handler for each button from the same record. Each handler holds a share of it, so
  // the callback outlives the message that brought it.
  const auto answer = [info](bool confirmed) {
    return [info, confirmed] {
      if (info->CallBack) info->CallBack(confirmed);
    };
  };
  BindAnswer(*comfirmButton, answer(true));
  BindAnswer(*cancelButton, answer(false));
}

void PopupWarningModule::OpenPanel(const MessageParams& parameters) {
  if (!parameters.GetData<std::shared_ptr<const PopupWarningInfo>>(0))
    return LogUtils::Plain<engine::LogLevel::Warning>("[PopupWarningModule] OnShowWarning() WarningInfo == null");
  // Lets go of the last window so that this request doesn't reuse it and overwrite a question
  // still waiting for its answer.
  panel.reset();
  PanelModule::OpenPanel(parameters);
}

void PopupDialogModule::OpenPanel(const MessageParams& parameters) {
  if (!parameters.GetData<std::shared_ptr<const PopupDialogInfo>>(0))
    return LogUtils::Plain<engine::LogLevel::Warning>("[PopupDialogModule] OnShowDialog() DialogInfo == null");
  panel.reset();
  PanelModule::OpenPanel(parameters);
}

}  // namespace framework
