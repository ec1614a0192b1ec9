#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/core/Fields.hpp"

namespace server {

/// Server configuration, from a YAML file ("port: 8888") or the command line. --help describes each setting.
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
  FIELD(int, maxSharePerAddress, 25);
  FIELD(int, maxRequestsPerPlayer, 600);
  FIELD(int, maxRequestsPerAddress, 10'000);
  FIELD(int, maxQueuedPerAddress, 100);
  FIELD(int, maxGuestsPerAddress, 100);
  FIELD(int, maxFriendRequestsPerAddress, 100);
  FIELD(int, maxFriendRequestShare, 10);
  FIELD(int, maxLogLinesPerAddress, 1000);
  FIELD(int, maxMailsPerAddress, 20);
  FIELD(int, maxMailsPerMailbox, 5);
  FIELD(bool, refuseShortRaces, true);
  FIELD(bool, gameMaster, false);

  FIELD(std::string, mailCommand);
  FIELD(std::string, socialCommand);
};

/// Overrides the settings that the file names.
void ReadSettingsFile(const std::filesystem::path& file, Settings& settings, engine::Report& report);

/// Parses "--name value" options and "--settings FILE". Errors go to the report.
Settings ReadSettings(const std::vector<std::string>& words, engine::Report& report);

/// The text of --help.
std::string DescribeSettings();

}  // namespace server
