#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

namespace framework {

/// Run-time switches. There is one build for all modes: the program sets these from its options before start-up.
struct AppReleaseMode {
  static inline bool isDebugMode = false;  ///< logging, developer tools, every menu entry, more servers
  static inline bool isEditor = false;     ///< desktop development run: no log timestamps, local tables
  static constexpr std::string_view version = "1.0.47";
  static constexpr int64_t svnRevision = 923;  ///< content revision, shown after the version
};

struct AppConst {
  static constexpr std::string_view ProductName = "Tessavin";
  static constexpr std::string_view ApplicationIdentifier = "com.kestrum.tessavin";
  static inline std::filesystem::path DataFolder;  ///< the writable data folder
  static inline std::string CDNUrl;                ///< content server with port and path "/cdn"; from the settings

  // The game doesn't use these yet.
  static constexpr std::string_view AppCode = "tessavin";
  static constexpr std::string_view CompanyName = "Kestrum";
  static constexpr int MaxFriendNum = 100;  ///< the server's own limit is kMaxFriends
  static inline std::string UmengAppKey;    ///< of the analytics service; never logged
};

/// The game doesn't use this yet.
struct VersionConst {
  static constexpr std::string_view VersionFileFullName = "Version.txt";
};

}  // namespace framework
