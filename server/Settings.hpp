#pragma once
#include <string>
#include <vector>

#include "engine/core/Fields.hpp"

namespace server {

/// What whoever runs a server decides. Each may stand in a file ("port: 8888") or on the command line ("--port 8888").
struct Settings {
  FIELDS(Settings)
  FIELD(std::string, address, "127.0.0.1");  // 0.0.0.0 lets other devices in; put an encrypted tunnel before it
  FIELD(int, port, 8888);
  FIELD(bool, anyFreePort, false);          // when the port is taken
  FIELD(std::string, data, "server-data");  // folder of the database
  FIELD(std::string, tables, "tables");     // folder of the compiled tables
  FIELD(bool, durable, true);  // waits for the disk before each answer; off, a power cut loses the last seconds

  FIELD(std::vector<int>, startCars, 1001);
  FIELD(int64_t, startCash, 1000);
  FIELD(int64_t, startCoin, 10);
  FIELD(int64_t, startSpin, 3);
  FIELD(int64_t, startVehicleTuningToken, 0);

  FIELD(std::string, minAndroidVersion);  // "1.4": older apps must update; empty lets all in
  FIELD(std::string, minIosVersion);
  FIELD(int, maxConnections, 4000);
  FIELD(bool, refuseShortRaces, true);  // race times that no car reaches; off for load tests only
  FIELD(bool, gameMaster, false);       // lets every player use the commands of the developers' tools

  FIELD(std::string, mailCommand);  // sends check codes: "/usr/sbin/sendmail", called with the address alone
  // Tells whose access token it reads from its standard input: prints the social network's user ID.
  FIELD(std::string, socialCommand);
};

/// Reads "--name value" pairs, and files given as "--settings FILE". Faults go to the report, one line each.
Settings ReadSettings(const std::vector<std::string>& words, engine::Report& report);

/// One line a setting with its default, for --help.
std::string DescribeSettings();

}  // namespace server
