/*
 * Turns each popup request into a read-only record and sends it as a message, whose id selects the
 * panel that will show it. The callers' callbacks travel inside the record, so this code neither
 * creates a window nor runs an answer. Texts are logged first, even for a notification that is
 * then suppressed.
 */
#include "framework/popups/PopupMessageManager.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

template <class Info>
static void Show(std::string_view id, Info info) {
  // The receivers ask GetData for exactly this pointer-to-const type, so the conversion happens
  // here. Shared ownership lets a dialog's button handlers keep the record after the message is
  // gone.
  Send(id, std::shared_ptr<const Info>(std::make_shared<Info>(std::move(info))));
}

void PopupMessageManager::ShowTip(const std::string& content, TipPosition position, float duration) {
  LogUtils::Blue(content);
  // The record's fields are in another order than the parameters: position, duration, content.
  Show(PanelMessageID::PopupTipPanel_Open, PopupTipInfo{position, duration, content});
}

void PopupMessageManager::ShowWarning(const std::string& title, const std::string& content, Callback callback,
                                      const std::string& confirm) {
  LogUtils::Blue(title, content);
  Show(PanelMessageID::PopupWarningPanel_Open, PopupWarningInfo{title, content, std::move(callback), confirm});
}

void PopupMessageManager::ShowDialog(const std::string& title, const std::string& content, BoolCallback callback,
                                     const std::string& confirm, const std::string& cancel) {
  LogUtils::Blue(title, content);
  Show(PanelMessageID::PopupDialogPanel_Open, PopupDialogInfo{title, content, std::move(callback), confirm, cancel});
}

void PopupMessageManager::ShowFloatNotification(FloatNotificationType type, const std::string& title,
                                                const std::string& content, Callback positive,
                                                const std::string& positiveText, Callback negative) {
  LogUtils::Blue(title, content);
  // The notification is dropped, not queued, and neither of its callbacks will run.
  if (!IsNotificationNeeded(type)) return LogUtils::Yellow("好友界面已打开，不显示聊天相关通知");
  Show(GamePlayMessageID::ShowFloatNotification,
       FloatNotificationInfo{type, title, content, std::move(positive), std::move(negative), positiveText});
}

bool PopupMessageManager::IsNotificationNeeded(FloatNotificationType type) {
  // The module manager is asked only for chat messages; other types pass at once.
  return type != FloatNotificationType::NewChatMesssage ||
         !UIModuleManager::Instance().IsUIModuleOpened<gameplay::FriendModule>();
}

bool PopupMessageManager::IsWindowOpen() const {
  // Warnings and dialogs share this layer, so one check covers both.
  return !UICanvasManager::Instance().GetPanelLayer(PanelLayer::DialogLayer).Children().empty();
}

}  // namespace framework
