#pragma once
#include <filesystem>
#include <string>
#include <string_view>

#include "engine/storage/Files.hpp"
#include "framework/AppReleaseMode.hpp"

namespace framework {

/// Where the tables lie, on the device and on the content server.
struct ConfigDataConst {
  static constexpr std::string_view ReplaceParam0 = "{0}";  ///< placeholders inside texts of the tables
  static constexpr std::string_view ReplaceParam1 = "{1}";

  static inline bool MobileUseCDNConfig = false;  ///< tables come from the content server, else they are those packaged
  static inline bool EditorUseCDNConfig = true;   ///< with the one above: for developers' runs too

  static inline std::filesystem::path persistentDataPath = engine::UserDataFolder();  ///< the player's data
  static std::filesystem::path ConfigFilePersistantFolder() { return persistentDataPath / "Data"; }
  static std::filesystem::path ConfigFileListJsonPersistantPath() {
    return ConfigFilePersistantFolder() / "filelist.dat";
  }
  static std::string ConfigCDNFolder() { return AppConst::CDNUrl + "/Data/"; }
  static std::string ConfigFileListJsonCDNPath() { return ConfigCDNFolder() + "filelist.dat"; }
};

}  // namespace framework
