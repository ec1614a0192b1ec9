#pragma once
#include <string>
#include <string_view>

#include "tables/Files.hpp"

namespace framework {

/// Where the tables lie, on the device and on the content server.
struct ConfigDataConst {
  static constexpr std::string_view ConfigFileExtension = tables::kFileExtension;
  static constexpr std::string_view ConfigDataOutputFolder = "/Data/";
  static constexpr std::string_view ConfigFileListName = "filelist";
  static constexpr std::string_view ConfigFileListExtension = ".dat";
  static constexpr std::string_view ReplaceParam0 = "{0}";  ///< placeholders inside texts of the tables
  static constexpr std::string_view ReplaceParam1 = "{1}";

  /// Tables come from the content server, else they are those packaged. On in a build with TESSAVIN_CONTENT_SERVER.
  static inline bool MobileUseCDNConfig = false;
  static inline bool EditorUseCDNConfig = true;  ///< with the one above: for developers' runs too

  // Each folder ends with a slash.
  static std::string ConfigFileStreamingFolder();   ///< packaged with the game
  static std::string ConfigFilePersistantFolder();  ///< among the player's data
  static std::string ConfigCDNFolder();
  static std::string ConfigFileListJsonPersistantPath();
  static std::string ConfigFileListJsonCDNPath();
};

}  // namespace framework
