/*
 * Reads all tables from one folder in a task and publishes them as a whole, then announces them.
 * The folder is chosen when the task reads it, so SwitchToPersistantDataPath has to come before
 * that. If loading fails, the current tables stay and the callback doesn't run.
 */
#include "framework/tables/ConfigDataManager.hpp"

#include "framework/FatalError.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/tables/ConfigDataConst.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "tables/Files.hpp"

namespace framework {

void ConfigDataManager::LoadAllConfigDatas(Callback finish) {
  LogUtils::Info("开始加载配置表数据");
  allConfigLoadFinishCallback_ = std::move(finish);
  Run(LoadAllConfigs());
}

void ConfigDataManager::SwitchToPersistantDataPath() {
  LogUtils::Info("改为从PersistantDataPath加载配置");
  usePersistantDataPathConfig_ = true;
}

std::string ConfigDataManager::configDataFolerPath() const {
  return usePersistantDataPathConfig_ ? ConfigDataConst::ConfigFilePersistantFolder()
                                      : ConfigDataConst::ConfigFileStreamingFolder();
}

std::string ConfigDataManager::GetConfigDataPath(std::string_view table) const {
  return configDataFolerPath() + tables::FileName(table);
}

engine::Task ConfigDataManager::LoadAllConfigs() {
  // The caller gets control back before the tables change or its callback runs.
  co_await engine::NextFrame();
  std::string fault;
  std::optional<tables::TableSet> loaded = tables::LoadTables(tables::FilesIn(configDataFolerPath()), fault);
  if (!loaded) {
    ShowFatalError(fault);
    co_return;
  }
  // The tables have to be in place before the message goes out, because listeners may read them.
  SetConfigTables(std::move(*loaded));
  try {
    LoadConfigDataFinish();
  } catch (const std::exception& error) {
    ShowFatalError(std::string("The game can't start: ") + error.what());
  }
}

void ConfigDataManager::LoadConfigDataFinish() {
  LogUtils::Info("全部配置加载完成");
  // Listeners finish before the launch goes on through the callback.
  Send(CoreMessageID::AllConfigLoadFinish);
  if (allConfigLoadFinishCallback_) allConfigLoadFinishCallback_();
}

}  // namespace framework
