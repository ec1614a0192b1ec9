/*
 * Builds the table locations by appending fixed names to a base folder or address. The bases come
 * without a closing slash, since "/Data/" brings its own: "x" becomes "x/Data/", and its manifest
 * "x/Data/filelist.dat". They are read at each call, so a changed base takes effect at once.
 */
#include "framework/tables/ConfigDataConst.hpp"

#include "engine/assets/Resources.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/GameWorld.hpp"

namespace framework {

static std::string TablesIn(std::string folder) {
  return folder.append(ConfigDataConst::ConfigDataOutputFolder);
}

static std::string FileListIn(std::string folder) {
  return folder.append(ConfigDataConst::ConfigFileListName).append(ConfigDataConst::ConfigFileListExtension);
}

std::string ConfigDataConst::ConfigFileStreamingFolder() {
  return TablesIn(GameWorld().Get<engine::Resources>().Folder());
}

std::string ConfigDataConst::ConfigFilePersistantFolder() {
  return TablesIn(AppConst::DataFolder);
}

std::string ConfigDataConst::ConfigCDNFolder() {
  return TablesIn(AppConst::CDNUrl);
}

std::string ConfigDataConst::ConfigFileListJsonPersistantPath() {
  return FileListIn(ConfigFilePersistantFolder());
}

std::string ConfigDataConst::ConfigFileListJsonCDNPath() {
  return FileListIn(ConfigCDNFolder());
}

}  // namespace framework
