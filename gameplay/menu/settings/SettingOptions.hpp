#pragma once
#include <functional>
#include <string>
#include <vector>

namespace gameplay {

enum class SettingsTabType { Display = 0, Controls, Audio, Video, Language, About };

/// A button of the settings screen.
struct SettingOption {
  std::string path;  ///< in the panel's template
  std::function<void()> press;
  std::function<bool()> isSelected;    ///< empty: it keeps the look of the template
  std::function<bool()> isShown = {};  ///< empty: always
};

/// They outlive the game when it starts again, so they must not refer to its objects.
const std::vector<SettingOption>& SettingOptions();

/// A text of the common table; empty when the row is missing.
std::string AppCommonValue(std::string_view key);

}  // namespace gameplay
