#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

/// What the content server offers.
struct ConfigFileList {
  int64_t Revision = 0;
  std::vector<std::pair<std::string, std::string>>
      ConfigFileMD5Dic;  ///< each table file: name without extension, digest
};

/// Lets the tables load at the launch, and before, when the build wants it, brings them up to date from the content
/// server. What goes wrong there waits for the player's RETRY.
class ConfigUpdateManager : public ManagerSingleton<ConfigUpdateManager> {
 public:
  void FetchLatestConfigFiles(Callback finish);
  const std::optional<ConfigFileList>& LatestConfigFileList() const { return latestConfigFileList_; }

  /// What the progress screen shows: its model sets these.
  std::function<void(float)> setDownloadProgress = [](float /*from 0 to 1*/) {};
  std::function<void(const std::string&)> setHintText = [](const std::string&) {};

 private:
  void FetchCDNConfigFileList();
  void OnListFetched(const std::string& bytes);
  void CheckDownloadCDNConfigFile(const ConfigFileList& list);
  void CheckDownloadOneConfigBytes(int64_t revision, const std::string& fileName, const std::string& digest);
  void OnAllConfigDownloaded();
  void ShowErrorDialog(const std::string& error);

  Callback updateConfigFinishCallback_;
  std::optional<ConfigFileList> latestConfigFileList_;
  int pass_ = 0;  ///< answers to an earlier pass come too late
  int downloadingFileCount_ = 0, totalDownloadCount_ = 0;
  bool isShowingErrorDialog_ = false;
};

}  // namespace framework
