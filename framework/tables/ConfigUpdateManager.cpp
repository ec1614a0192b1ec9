/*
 * Brings the downloaded tables up to date before they are loaded. It fetches the manifest,
 * compares each listed MD5 with the local file, downloads what differs, and hands over to
 * ConfigDataManager once the count of open downloads is back at 0. Where downloading is switched
 * off, it loads straight away. Every error ends in one dialog, whose RETRY begins again with the
 * manifest. Each round has its own attempt number, which its callbacks carry, so late responses
 * can't disturb the counters of a newer round.
 */
#include "framework/tables/ConfigUpdateManager.hpp"

#include "engine/core/Text.hpp"
#include "engine/storage/Files.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/net/HttpManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigDataConst.hpp"
#include "framework/tables/ConfigDataManager.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/JsonUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "tables/Files.hpp"

namespace framework {

namespace {

/// A lower-case MD5 digest, or empty if the text isn't one. Table file names are digests too; validating them prevents
/// path traversal.
std::optional<std::string> ReadDigest(const std::string& text) {
  std::string digest = engine::ToLower(text);
  const bool isDigest = digest.size() == 32 && digest.find_first_not_of("0123456789abcdef") == std::string::npos;
  return isDigest ? std::optional(std::move(digest)) : std::nullopt;
}

std::optional<ConfigFileList> ReadList(const std::string& bytes) {
  // With exceptions turned off, text that can't be parsed gives a value that isn't an object, and
  // the next check refuses it.
  const auto json = JsonUtils::Json::parse(AESUtils::Decrypt(bytes), nullptr, false);
  if (!json.is_object() || !json.contains("Revision") || !json["Revision"].is_number_integer() ||
      !json.contains("ConfigFileMD5Dic") || !json["ConfigFileMD5Dic"].is_object())
    return {};
  ConfigFileList list{json["Revision"].get<int64_t>(), {}};
  for (const auto& [name, value] : json["ConfigFileMD5Dic"].items()) {
    const auto digest = ReadDigest(value.is_string() ? value.get<std::string>() : "");
    // A digest may come in capitals and is stored in lower case, as the comparisons need. A name
    // has to be in lower case already, because it is used unchanged as the file name. One bad
    // entry refuses the whole list.
    if (!digest || ReadDigest(name) != name) return {};
    list.ConfigFileMD5Dic.emplace_back(name, *digest);
  }
  bool isComplete = true;
  // An empty TableSet serves to go through all row types. A list that lacks one of the game's
  // tables is refused here, before anything is downloaded; extra entries are accepted.
  tables::TableSet().ForEach([&]<class Row>(const tables::ConfigTable<Row>&) {
    isComplete = isComplete && json["ConfigFileMD5Dic"].contains(HashUtils::MD5(Row::descriptor()->name()));
  });
  return isComplete ? std::optional(std::move(list)) : std::nullopt;
}

std::string WithExtension(std::string fileName) {
  return fileName.append(ConfigDataConst::ConfigFileExtension);
}

std::string LocalPath(const std::string& fileName) {
  return ConfigDataConst::ConfigFilePersistantFolder() + WithExtension(fileName);
}

}  // namespace

void ConfigUpdateManager::FetchLatestConfigFiles(Callback finish) {
  LogUtils::Info("开始获取最新配置文件");
  updateConfigFinishCallback_ = std::move(finish);
  if (!ConfigDataConst::MobileUseCDNConfig) {
    LogUtils::Info("关闭了从CDN获取配置，直接加载");
  } else if (AppReleaseMode::isEditor && !ConfigDataConst::EditorUseCDNConfig) {
    LogUtils::Info("是编辑器，并且编辑器不使用CDN配置，直接加载全部配置");
  } else {
    return FetchCDNConfigFileList();
  }
  ConfigDataManager::Instance().LoadAllConfigDatas(updateConfigFinishCallback_);
}

void ConfigUpdateManager::FetchCDNConfigFileList() {
  setDownloadProgress(0);
  // From here on, callbacks of earlier rounds see a different number and do nothing but log.
  const int attempt = ++attempt_;
  HttpManager::Instance().DownloadFileBytes(
      ConfigDataConst::ConfigFileListJsonCDNPath(),
      [this, attempt](const std::string& bytes) {
        if (attempt == attempt_) OnListFetched(bytes);
      },
      [this, attempt](const std::string& error) {
        LogUtils::Red("下载配置列表文件出错，error: ", error);
        if (attempt == attempt_) ShowErrorDialog(error);
      });
}

void ConfigUpdateManager::OnListFetched(const std::string& bytes) {
  std::optional<ConfigFileList> list = ReadList(bytes);
  if (!list) return ShowErrorDialog("The list of game data is damaged.");
  // The list is stored before the check, because OnAllConfigDownloaded reads it from the member
  // and may run within that call.
  latestConfigFileList_ = std::move(list);
  CheckDownloadCDNConfigFile(*latestConfigFileList_);
  engine::WriteFile(ConfigDataConst::ConfigFileListJsonPersistantPath(), bytes);
}

void ConfigUpdateManager::CheckDownloadCDNConfigFile(const ConfigFileList& list) {
  downloadingFileCount_ = 0;
  // This loop counts the downloads it starts. Their responses must not be handled until it is done
  // and the total is set, or the count could reach 0 too early.
  for (const auto& [fileName, digest] : list.ConfigFileMD5Dic)
    CheckDownloadOneConfigBytes(list.Revision, fileName, digest);
  if (downloadingFileCount_ == 0) {
    LogUtils::Yellow("所有配置都是最新的，不需要下载");
    return OnAllConfigDownloaded();
  }
  totalDownloadCount_ = downloadingFileCount_;
  LogUtils::Lime("需要更新配置数量：", downloadingFileCount_, ", 全部配置数量：", list.ConfigFileMD5Dic.size());
  setHintText("UPDATING CONFIGS...");
  setDownloadProgress(0);
  Send(PanelMessageID::DownloadProgressPanel_Open);
}

void ConfigUpdateManager::CheckDownloadOneConfigBytes(int64_t revision, const std::string& fileName,
                                                      const std::string& digest) {
  // The revision is a folder on the server: table T of revision 7 is at "/Data/7/T" plus the
  // extension. Locally there is no such folder, so a new revision overwrites the old file.
  const std::string url = ConfigDataConst::ConfigCDNFolder() + std::to_string(revision) + "/" + WithExtension(fileName);
  const std::optional<std::string> local = engine::ReadFile(LocalPath(fileName));
  if (local && HashUtils::MD5(*local) == digest) {
    LogUtils::Blue("local file MD5 == cdn file MD5, cdnFilePath: ", url, ", cdnFileMD5: ", digest);
    return;
  }
  if (!local) LogUtils::Yellow("本地文件不存在，fileName: ", fileName);

  ++downloadingFileCount_;
  const auto fail = [this, url, attempt = attempt_](const std::string& error) {
    LogUtils::Error("下载单个配置出错, cdnFilePath: ", url, ", error: ", error);
    if (attempt == attempt_) ShowErrorDialog(error);
  };
  // The file is checked, then written, and only then counted. A failed one is never counted down,
  // so the count can't reach 0 in this round and no incomplete set is loaded. Files that were
  // stored match their digests in the next round and aren't fetched again.
  const auto store = [this, url, fileName, digest, fail, attempt = attempt_](const std::string& bytes) {
    if (attempt != attempt_) return;
    if (HashUtils::MD5(bytes) != digest) return fail("A file of game data arrived damaged.");
    if (!engine::WriteFile(LocalPath(fileName), bytes)) return fail("Game data can't be stored on this device.");
    --downloadingFileCount_;
    LogUtils::Lime("下载单个配置成功，cdnFilePath: ", url,
                   ", 剩余待下载文件数量downloadingFileCount: ", downloadingFileCount_);
    // With 4 files to fetch, the first one leaves 3 open: 1 - 3/4 = 0.25.
    setDownloadProgress(1 - static_cast<float>(downloadingFileCount_) / static_cast<float>(totalDownloadCount_));
    if (downloadingFileCount_ == 0) OnAllConfigDownloaded();
  };
  HttpManager::Instance().DownloadFileBytes(url, store, fail);
}

void ConfigUpdateManager::OnAllConfigDownloaded() {
  setDownloadProgress(1);
  // The digest list is rebuilt from the manifest on every successful round, even if nothing was
  // downloaded, so that it describes the files now in the folder.
  std::string digests;
  for (const auto& [fileName, digest] : latestConfigFileList_->ConfigFileMD5Dic)
    digests += tables::DigestLine(digest, WithExtension(fileName));
  if (!engine::WriteFile(ConfigDataConst::ConfigFilePersistantFolder().append(tables::kDigestList), digests))
    return ShowErrorDialog("Game data can't be stored on this device.");
  // The switch has to come first, or the packaged tables would be loaded.
  ConfigDataManager::Instance().SwitchToPersistantDataPath();
  ConfigDataManager::Instance().LoadAllConfigDatas(updateConfigFinishCallback_);
}

void ConfigUpdateManager::ShowErrorDialog(const std::string& error) {
  // Several downloads of a round can fail; the first error opens the dialog and the others are
  // only logged.
  if (isShowingErrorDialog_) return;
  isShowingErrorDialog_ = true;
  const auto retry = [this] {
    // Cleared before fetching, so that an error in the new round can open a dialog again.
    isShowingErrorDialog_ = false;
    FetchCDNConfigFileList();
  };
  PopupMessageManager::Instance().ShowWarning("ERROR", error, retry, "RETRY");
}

}  // namespace framework
