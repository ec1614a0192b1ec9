#pragma once
#include "framework/Settings.hpp"
#include "framework/registry/Feature.hpp"

namespace gameplay {

enum class RaceControlType { TouchButton = 0, Gyro, Keyboard, Controller };
enum class QualityPresetType { low = 0, medium, High };
enum class MotionBlurQualityType { Off = 0, Low, High };
enum class ShadowQualityType { Off = 0, Low, High };  ///< ambient occlusion
enum class InputStatus { KeyboardAndMouse = 0, Controller, TouchScreen };

/// The player's options as they are stored. A member that a stored text lacks stays zero; see Defaults.
struct SettingConfig {
  static SettingConfig Defaults();

  framework::LanguageType Language{};
  framework::SpeedUnitType SpeedUnit{};
  bool EnableHUDMap = false;
  bool EnableHUDSpeedometer = false;
  gameplay::RaceControlType RaceControlType{};
  bool AutomaticGearShift = false;
  bool EnableRacingLine = false;
  float AudioVolume = 0;  ///< 0 to 1, as the next
  float MusicVolume = 0;
  bool EnableVibration = false;
  QualityPresetType QualityPreset{};
  framework::FPSType FPS{};
  MotionBlurQualityType MotionBlurQuality{};
  ShadowQualityType ShadowQuality{};
  bool EnableVSync = false;
  bool EnableDynamicShadow = false;
  framework::ScreenResolution Resolution{};
};

/// Holds the options, which follow the account from device to device as JSON in the cloud save.
class SettingModel : public framework::ModelSingleton<SettingModel>, public framework::SettingsSource {
 public:
  ~SettingModel() override { framework::SetSettingsSource(nullptr); }
  void Init() override { framework::SetSettingsSource(this); }

  void LoadSetting();  ///< at the first login
  void SaveSetting();  ///< also applies the options and sends "SettingChanged"
  void ResetVolume();
  void OnVolumeChange();

  framework::LanguageType Language() const override { return Config.Language; }
  framework::SpeedUnitType SpeedUnit() const override { return Config.SpeedUnit; }
  framework::ScreenResolution Resolution() const override { return Config.Resolution; }
  framework::FPSType FPS() const override { return Config.FPS; }

  SettingConfig Config = SettingConfig::Defaults();
  InputStatus CurrentInputStatus = InputStatus::KeyboardAndMouse;  ///< the device that was used last

 private:
  void ApplyVerticalSync();
};

}  // namespace gameplay
