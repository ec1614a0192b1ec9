#pragma once
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

/// The content server's manifest.
struct ConfigFileList {
  int64_t Revision = 0;
  std::vector<std::pair<std::string, std::string>>
      ConfigFileMD5Dic;  ///< each table file: name without extension, digest
};

/// Loads the tables at launch. In a build with a content server it first downloads those whose MD5 differs from the
/// manifest; an error shows a dialog with RETRY.
class ConfigUpdateManager : public ManagerSingleton<ConfigUpdateManager> {
 public:
  void FetchLatestConfigFiles(Callback finish);
  const std::optional<ConfigFileList>& LatestConfigFileList() const { return latestConfigFileList_; }

  /// Progress callbacks, set by the progress screen's model.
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
  int attempt_ = 0;  ///< responses to an earlier attempt are ignored
  int downloadingFileCount_ = 0;
  int totalDownloadCount_ = 0;
  bool isShowingErrorDialog_ = false;
};

}  // namespace framework
