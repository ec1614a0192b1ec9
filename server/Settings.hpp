#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/core/Fields.hpp"

namespace server {

/// Server configuration. Each setting can be given in a YAML file ("port: 8888") or on the command line ("--port
/// 8888"); --help describes them.
struct Settings {
  FIELDS(Settings)
  FIELD(std::string, address, "127.0.0.1");
  FIELD(int, port, 8888);
  FIELD(bool, anyFreePort, false);
  FIELD(std::string, data, "server-data");
  FIELD(std::string, tables);
  FIELD(bool, durable, true);
  FIELD(bool, logCommands, true);

  FIELD(std::vector<int>, startCars, 1001);
  FIELD(int64_t, startCash, 1000);
  FIELD(int64_t, startCoin, 10);
  FIELD(int64_t, startSpin, 3);
  FIELD(int64_t, startVehicleTuningToken, 0);

  FIELD(std::string, minAndroidVersion);
  FIELD(std::string, minIosVersion);
  FIELD(int, maxConnections, 4000);
  FIELD(bool, refuseShortRaces, true);
  FIELD(bool, gameMaster, false);

  FIELD(std::string, mailCommand);
  FIELD(std::string, socialCommand);
};

/// Overrides the settings that the file names.
void ReadSettingsFile(const std::filesystem::path& file, Settings& settings, engine::Report& report);

/// Reads "--name value" pairs, and files given as "--settings FILE". Faults go to the report, one line each.
Settings ReadSettings(const std::vector<std::string>& words, engine::Report& report);

/// One line a setting with its meaning and default, for --help.
std::string DescribeSettings();

}  // namespace server
