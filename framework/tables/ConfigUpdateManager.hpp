#pragma once
#include <functional>

#include "framework/Singleton.hpp"

namespace framework {

/// Brings the tables into memory at the launch.
class ConfigUpdateManager : public ComponentSingleton<ConfigUpdateManager> {
 public:
  FIELDS(ConfigUpdateManager)
  /// Loads all tables in a later frame, tells every model ("AllConfigLoadFinish") and then calls back once. A missing
  /// or damaged table ends the launch with an error that names it.
  void FetchLatestConfigFiles(std::function<void()> finish);

 private:
  engine::Task Load(std::function<void()> finish);
};

}  // namespace framework
