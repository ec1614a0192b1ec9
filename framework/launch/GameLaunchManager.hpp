#pragma once
#include <functional>
#include <optional>
#include <string>

#include "framework/AppReleaseMode.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// Leads from the started managers to the first thing that the player decides: an update, the privacy consent or the
/// way to log in.
class GameLaunchManager : public ManagerSingleton<GameLaunchManager> {
 public:
  void LaunchGame();

  void CheckNeedShowEarlyAccess();  ///< shows the notes of a test version
  bool NeedUpdateVersion() const;
  bool NeedShowPrivacyPolicy() const;

  /// The installed app's version name; the platform part provides it.
  static inline std::function<std::string()> appVersion = [] { return std::string(AppReleaseMode::version); };

 private:
  void InitGamePlayManager();
  void InitGamePlayManagerAfterConfigFetched();
};

/// "Version: 1.0.47.923", and which tables were fetched, where any were.
std::string GetVersionDisplay();

/// Whether one dotted version is lower than another: "1.4" is lower than "1.4.0". None when either isn't a version of
/// two to four numbers.
std::optional<bool> IsLowerVersion(const std::string& version, const std::string& than);

}  // namespace framework
