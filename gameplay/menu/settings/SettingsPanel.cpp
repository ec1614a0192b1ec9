/*
 * Fills and drives the settings screen: a moved volume slider writes to the shared SettingModel,
 * and the widgets are then redrawn from it. Awake wires the handlers once, while RefreshPanel
 * reads the tab, the options, the volumes and the texts back, so a handler only has to change the
 * state and ask for a refresh. Option buttons and SettingOptions are matched by index. Saving
 * waits until the module closes the panel.
 */
#include "gameplay/menu/settings/SettingsPanel.hpp"

#include <algorithm>
#include <cmath>

#include "engine/ui/elements/Image.hpp"
#include "framework/launch/GameLaunchManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/tables/ConfigDataConst.hpp"
#include "framework/utils/PlatformUtil.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/economy/widgets/MainMenuModel.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "tables/ConfigKeys.hpp"

namespace gameplay {

namespace {

// Awake reads needImageMask back as the sign that the panel stands alone, so the two styles must
// go on differing in that flag.
framework::PanelStyle SettingsStyle() {
  if (framework::UIModuleManager::Instance().IsUIModuleOpened<MainMenuModule>()) return {};
  return {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true};
}

// The button's object must carry an Image and an Element, which are used unchecked; the arrow is
// optional.
void ShowSelected(engine::Button& button, bool selected) {
  const MainMenuModel& look = MainMenuModel::Instance();
  engine::Object& object = button.GetObject();
  object.Get<engine::Image>()->color = selected ? look.selectedButtonColor : look.normalButtonColor;
  object.Get<engine::Element>()->ink = selected ? look.selectedTextColor : look.normalTextColor;
  if (engine::Object* mark = object.Find("ArrowImage")) mark->SetActive(selected);
}

// Rounds up, so a faint volume doesn't read as off: 0.004 becomes the ceiling of 0.399 and shows
// 1%. At 0 the ceiling of -0.001 still converts to 0.
std::string PercentText(float volume) {
  constexpr float kRoundingError = 1e-3f;  // key steps of 0.1 don't add up exactly, and 70.00001 must not read 71
  return std::to_string(static_cast<int>(std::ceil(volume * 100 - kRoundingError))) + "%";
}

}  // namespace

SettingsPanel::SettingsPanel(SettingsModule& module) : PanelBase(module, SettingsStyle()), module_(module) {
  for (const SettingOption& option : SettingOptions()) optionButtons_.emplace_back(this, option.path.c_str());
}

void SettingsPanel::Awake() {
  const bool standsAlone = style.needImageMask;
  closeButton->GetObject().SetActive(standsAlone);
  OnClick(closeButton, [this] { module_.OnCloseClick(); });
  // The index becomes the tab's enum value, so tabs_ must keep the order of SettingsTabType.
  for (size_t i = 0; i < std::size(tabs_); ++i)
    OnClick(tabs_[i].button, [this, i] { module_.OnSettingsTabClick(static_cast<SettingsTabType>(i)); });
  for (size_t i = 0; i < optionButtons_.size(); ++i) {
    // Asked once, here: RefreshPanel doesn't show or hide options again.
    if (const auto& isShown = SettingOptions()[i].isShown) optionButtons_[i]->GetObject().SetActive(isShown());
    // The whole panel is refreshed after the press, because choosing one option can take the
    // selected look from another.
    OnClick(optionButtons_[i], [this, i] {
      SettingOptions()[i].press();
      RefreshPanel({});
    });
  }
  // Must follow the loop above, which may have hidden some of these buttons. With none left, the
  // row and its heading go too.
  const bool hasCommunity = std::ranges::any_of(communityRow->Children(), [](const auto& child) {
    return child->template Get<engine::Button>() && child->IsActiveSelf();
  });
  communityRow->SetActive(hasCommunity);
  followUsText->GetObject().SetActive(hasCommunity);

  const auto bindVolume = [this](engine::Slider& slider, float SettingConfig::*volume) {
    Connect(slider.onValueChanged, [this, volume](float value) {
      // OnVolumeChange is given no value, so the config has to hold the new one before the call.
      SettingModel::Instance().Config.*volume = value;
      SettingModel::Instance().OnVolumeChange();
      RefreshVolumes();
    });
  };
  bindVolume(*effectSlider, &SettingConfig::AudioVolume);
  bindVolume(*musicSlider, &SettingConfig::MusicVolume);

  if (!platform::PlatformBridgeManager::Instance().HasVibrator()) {
    constexpr float kDimmed = 0.4f;
    vibrationRow->alpha = kDimmed;
    vibrationRow->interactable = false;
  }
  vsyncLabel->SetActive(!framework::PlatformUtil::IsiOS);
  vsyncRow->SetActive(!framework::PlatformUtil::IsiOS);
  // Sets the margins at once, so the columns don't start with those of the template.
  Update(0);
}

/// The margin follows the window.
void SettingsPanel::Update(float) {
  const auto margin = static_cast<float>(MainMenuModel::Instance().MainMenuLeftGap());
  // Shifts the page by the change of the tab column's margin, so it has to run before that margin
  // is overwritten. With a tab margin of 40, a page margin of 300 and a new gap of 60, the page
  // gets 320; the next call adds 0.
  pageColumn->pad.left += margin - tabColumn->pad.left;
  pageColumn->pad.right = margin;
  tabColumn->pad.left = margin;
}

void SettingsPanel::RefreshPanel(const MessageParams&) {
  for (size_t i = 0; i < std::size(tabs_); ++i) {
    const bool isCurrent = i == static_cast<size_t>(module_.CurrentTab);
    tabs_[i].page->SetActive(isCurrent);
    ShowSelected(*tabs_[i].button, isCurrent);
  }
  for (size_t i = 0; i < optionButtons_.size(); ++i)
    if (const auto& isSelected = SettingOptions()[i].isSelected) ShowSelected(*optionButtons_[i], isSelected());
  RefreshVolumes();

  constexpr std::string_view kPlaceholder = framework::ConfigDataConst::ReplaceParam0;
  const std::string version = framework::GetVersionDisplay();
  std::string info = AppCommonValue(tables::AppCommonConfigKey::SettingsPanelVersionInfo);
  // The search goes on behind the inserted version, so the loop ends even if the version contains
  // the placeholder itself.
  for (size_t at = 0; (at = info.find(kPlaceholder, at)) != info.npos; at += version.size())
    info.replace(at, kPlaceholder.size(), version);
  versionText->text = info;
  followUsText->text = AppCommonValue(tables::AppCommonConfigKey::SettingsPanelFollowUs);
}

// The sliders are set without notice, as their handlers call this method and would run again.
void SettingsPanel::RefreshVolumes() {
  const SettingConfig& config = SettingModel::Instance().Config;
  effectSlider->SetWithoutNotify(config.AudioVolume);
  musicSlider->SetWithoutNotify(config.MusicVolume);
  effectPercent->text = PercentText(config.AudioVolume);
  musicPercent->text = PercentText(config.MusicVolume);
}

void SettingsModule::ClosePanel(const framework::MessageParams& parameters) {
  // Asked before the base class closes the panel; without a panel there is nothing to save.
  if (HasPanel()) SettingModel::Instance().SaveSetting();
  PanelModule::ClosePanel(parameters);
}

void SettingsModule::OnSettingsTabClick(SettingsTabType tab) {
  // exchange stores the new tab and returns the old one, so a click on the current tab causes no
  // refresh.
  if (std::exchange(CurrentTab, tab) != tab) RefreshPanel({});
}

}  // namespace gameplay
