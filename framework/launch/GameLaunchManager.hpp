#pragma once
#include <functional>
#include <optional>
#include <string>

#include "framework/AppReleaseMode.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// The launch sequence after the managers have started: loads the tables, then opens the update dialog, the privacy
/// consent or the login choice.
class GameLaunchManager : public ManagerSingleton<GameLaunchManager> {
 public:
  void LaunchGame();

  void CheckNeedShowEarlyAccess();  ///< shows the beta notices
  bool NeedUpdateVersion() const;
  bool NeedShowPrivacyPolicy() const;

  /// The installed app's version name; the platform part provides it.
  static inline std::function<std::string()> appVersion = [] { return std::string(AppReleaseMode::version); };

 private:
  void InitGamePlayManager();
  void InitGamePlayManagerAfterConfigFetched();
};

/// "Version: 1.0.47.923", plus the revision of downloaded tables, if any.
std::string GetVersionDisplay();

/// Compares dotted version numbers: "1.4" is lower than "1.4.0". Empty when either isn't two to four numbers.
std::optional<bool> IsLowerVersion(const std::string& version, const std::string& than);

}  // namespace framework
