/*
 * Splits the settings screen into a panel, which binds the widgets of a template by their paths,
 * and a module, which keeps the current tab and outlasts the panel. A click on a tab goes through
 * the module, which stores the tab and asks for a refresh. Options and sliders are handled in the
 * panel itself.
 */
#pragma once
#include <deque>

#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/menu/settings/SettingOptions.hpp"

namespace gameplay {

// The panel refers to its module and the module's base class takes the panel's type, so one of
// them has to be declared ahead.
class SettingsModule;

// Ends in a slash and joins with the literal written after it. The tab's name becomes part of the
// path, so it must match the template exactly.
#define CONTENT_OF(Tab) "RightScrollView_VerticalLayoutGroup/" #Tab "_ScrollView/Viewport/ContentVerticalLayoutGroup/"
// Initialises one Tab, the button before the page as the struct declares them.
#define TAB(Name)                                                      \
  {                                                                    \
    {this, "LeftButton_GridLayoutGroup/" #Name "_Button"}, {           \
      this, "RightScrollView_VerticalLayoutGroup/" #Name "_ScrollView" \
    }                                                                  \
  }

/// Edits the live settings in six tabs. It is a tab of the main menu, or stands alone with a close button.
class SettingsPanel : public framework::PanelBase {
 public:
  explicit SettingsPanel(SettingsModule& module);
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void RefreshPanel(const MessageParams& parameters) override;
  void Update(float) override;

 private:
  struct Tab {
    Bound<engine::Button> button;
    Bound<engine::Object> page;
  };
  // Apart from RefreshPanel, so that dragging a slider redraws only the volumes.
  void RefreshVolumes();

  SettingsModule& module_;
  // A deque, unlike a vector, doesn't move its elements when it grows at the end.
  std::deque<Bound<engine::Button>> optionButtons_;  ///< in the order of SettingOptions
  // Indexed by SettingsTabType: Audio is 2 and must stand third.
  Tab tabs_[6] = {TAB(Display), TAB(Controls), TAB(Audio), TAB(Video), TAB(Language), TAB(About)};
  Bound<engine::Element> tabColumn{this, "LeftButton_GridLayoutGroup"};
  Bound<engine::Element> pageColumn{this, "RightScrollView_VerticalLayoutGroup"};
  Bound<engine::Button> closeButton{this, "TopWindow/ButtonRoot/Close_Button"};
  Bound<engine::Slider> effectSlider{this, CONTENT_OF(Audio) "AudioVolume_Slider"};
  Bound<engine::Slider> musicSlider{this, CONTENT_OF(Audio) "MusicVolume_Slider"};
  Bound<engine::Text> effectPercent{this, CONTENT_OF(Audio) "AudioVolume_Slider/AudioVolumePercent_Text"};
  Bound<engine::Text> musicPercent{this, CONTENT_OF(Audio) "MusicVolume_Slider/MusicVolumePercent_Text"};
  Bound<engine::CanvasGroup> vibrationRow{this, CONTENT_OF(Audio) "VibrationGridLayoutGroup"};
  Bound<engine::Object> vsyncLabel{this, CONTENT_OF(Video) "Vsync_Text"};
  Bound<engine::Object> vsyncRow{this, CONTENT_OF(Video) "Vsync_GridLayoutGroup"};
  Bound<engine::Text> versionText{this, CONTENT_OF(About) "VersionInfo_Text"};
  Bound<engine::Text> followUsText{this, CONTENT_OF(About) "FollowUs_Text"};
  Bound<engine::Object> communityRow{this, CONTENT_OF(About) "SocialGridLayoutGroup"};
};

#undef TAB
#undef CONTENT_OF

/// Saves the settings when its panel closes, but not when it is only hidden.
class SettingsModule : public framework::PanelModule<SettingsPanel, SettingsModule> {
 public:
  void ClosePanel(const framework::MessageParams& parameters) override;
  void OnSettingsTabClick(SettingsTabType tab);

  SettingsTabType CurrentTab = SettingsTabType::Display;  ///< outlasts the panel
};

}  // namespace gameplay
