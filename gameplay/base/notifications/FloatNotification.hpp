#pragma once
#include <deque>

#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

class FloatNotificationModule;

/// A banner at the top of the screen for a friend request, a chat line or a mail. It closes itself after 4 s.
class FloatNotificationPanel : public framework::PanelBase {
 public:
  explicit FloatNotificationPanel(FloatNotificationModule& module);
  void OnPanelReadyToOpen(const MessageParams& parameters) override;

 private:
  void Dismiss(const Callback& callback);

  FloatNotificationModule& module_;
#define NOTIFICATION_ROW "TopWindow/Root/NotificationItem/HorizontalLayout/"
  Bound<engine::Image> iconImage{this, NOTIFICATION_ROW "Icon/Icon_Image"};
  Bound<engine::Text> titleText{this, NOTIFICATION_ROW "ContentVerticalLayout/Title_Text"};
  Bound<engine::Text> contentText{this, NOTIFICATION_ROW "ContentVerticalLayout/Content_Text"};
  Bound<engine::Object> positiveRoot{this, NOTIFICATION_ROW "PositiveRoot_Transform"};
  Bound<engine::Button> positiveButton{this, NOTIFICATION_ROW "PositiveRoot_Transform/Positive_Button"};
  Bound<engine::Text> positiveText{this, NOTIFICATION_ROW "PositiveRoot_Transform/Positive_Button/Positive_Text"};
  Bound<engine::Object> negativeRoot{this, NOTIFICATION_ROW "NegativeRoot_Transform"};
  Bound<engine::Button> negativeButton{this, NOTIFICATION_ROW "NegativeRoot_Transform/Negative_Button"};
#undef NOTIFICATION_ROW
};

/// Shows queued notifications one after another. Their buttons open screens, so during races, behind popups and while
/// something loads they wait; one that is on the screen by then returns to the queue.
class FloatNotificationModule : public framework::PanelModule<FloatNotificationPanel, FloatNotificationModule> {
 public:
  using Info = std::shared_ptr<const framework::FloatNotificationInfo>;

  void AddListener() override;
  void Update(float deltaTime) override;
  void OpenPanel(const framework::MessageParams& parameters) override;
  void CloseAndLoadNextNotification();

  Info CurrentNotificationInfo;

 private:
  void OnShowFloatNotification(const framework::MessageParams& parameters);

  std::deque<Info> floatNotificationInfos_;
  engine::Playing gap_;  ///< runs while the previous banner slides out
};

}  // namespace gameplay
