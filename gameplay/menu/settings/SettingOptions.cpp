#include "gameplay/menu/settings/SettingOptions.hpp"

#include "framework/constants/AnalyticsEventConst.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/scenes/ScreenManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/account/session/AccountProxy.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "platform/AnalyticsManager.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "tables/ConfigKeys.hpp"

namespace gameplay {

namespace {

using framework::FPSType;
using framework::ScreenResolution;

SettingConfig& Config() {
  return SettingModel::Instance().Config;
}

void ApplyVideoOptions() {
  framework::ScreenManager::Instance().RefreshResolutionAndFPS();
}

/// One of several values of a field.
template <class T>
SettingOption Choice(std::string path, T SettingConfig::*field, T value, void (*apply)() = nullptr) {
  const auto press = [=] {
    Config().*field = value;
    if (apply) apply();
  };
  return {std::move(path), press, [=] { return Config().*field == value; }};
}

SettingOption Switch(std::string path, bool SettingConfig::*field) {
  return {std::move(path), [=] { Config().*field = !(Config().*field); }, [=] { return Config().*field; }};
}

/// It stays selected when one of its fields is changed afterwards.
SettingOption Preset(std::string path, QualityPresetType preset, ScreenResolution resolution,
                     MotionBlurQualityType motionBlur, ShadowQualityType shadows) {
  const auto press = [=] {
    Config().QualityPreset = preset;
    Config().FPS = FPSType::FPS60;
    Config().Resolution = resolution;
    Config().MotionBlurQuality = motionBlur;
    Config().ShadowQuality = shadows;
    ApplyVideoOptions();
  };
  return {std::move(path), press, [=] { return Config().QualityPreset == preset; }};
}

SettingOption Link(std::string path, std::string_view key) {
  using platform::PlatformBridgeManager;
  return {std::move(path),
          [key] { PlatformBridgeManager::Instance().OpenConfiguredLink(key); },
          {},
          [key] { return PlatformBridgeManager::Instance().HasConfiguredLink(key); }};
}

void OnDeleteAccountClick() {
  platform::AnalyticsManager::Instance().SendEvent(framework::AnalyticsEventConst::DeleteAccountClick);
  framework::PopupMessageManager::Instance().ShowDialog(
      "Warning",
      "Your account will be permanently deleted, and this action cannot be undone. Are you sure you want to proceed "
      "with the account deletion?",
      [](bool confirmed) {
        if (confirmed) AccountProxy::Instance().SendDeleteAccountRequest();
      });
}

std::vector<SettingOption> MakeOptions() {
  using C = SettingConfig;
  using Key = tables::AppCommonConfigKey;
  using Blur = MotionBlurQualityType;
  using Shadow = ShadowQualityType;
  using framework::SpeedUnitType;
  const auto contentOf = [](const std::string& tab) {
    return "RightScrollView_VerticalLayoutGroup/" + tab + "_ScrollView/Viewport/ContentVerticalLayoutGroup/";
  };
  const std::string display = contentOf("Display");
  const std::string controls = contentOf("Controls");
  const std::string audio = contentOf("Audio");
  const std::string video = contentOf("Video");
  const std::string about = contentOf("About");
  // clang-format off
  return {
      Choice(display + "SpeedUnitGridLayoutGroup/KPH_Button", &C::SpeedUnit, SpeedUnitType::KPH),
      Choice(display + "SpeedUnitGridLayoutGroup/MPH_Button", &C::SpeedUnit, SpeedUnitType::MPH),
      Switch(display + "HUDGridLayoutGroup/EnableMap_Button", &C::EnableHUDMap),
      Switch(display + "HUDGridLayoutGroup/EnableSpeedometer_Button", &C::EnableHUDSpeedometer),

      Choice(controls + "ControlMethodGridLayoutGroup/Touch_Button", &C::RaceControlType, RaceControlType::TouchButton),
      Choice(controls + "ControlMethodGridLayoutGroup/Gyroscope_Button", &C::RaceControlType, RaceControlType::Gyro),
      Choice(controls + "ControlMethodGridLayoutGroup/Keyboard_Button", &C::RaceControlType, RaceControlType::Keyboard),
      Choice(controls + "ControlMethodGridLayoutGroup/ConsoleController_Button", &C::RaceControlType, RaceControlType::Controller),
      Choice(controls + "AutomaticGearShiftGridLayoutGroup/DisableAutoGearShift_Button", &C::AutomaticGearShift, false),
      Choice(controls + "AutomaticGearShiftGridLayoutGroup/EnableAutoGearShift_Button", &C::AutomaticGearShift, true),
      Choice(controls + "RacingLineGridLayoutGroup/DisableRacingLine_Button", &C::EnableRacingLine, false),
      Choice(controls + "RacingLineGridLayoutGroup/EnableRacingLine_Button", &C::EnableRacingLine, true),

      Choice(audio + "VibrationGridLayoutGroup/VibrationOff_Button", &C::EnableVibration, false),
      Choice(audio + "VibrationGridLayoutGroup/VibrationOn_Button", &C::EnableVibration, true),
      {audio + "ResetAudio_Button", [] { SettingModel::Instance().ResetVolume(); }, {}},

      Preset(video + "QualityPresetGridLayoutGroup/LowQuality_Button", QualityPresetType::low, ScreenResolution::Low, Blur::Off, Shadow::Off),
      Preset(video + "QualityPresetGridLayoutGroup/MediumQuality_Button", QualityPresetType::medium, ScreenResolution::Medium, Blur::Low, Shadow::Low),
      Preset(video + "QualityPresetGridLayoutGroup/HighQuality_Button", QualityPresetType::High, ScreenResolution::High, Blur::High, Shadow::High),
      Choice(video + "FPSGridLayoutGroup/FPS30_Button", &C::FPS, FPSType::FPS30, ApplyVideoOptions),
      Choice(video + "FPSGridLayoutGroup/FPS60_Button", &C::FPS, FPSType::FPS60, ApplyVideoOptions),
      Choice(video + "ResolutionGridLayoutGroup/ResolutionLow_Button", &C::Resolution, ScreenResolution::Low, ApplyVideoOptions),
      Choice(video + "ResolutionGridLayoutGroup/ResolutionMedium_Button", &C::Resolution, ScreenResolution::Medium, ApplyVideoOptions),
      Choice(video + "ResolutionGridLayoutGroup/ResolutionHigh_Button", &C::Resolution, ScreenResolution::High, ApplyVideoOptions),
      Choice(video + "MotionBlurQualityGridLayoutGroup/MotionBlurOff_Button", &C::MotionBlurQuality, Blur::Off),
      Choice(video + "MotionBlurQualityGridLayoutGroup/MotionBlurLow_Button", &C::MotionBlurQuality, Blur::Low),
      Choice(video + "MotionBlurQualityGridLayoutGroup/MotionBlurHigh_Button", &C::MotionBlurQuality, Blur::High),
      Choice(video + "ShadowQualityGridLayoutGroup/ShadowOff_Button", &C::ShadowQuality, Shadow::Off),
      Choice(video + "ShadowQualityGridLayoutGroup/ShadowLow_Button", &C::ShadowQuality, Shadow::Low),
      Choice(video + "ShadowQualityGridLayoutGroup/ShadowHigh_Button", &C::ShadowQuality, Shadow::High),
      Choice(video + "Vsync_GridLayoutGroup/DisableVsync_Button", &C::EnableVSync, false),
      Choice(video + "Vsync_GridLayoutGroup/EnableVsync_Button", &C::EnableVSync, true),

      Link(about + "termsGridLayoutGroup/PrivacyPolicy_Button", Key::PrivacyPolicyUrl),
      Link(about + "termsGridLayoutGroup/TermsOfUse_Button", Key::TermOfUseUrl),
      Link(about + "termsGridLayoutGroup/EULA_Button", Key::EulaUrl),
      Link(about + "SocialGridLayoutGroup/FacebookPage_Button", Key::FollowUsOnFacebookLink),
      Link(about + "SocialGridLayoutGroup/Discord_Button", Key::DiscordLink),
      Link(about + "BugGridLayoutGroup/Help_Button", Key::ContactForHelpLink),
      Link(about + "BugGridLayoutGroup/BugReport_Button", Key::BugReportLink),
      {about + "AccountGridLayoutGroup/DeleteAccount_Button", OnDeleteAccountClick, {}},
  };
  // clang-format on
}

}  // namespace

const std::vector<SettingOption>& SettingOptions() {
  static const std::vector<SettingOption> options = MakeOptions();
  return options;
}

std::string AppCommonValue(std::string_view key) {
  const records::AppCommonConfig* row = framework::AppCommonConfigModel::Instance().GetConfigByKey(key);
  return row ? row->value() : "";
}

}  // namespace gameplay
