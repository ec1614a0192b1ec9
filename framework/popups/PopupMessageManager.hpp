#pragma once
#include <string>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

enum class TipPosition { Top = 0, Middle, Bottom };
enum class FloatNotificationType { AddFriendRequest = 0, NewChatMesssage, NewMail };

struct PopupTipInfo {
  TipPosition Position = TipPosition::Top;
  float Duration = 0;  ///< s at full opacity
  std::string Content;
};
struct PopupWarningInfo {
  std::string Title;
  std::string Content;
  Callback CallBack;
  std::string ComfirmButtonText;
};
struct PopupDialogInfo {
  std::string Title;
  std::string Content;
  BoolCallback CallBack;  ///< true: confirmed
  std::string ComfirmButtonText;
  std::string CancelButtonText;
};
struct FloatNotificationInfo {
  FloatNotificationType NotificationType = FloatNotificationType::AddFriendRequest;
  std::string Title;
  std::string Content;
  Callback PositiveCallBack;
  Callback NegativeCallBack;
  std::string PositiveButtonText;
};

/// Popups: a tip (toast) fades out by itself and is replaced by the next; warnings and dialogs are modal and stack up.
/// Their messages carry shared records: `GetData<std::shared_ptr<const PopupTipInfo>>(0)`. Panels and entities wrap
/// their callbacks in WhileAlive.
class PopupMessageManager : public ManagerSingleton<PopupMessageManager> {
 public:
  void ShowTip(const std::string& content, TipPosition position = TipPosition::Top, float duration = 2.5f);
  void ShowWarning(const std::string& title, const std::string& content, Callback callback = {},
                   const std::string& confirm = "CONFIRM");
  void ShowDialog(const std::string& title, const std::string& content, BoolCallback callback = {},
                  const std::string& confirm = "CONFIRM", const std::string& cancel = "CANCEL");
  void ShowFloatNotification(FloatNotificationType type, const std::string& title, const std::string& content,
                             Callback positive = {}, const std::string& positiveText = "CONFIRM",
                             Callback negative = {});
  /// False for chat while the friends window, which shows the lines themselves, is open.
  static bool IsNotificationNeeded(FloatNotificationType type);
  bool IsWindowOpen() const;  ///< a warning or dialog waits for its answer
};

}  // namespace framework
