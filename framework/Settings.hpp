#pragma once
#include "framework/utils/NumberUtils.hpp"

namespace framework {

enum class LanguageType { English = 0, Chinese, French, German, Spanish, Indonesian, Portuguese };
enum class ScreenResolution { High = 0, Medium, Low };
enum class FPSType { FPS60 = 0, FPS30 };

/// The player's settings as far as the core needs them. The settings model overrides these defaults.
class SettingsSource {
 public:
  virtual ~SettingsSource() = default;
  virtual LanguageType Language() const { return LanguageType::English; }
  virtual SpeedUnitType SpeedUnit() const { return SpeedUnitType::KPH; }
  virtual ScreenResolution Resolution() const { return ScreenResolution::High; }
  virtual FPSType FPS() const { return FPSType::FPS60; }
};

const SettingsSource& CurrentSettings();
void SetSettingsSource(const SettingsSource* source);  ///< null restores the defaults

}  // namespace framework
