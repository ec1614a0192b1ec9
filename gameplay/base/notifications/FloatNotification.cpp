#include "gameplay/base/notifications/FloatNotification.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace gameplay {

namespace {

engine::Asset<engine::Sprite> GetNotificationIconSprite(framework::FloatNotificationType type) {
  constexpr const char* kNames[] = {"AddFriendRequest", "NewChatMesssage", "NewMail"};
  return framework::ResourcesManager::Instance().LoadSprite(std::string("Sprites/FloatNotificationIcon/") +
                                                            kNames[static_cast<int>(type)]);
}

/// Cuts a long text down to about two lines.
std::string Shortened(const std::string& text) {
  constexpr int kMaxLength = 90;
  const bool fits = framework::StringUtils::GetTrimedText(text, kMaxLength, "") == text;
  return fits ? text : framework::StringUtils::GetTrimedText(text, kMaxLength, "...");
}

}  // namespace

FloatNotificationPanel::FloatNotificationPanel(FloatNotificationModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::TipLayer}), module_(module) {}

void FloatNotificationPanel::OnPanelReadyToOpen(const MessageParams& /*parameters*/) {
  constexpr float kShowSeconds = 4;
  const FloatNotificationModule::Info info = module_.CurrentNotificationInfo;
  iconImage->icon.sprite = GetNotificationIconSprite(info->NotificationType);
  titleText->text = info->Title;
  contentText->text = Shortened(info->Content);
  positiveText->text = info->PositiveButtonText;
  positiveRoot->SetActive(static_cast<bool>(info->PositiveCallBack));
  negativeRoot->SetActive(static_cast<bool>(info->NegativeCallBack));
  OnClick(positiveButton, [this, info] { Dismiss(info->PositiveCallBack); });
  OnClick(negativeButton, [this, info] { Dismiss(info->NegativeCallBack); });
  DelayCall(
      kShowSeconds, [this] { Dismiss({}); }, false);
}

void FloatNotificationPanel::Dismiss(const Callback& callback) {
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
  OpenPanel({});
}

void FloatNotificationModule::Update(float deltaTime) {
  PanelModule::Update(deltaTime);
  OpenPanel({});  // a race may have ended
}

/// Their buttons open whole screens, so in a race they wait.
void FloatNotificationModule::OpenPanel(const framework::MessageParams& parameters) {
  if (IsPanelOpen() || gap_ || floatNotificationInfos_.empty()) return;
  if (framework::AppSceneManager::Instance().IsInRace()) return;
  CurrentNotificationInfo = floatNotificationInfos_.front();
  floatNotificationInfos_.pop_front();
  PanelModule::OpenPanel(parameters);
}

void FloatNotificationModule::CloseAndLoadNextNotification() {
  ClosePanel({});
  const auto showNext = [this] {
    gap_ = {};
    OpenPanel({});
  };
  gap_ = framework::GameWorld().Get<engine::Tweens>().Call(framework::TimeConst::PanelSlideOutDuraion, showNext, *this);
}

}  // namespace gameplay
