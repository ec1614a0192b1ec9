#pragma once
#include <string>
#include <string_view>

#include "tables/Files.hpp"

namespace framework {

/// Locations of the tables, on the device and on the content server (CDN).
struct ConfigDataConst {
  static constexpr std::string_view ConfigFileExtension = tables::kFileExtension;
  static constexpr std::string_view ConfigDataOutputFolder = "/Data/";
  static constexpr std::string_view ConfigFileListName = "filelist";
  static constexpr std::string_view ConfigFileListExtension = ".dat";
  static constexpr std::string_view ReplaceParam0 = "{0}";  ///< placeholders inside texts of the tables
  static constexpr std::string_view ReplaceParam1 = "{1}";

  /// Download the tables instead of using the packaged ones. On in a build with TESSAVIN_CONTENT_SERVER.
  static inline bool MobileUseCDNConfig = false;
  static inline bool EditorUseCDNConfig = true;  ///< whether that also applies to development runs

  // Each folder ends with a slash.
  static std::string ConfigFileStreamingFolder();   ///< packaged with the game
  static std::string ConfigFilePersistantFolder();  ///< in the data folder
  static std::string ConfigCDNFolder();
  static std::string ConfigFileListJsonPersistantPath();
  static std::string ConfigFileListJsonCDNPath();
};

}  // namespace framework
