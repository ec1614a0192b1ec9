#pragma once
#include "framework/AppReleaseMode.hpp"
#include "records/PBData.pb.h"

namespace framework {

/// This build counts as an Android app, also on a desktop: versions, logins and notices go by it.
struct PlatformUtil {
  static inline const bool& IsEditor = AppReleaseMode::isEditor;
  static constexpr bool IsWindowsEditor = false, IsWindows = false, IsMacOSEditor = false;
  static constexpr bool IsMac = false, IsAndroid = true, IsiOS = false, IsFacebookSDKAvailable = true;
  static constexpr records::PlatformType CurrentPlatformType = records::PlatformType::Android;
};

}  // namespace framework
