#pragma once
#include <string>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

/// Loads the tables at launch.
class ConfigDataManager : public ComponentSingleton<ConfigDataManager> {
 public:
  FIELDS(ConfigDataManager)

  /// Loads all tables in the next frame, sends "AllConfigLoadFinish" and then calls back. A missing or corrupt table,
  /// or an exception in a listener, is a fatal error.
  void LoadAllConfigDatas(Callback finish);
  /// From now on, read the tables downloaded from the content server.
  void SwitchToPersistantDataPath();
  std::string configDataFolerPath() const;  ///< where the tables are read from

  // The game doesn't use this yet.
  std::string GetConfigDataPath(std::string_view table) const;  ///< the file of one: "VehicleConfig"

 private:
  engine::Task LoadAllConfigs();
  void LoadConfigDataFinish();

  bool usePersistantDataPathConfig_ = false;
  Callback allConfigLoadFinishCallback_;
};

}  // namespace framework
