/*
 * Shows what a table row costs and carries out the tap, by playing a video or spending an item.
 * Init looks up the module's config and stores the callbacks; RefreshDisplay then derives price,
 * icon and availability from ModuleType and AssociatedConfigID, and messages repeat parts of that.
 * A tap passes the checks in OnConsumeClick before it reaches one of the two payment paths, whose
 * answers return through SuccessHandler or FailureHandler. The item ID from FetchCost also decides
 * whether this is a video button, so the cost must be fetched before that is asked.
 */
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TransformUtils.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/economy/consume/ConsumeModel.hpp"
#include "gameplay/economy/consume/ConsumeProxy.hpp"
#include "gameplay/economy/video_ads/AdsProxy.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"
#include "gameplay/economy/widgets/Theme.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

void CommonConsumeButton::Awake() {
  using Self = CommonConsumeButton;
  OnClick(consumeButton, [this] { OnConsumeClick(); });
  framework::Listen<&Self::RefreshAvailability>(framework::CoreMessageID::VideoAdsLoadSuccess, this);
  framework::Listen<&Self::RefreshAvailability>(PlayerMessageID::PlayerDataReplaced, this);
  framework::Listen<&Self::RefreshPriceColor>(framework::GamePlayMessageID::SetCurrentProperty, this);
}

void CommonConsumeButton::Init(engine::Object& root, records::ConsumeModuleType moduleType, int associatedConfigID,
                               Callback successCallback, Callback failedCallback, Callback clickCallback) {
  ModuleType = moduleType;
  CurrentConfig = ConsumeModel::Instance().GetConsumeModuleConfigByType(moduleType);
  framework::TransformUtils::SetParent(*gameObject, &root);
  framework::RectLayoutUtils::StretchToEdge(*rectTransform());
  onSuccessCallback_ = std::move(successCallback);
  onFailedCallback_ = std::move(failedCallback);
  onClickCallback_ = std::move(clickCallback);
  // The fixed look comes first, then the row ID brings in the price. If the config is missing,
  // this step hides the button and RefreshDisplay returns early.
  InitDisplayForConsumeConfig();
  UpdateAssociatedConfigID(associatedConfigID);
}

void CommonConsumeButton::UpdateAssociatedConfigID(int configID) {
  AssociatedConfigID = configID;
  RefreshDisplay();
}

// ---- display ----

void CommonConsumeButton::InitDisplayForConsumeConfig() {
  if (!CurrentConfig) {
    engine::LogError("the consume module table has no row for " + std::string(records::NameOf(ModuleType)));
    return gameObject->SetActive(false);
  }
  // One of the two backgrounds is active, and its matching outline joins it only if the table asks
  // for one.
  const bool isRound = CurrentConfig->adsbuttonappearance() == static_cast<int>(records::AdsButtonAppearance::Round);
  rectBackground->GetObject().SetActive(!isRound);
  rectOutline->SetActive(!isRound && CurrentConfig->needwhiteoutline());
  roundBackground->GetObject().SetActive(isRound);
  roundOutline->SetActive(isRound && CurrentConfig->needwhiteoutline());

  engine::Object& animated = animatedIcon->GetObject();
  idleIcon->GetObject().SetActive(!CurrentConfig->iconanimation());
  animated.SetActive(CurrentConfig->iconanimation());
  if (!CurrentConfig->iconanimation()) return;
  constexpr float kPulseScale = 1.18f;
  constexpr float kPulseSeconds = 0.45f;
  // Grows to 1.18 and shrinks back in 0.45 s each, so a pulse takes 0.9 s and ends at the scale
  // where the next one starts.
  Play(engine::Scale(animated, engine::Vec3::kOne * kPulseScale, kPulseSeconds, engine::Ease::InOutSine)
           .Then(engine::Scale(animated, engine::Vec3::kOne, kPulseSeconds, engine::Ease::InOutSine))
           .Loop());
}

void CommonConsumeButton::FetchCost() {
  // With ID 0 the last cost stays in place, which for a new button is item 0 and amount 0.
  if (AssociatedConfigID == 0) return framework::LogUtils::Warning("the button isn't bound to a row yet");
  // A row without a cost gets an empty ConsumeCost, so the price of the previous row doesn't
  // linger.
  const ConsumeCost cost =
      ConsumeModel::Instance().GetConsumeItemIDAndAmount(ModuleType, AssociatedConfigID).value_or(ConsumeCost{});
  CurrentConsumeItemID = cost.itemID;
  CurrentConsumeAmount = cost.amount;
}

void CommonConsumeButton::RefreshDisplay() {
  if (!CurrentConfig) return;
  FetchCost();
  // This gives three looks: a video button has an icon and the table's text, a priced one has an
  // icon and the amount, and one with amount 0 has the table's text alone.
  const bool hasPrice = !IsConsumeWatchAds() && CurrentConsumeAmount != 0;
  const bool hasIcon = hasPrice || IsConsumeWatchAds();
  buttonText->text =
      hasPrice ? framework::NumberUtils::GetPropertyDisplayNumber(CurrentConsumeAmount) : CurrentConfig->buttontext();
  // Both icons are set, whichever is visible. A locked button passes 0 in place of its item, yet
  // iconRoot stays active because the lock icon sits under it.
  for (engine::Image* icon : {idleIcon.Get(), animatedIcon.Get()})
    CommonRewardItemManager::Instance().SetPlainItemiconSprite(hasIcon && !IsLocked ? CurrentConsumeItemID : 0, *icon);
  iconRoot->SetActive(hasIcon || IsLocked);
  lockIcon->SetActive(IsLocked);
  gameObject->name = "CommonConsumeButton_" + std::string(records::NameOf(ModuleType)) + "_" +
                     std::to_string(CurrentConsumeItemID) + "_" + std::to_string(CurrentConsumeAmount);
  RefreshAvailability();
  RefreshPriceColor();
}

void CommonConsumeButton::RefreshAvailability() {
  constexpr float kUnavailableOpacity = 0.3f;
  const VideoAdsManager& videos = VideoAdsManager::Instance();
  const bool isLoading = IsConsumeWatchAds() && !videos.IsAdLoadSuccess();
  const bool isUsedUp = ConsumeModel::Instance().IsUsedUpToday(ModuleType, AssociatedConfigID);
  // Only the opacity changes. The tap still arrives, so OnConsumeClick can answer that videos are
  // loading or the offer is used up.
  rootGroup->alpha = isLoading || isUsedUp ? kUnavailableOpacity : 1;
  if (IsConsumeWatchAds() && !videos.IsAdOpenByType(ModuleType)) {
    engine::Object* container = gameObject->Parent();
    if (!container || !container->IsActiveSelf()) return;  // if its owner hid it, its owner shows it again
    // Remembered so that the button later shows only a parent it hid itself. Further refreshes
    // while it is hidden return above and keep this reference.
    hiddenParent_ = container;
    container->SetActive(false);
  } else if (const engine::Ref<engine::Object> container = std::exchange(hiddenParent_, {})) {
    // The reference is already cleared, so the parent is activated once per hiding, and an owner
    // that hides it later isn't overruled.
    container->SetActive(true);
  }
}

void CommonConsumeButton::RefreshPriceColor() {
  const bool isShort = ConsumeModel::Instance().GetShortfall(CurrentConsumeItemID, CurrentConsumeAmount) > 0;
  buttonText->color = isShort ? ThemeValue<engine::Color>("goDark") : engine::Element::kNoColor;
}

void CommonConsumeButton::SetLockedState(bool isLocked) {
  IsLocked = isLocked;
  RefreshDisplay();
}

void CommonConsumeButton::SetBGColor(const engine::Color& color) {
  // Both backgrounds take the colour, so it shows whichever shape the table chose.
  rectBackground->color = color;
  roundBackground->color = color;
}

void CommonConsumeButton::SetButtonSize(float width, float height) {
  engine::Element& root = *rootGroup->GetObject().Get<engine::Element>();
  // With both anchors at the centre, the root's size comes from width and height instead of
  // stretching with its parent.
  root.anchorMin = {0.5f, 0.5f};
  root.anchorMax = root.anchorMin;
  root.ownSize = {width, height};
}

// ---- paying ----

void CommonConsumeButton::OnConsumeClick() {
  // Videos may have become unavailable since the last refresh. The button then hides its parent,
  // and no callback runs.
  const bool isHiddenVideo = IsConsumeWatchAds() && !VideoAdsManager::Instance().IsAdOpenByType(ModuleType);
  if (isHiddenVideo) return RefreshAvailability();
  // Drops repeated taps before the click callback, so an item payment under way isn't started
  // twice.
  if (isAwaitingAnswer_) return;
  // A copy is called, so a callback that runs Init again doesn't replace the function while it is
  // running.
  if (const Callback click = onClickCallback_) click();
  if (IsIgnoreConsumeProcess) return;
  // A used-up offer goes through the same handler as a refused payment, so the owner's failure
  // callback runs too.
  if (ConsumeModel::Instance().IsUsedUpToday(ModuleType, AssociatedConfigID))
    return FailureHandler()(tables::kOfferIsUsedUp);
  if (IsConsumeWatchAds())
    OnAdsClick();
  else
    OnConsumeInGameItemClick();
}

framework::Callback CommonConsumeButton::SuccessHandler() {
  // The owner's callback is copied and the button is held by a reference that is tested before
  // use. The callback therefore runs without the button, and a later Init doesn't change a payment
  // under way.
  return [self = framework::EntityRef(this), callback = onSuccessCallback_] {
    if (self) {
      self->isAwaitingAnswer_ = false;
      self->RefreshAvailability();  // this may have been the day's last one
    }
    // The waiting flag is already off, so this callback may start the next payment on the same
    // button.
    if (callback) callback();
  };
}

FailureCallback CommonConsumeButton::FailureHandler() {
  return [self = framework::EntityRef(this), callback = onFailedCallback_](const std::string& error) {
    if (self) {
      self->isAwaitingAnswer_ = false;
      self->RefreshAvailability();
    }
    // An empty error shows no tip, but the failure callback still runs.
    if (!error.empty()) framework::PopupMessageManager::Instance().ShowTip(error);
    if (callback) callback();
  };
}

void CommonConsumeButton::OnAdsClick() {
  VideoAdsManager& videos = VideoAdsManager::Instance();
  if (!videos.IsAdLoadSuccess()) return framework::PopupMessageManager::Instance().ShowTip("Video Ads Loading...");
  // Type and row ID are copied at the tap, so the video counts for the row that was tapped even if
  // the button is bound to another while it plays.
  const auto report = [type = ModuleType, id = AssociatedConfigID, onSuccess = SuccessHandler(),
                       onFailure = FailureHandler()] {
    AdsProxy::Instance().AddAdsWatchCount(type, id, onSuccess, onFailure);
  };
  // No close callback is passed, so a video that is cut short runs neither the success nor the
  // failure callback.
  videos.LoadAndShowVideoAds(report, onFailedCallback_);
}

void CommonConsumeButton::OnConsumeInGameItemClick() {
  isAwaitingAnswer_ = true;  // before the call, which may answer at once
  // If no request goes out, the flag is dropped here; left on, it would make the button ignore
  // later taps.
  if (!ConsumeProxy::Instance().ConsumeItem(ModuleType, AssociatedConfigID, SuccessHandler(), FailureHandler()))
    isAwaitingAnswer_ = false;
}

}  // namespace gameplay
