#pragma once
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/CommonConsumeManager.hpp"
#include "gameplay/base/items/ItemModel.hpp"

namespace gameplay {

/// The game's one pay button: it shows the price of a table row, and on a tap pays it or plays the rewarded video. It
/// fills its parent. Create it with framework::CommonConsumeManager::CreateCommonConsumeButton.
///
/// The success and failure callbacks run even if the button is gone by then; wrap them in WhileAlive as needed. The
/// success callback usually ends with CommonRewardManager::StartShowReward.
class CommonConsumeButton : public framework::EntityBase {
 public:
  void Awake() override;
  void Init(engine::Object& root, records::ConsumeModuleType moduleType, int associatedConfigID,
            Callback successCallback, Callback failedCallback, Callback clickCallback);
  void UpdateAssociatedConfigID(int configID);
  /// While videos are unavailable, a video button hides its parent object.
  void RefreshDisplay();
  void OnConsumeClick();
  bool IsConsumeWatchAds() const { return CurrentConsumeItemID == kWatchAdsItemID; }

  void SetIgnoreConsumeProcess() { IsIgnoreConsumeProcess = true; }
  void SetBGColor(const engine::Color& color);
  void SetFontSize(float size) { buttonText->style.size = size; }
  void SetResizeTextMaxSize(float size) { SetFontSize(size); }

  records::ConsumeModuleType ModuleType{};
  int AssociatedConfigID = 0;
  const records::ConsumeModuleConfig* CurrentConfig = nullptr;
  int CurrentConsumeItemID = 0;
  int64_t CurrentConsumeAmount = 0;
  bool IsLocked = false;
  bool IsIgnoreConsumeProcess = false;  ///< a plain button: a tap runs only the click callback

  // The game doesn't use these yet.
  void SetLockedState(bool isLocked);  ///< only shows a lock; a tap still pays
  void SetButtonSize(float width, float height);
  void SetIconScale(float scale) { idleIcon->GetObject().SetLocalScale(engine::Vec3::kOne * scale); }
  void SetButtonText(const std::string& text) { buttonText->text = text; }  ///< until the next redraw
  void SetTextFontType(bool isBold) { buttonText->style.fonts = (isBold ? boldFont : slimFont)->style.fonts; }

 private:
  void InitDisplayForConsumeConfig();
  void FetchCost();
  void RefreshAvailability();
  void RefreshPriceColor();
  void OnAdsClick();
  void OnConsumeInGameItemClick();
  Callback SuccessHandler();
  std::function<void(const std::string&)> FailureHandler();

  Callback onSuccessCallback_;
  Callback onFailedCallback_;
  Callback onClickCallback_;
  engine::Ref<engine::Object> hiddenParent_;  ///< set only while this button keeps it hidden
  bool isAwaitingAnswer_ = false;

#define CONSUME_BUTTON "Root_RectTransform/Consume_Button"
#define CONSUME_ICON CONSUME_BUTTON "/IconText_HorizontalLayoutGroup/Icon_Transform"
  Bound<engine::CanvasGroup> rootGroup{this, "Root_RectTransform"};
  Bound<engine::Button> consumeButton{this, CONSUME_BUTTON};
  Bound<engine::Object> iconRoot{this, CONSUME_ICON};
  Bound<engine::Image> idleIcon{this, CONSUME_ICON "/IdleIcon_Image"};
  Bound<engine::Image> animatedIcon{this, CONSUME_ICON "/AnimatedIcon_Image"};
  Bound<engine::Object> lockIcon{this, CONSUME_ICON "/LockIcon_Image"};
  Bound<engine::Text> buttonText{this, CONSUME_BUTTON "/IconText_HorizontalLayoutGroup/Button_Text"};
  Bound<engine::Image> rectBackground{this, CONSUME_BUTTON "/RectWhiteBG_Image"};
  Bound<engine::Object> rectOutline{this, CONSUME_BUTTON "/RectOutline_Image"};
  Bound<engine::Image> roundBackground{this, CONSUME_BUTTON "/RoundWhiteBG_Image"};
  Bound<engine::Object> roundOutline{this, CONSUME_BUTTON "/RoundOutline_Image"};
  Bound<engine::Text> boldFont{this, CONSUME_BUTTON "/TempFont/BoldFont_Text"};
  Bound<engine::Text> slimFont{this, CONSUME_BUTTON "/TempFont/SlimFont_Text"};
#undef CONSUME_ICON
#undef CONSUME_BUTTON
};

}  // namespace gameplay
