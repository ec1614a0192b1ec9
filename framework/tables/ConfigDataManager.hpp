#pragma once
#include <string>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

/// Brings the tables into memory at the launch.
class ConfigDataManager : public ComponentSingleton<ConfigDataManager> {
 public:
  FIELDS(ConfigDataManager)

  /// Loads all tables in the next frame, tells every model ("AllConfigLoadFinish") and then calls back. A missing or
  /// damaged table ends the launch with an error that names it.
  void LoadAllConfigDatas(Callback finish);
  /// From now on the tables are those fetched from the content server.
  void SwitchToPersistantDataPath();
  std::string configDataFolerPath() const;  ///< where the tables are read from

 private:
  engine::Task LoadAllConfigs();
  void LoadConfigDataFinish();

  bool usePersistantDataPathConfig_ = false;
  Callback allConfigLoadFinishCallback_;
};

}  // namespace framework
