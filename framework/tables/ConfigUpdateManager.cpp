#include "framework/tables/ConfigUpdateManager.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/launch/FatalError.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "tables/Files.hpp"

namespace framework {

void ConfigUpdateManager::FetchLatestConfigFiles(std::function<void()> finish) {
  Run(Load(std::move(finish)));
}

engine::Task ConfigUpdateManager::Load(std::function<void()> finish) {
  co_await engine::NextFrame();
  std::string fault;
  std::optional<tables::TableSet> loaded =
      tables::LoadTables(tables::FilesIn(GetWorld().Get<engine::Resources>().Folder() / "Data"), fault);
  if (!loaded) {
    ShowFatalError(fault);
    co_return;
  }
  SetConfigTables(std::make_shared<const tables::TableSet>(std::move(*loaded)));
  Send(CoreMessageID::AllConfigLoadFinish);
  finish();
}

}  // namespace framework
