#include "gameplay/base/settings/SettingModel.hpp"

#include "engine/render/Display.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/scenes/ScreenManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/utils/JsonUtils.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"

namespace gameplay {

JSON_RECORD(SettingConfig, Language, SpeedUnit, EnableHUDMap, EnableHUDSpeedometer, RaceControlType, AutomaticGearShift,
            EnableRacingLine, AudioVolume, MusicVolume, EnableVibration, QualityPreset, FPS, MotionBlurQuality,
            ShadowQuality, EnableVSync, EnableDynamicShadow, Resolution)

constexpr float kDefaultVolume = 0.8f;

SettingConfig SettingConfig::Defaults() {
  return {.EnableHUDMap = true,
          .EnableHUDSpeedometer = true,
          .AutomaticGearShift = true,
          .EnableRacingLine = true,
          .AudioVolume = kDefaultVolume,
          .MusicVolume = kDefaultVolume,
          .EnableVibration = true,
          .QualityPreset = QualityPresetType::High,
          .MotionBlurQuality = MotionBlurQualityType::Low,
          .ShadowQuality = ShadowQualityType::Low,
          .EnableVSync = true};
}

void SettingModel::LoadSetting() {
  const std::string text =
      framework::CloudSaveManager::Instance().GetString(framework::CloudSaveKey::SettingConfigJson);
  Config = framework::JsonUtils::ToObject<SettingConfig>(text).value_or(SettingConfig::Defaults());
  OnVolumeChange();
  ApplyVerticalSync();
}

void SettingModel::SaveSetting() {
  framework::CloudSaveManager::Instance().SetString(framework::CloudSaveKey::SettingConfigJson,
                                                    framework::JsonUtils::ToJson(Config));
  ApplyVerticalSync();
  framework::ScreenManager::Instance().RefreshResolutionAndFPS();
  framework::Send(framework::CoreMessageID::SettingChanged);
}

void SettingModel::ResetVolume() {
  Config.AudioVolume = kDefaultVolume;
  Config.MusicVolume = kDefaultVolume;
  OnVolumeChange();
}

void SettingModel::OnVolumeChange() {
  framework::AudioManager::Instance().SetAudioVolume(Config.AudioVolume);
  framework::AudioManager::Instance().SetMusicVolume(Config.MusicVolume);
  if (auto* cars = framework::GameWorld().FindService<vehicle_view::VehicleSounds>())
    cars->masterVolume = Config.AudioVolume;
}

void SettingModel::ApplyVerticalSync() {
  if (auto* display = framework::GameWorld().FindService<engine::Display>())
    display->SetVerticalSync(Config.EnableVSync);
}

}  // namespace gameplay
