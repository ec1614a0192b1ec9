/*
 * Queues notifications from the message bus and shows them as banners, one at a time. A message
 * puts its entry at the back of the queue; OpenPanel moves the front one into
 * CurrentNotificationInfo when nothing is in the way, and the panel fills itself from there. A
 * button or the timer ends in CloseAndLoadNextNotification, which closes the banner and starts a
 * gap before the next. Update keeps checking both the queue and the banner on the screen.
 */
#include "gameplay/base/notifications/FloatNotification.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace gameplay {

namespace {

// The type's number is the index into kNames, so the names must keep the order of the enum, and a
// new type needs its name here.
engine::Asset<engine::Sprite> GetNotificationIconSprite(framework::FloatNotificationType type) {
  constexpr const char* kNames[] = {"AddFriendRequest", "NewChatMesssage", "NewMail"};
  return framework::ResourcesManager::Instance().LoadSprite(std::string("Sprites/FloatNotificationIcon/") +
                                                            kNames[static_cast<int>(type)]);
}

/// Cuts a long text down to about two lines.
std::string Shortened(const std::string& text) {
  constexpr int kMaxLength = 90;
  // Trimming with an empty ending gives back the same text only if nothing was cut, so the dots
  // appear only on a text that really lost its end.
  const bool fits = framework::StringUtils::GetTrimedText(text, kMaxLength, "") == text;
  return fits ? text : framework::StringUtils::GetTrimedText(text, kMaxLength, "...");
}

/// Whether a screen that opens now would come to the front, where the player can use it.
bool CanScreensComeToFront() {
  const framework::UIModuleManager& screens = framework::UIModuleManager::Instance();
  const std::shared_ptr<framework::PanelBase> front = framework::UICanvasManager::Instance().FrontPanel();
  const bool isPopupOpen = front && front->style.panelLayer > framework::PanelLayer::UpponViewLayer;
  const bool isTooltipOpen = screens.IsUIModuleOpened<ItemInfoModule>();
  const bool isBetweenRewards = screens.IsUIModuleOpened<framework::BlockUIInputModule>();
  const bool isVideoPlaying = screens.networkLoadingModule()->IsLoadingLocked();
  const bool isLoading = screens.IsUIModuleOpened<LoadingModule>();
  const bool isInRace = framework::AppSceneManager::Instance().IsInRace();
  return !isPopupOpen && !isTooltipOpen && !isBetweenRewards && !isVideoPlaying && !isLoading && !isInRace;
}

}  // namespace

FloatNotificationPanel::FloatNotificationPanel(FloatNotificationModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::TipLayer}), module_(module) {}

void FloatNotificationPanel::OnPanelReadyToOpen(const MessageParams& /*parameters*/) {
  constexpr float kShowSeconds = 4;
  // A shared copy, so the buttons keep acting on this notification even after
  // CurrentNotificationInfo has moved on.
  const FloatNotificationModule::Info info = module_.CurrentNotificationInfo;
  iconImage->icon.sprite = GetNotificationIconSprite(info->NotificationType);
  titleText->text = info->Title;
  contentText->text = Shortened(info->Content);
  positiveText->text = info->PositiveButtonText;
  // A button is shown only if the notification brings a callback for it.
  positiveRoot->SetActive(static_cast<bool>(info->PositiveCallBack));
  negativeRoot->SetActive(static_cast<bool>(info->NegativeCallBack));
  OnClick(positiveButton, [this, info] { Dismiss(info->PositiveCallBack); });
  OnClick(negativeButton, [this, info] { Dismiss(info->NegativeCallBack); });
  DelayCall(
      kShowSeconds, [this] { Dismiss({}); }, false);
}

void FloatNotificationPanel::Dismiss(const Callback& callback) {
  // The callback is empty when the time ran out; the banner then just closes.
  if (callback) callback();
  module_.CloseAndLoadNextNotification();
}

void FloatNotificationModule::AddListener() {
  framework::Listen<&FloatNotificationModule::OnShowFloatNotification>(
      framework::GamePlayMessageID::ShowFloatNotification, this);
}

void FloatNotificationModule::OnShowFloatNotification(const framework::MessageParams& parameters) {
  const Info info = parameters.GetData<Info>(0);
  if (!info) return framework::LogUtils::Info("no notification in the message");
  floatNotificationInfos_.push_back(info);
  // Opens nothing while a banner is up, the gap runs or something is in the way; the entry then
  // waits in the queue for Update to try again.
  OpenPanel({});
}

void FloatNotificationModule::Update(float deltaTime) {
  PanelModule::Update(deltaTime);
  const auto isNeedless = [](const Info& info) {
    return !framework::PopupMessageManager::IsNotificationNeeded(info->NotificationType);
  };
  // Done before OpenPanel below, so that it can't take an entry that is no longer needed.
  std::erase_if(floatNotificationInfos_, isNeedless);
  if (!IsPanelOpen()) return OpenPanel({});  // what was in the way may have gone
  if (isNeedless(CurrentNotificationInfo)) return CloseAndLoadNextNotification();
  if (CanScreensComeToFront()) return;
  // It goes to the front, so the interrupted banner is the next one to appear, ahead of those that
  // came later. It then gets its full 4 s again.
  floatNotificationInfos_.push_front(CurrentNotificationInfo);
  CloseAndLoadNextNotification();
}

void FloatNotificationModule::OpenPanel(const framework::MessageParams& parameters) {
  // These checks let the method be called at any time, which Update relies on when it tries again
  // and again without a banner.
  if (IsPanelOpen() || gap_ || floatNotificationInfos_.empty()) return;
  if (!CanScreensComeToFront()) return;
  CurrentNotificationInfo = floatNotificationInfos_.front();
  floatNotificationInfos_.pop_front();
  PanelModule::OpenPanel(parameters);
}

void FloatNotificationModule::CloseAndLoadNextNotification() {
  ClosePanel({});
  const auto showNext = [this] {
    // Must be cleared first, because OpenPanel refuses to open while the gap is set.
    gap_ = {};
    OpenPanel({});
  };
  gap_ = framework::GameWorld().Get<engine::Tweens>().Call(framework::TimeConst::PanelSlideOutDuraion, showNext, *this);
}

}  // namespace gameplay
