#pragma once
#include "framework/AppReleaseMode.hpp"
#include "records/PBData.pb.h"

namespace framework {

/// The game reports itself as an Android app, also on a desktop: version checks, logins and notices depend on it.
struct PlatformUtil {
  static constexpr bool IsiOS = false;

  // The game doesn't use these yet.
  static inline const bool& IsEditor = AppReleaseMode::isEditor;
  static constexpr bool IsWindowsEditor = false;
  static constexpr bool IsWindows = false;
  static constexpr bool IsMacOSEditor = false;
  static constexpr bool IsMac = false;
  static constexpr bool IsAndroid = true;
  static constexpr bool IsFacebookSDKAvailable = true;
  static constexpr records::PlatformType CurrentPlatformType = records::PlatformType::Android;
};

}  // namespace framework
