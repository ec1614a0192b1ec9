#pragma once
#include <filesystem>
#include <map>
#include <mutex>

#include "server/Server.hpp"
#include "server/testing/TestClient.hpp"

namespace server {

/// A server on a free port with a small set of tables, an empty folder of its own, and a clock that stands still.
class TestServer {
 public:
  /// Noon of a Monday.
  static constexpr int64_t kStart = 1'767'355'200'000 + 3 * 86'400'000;

  TestServer();
  ~TestServer();
  /// Ends the server, if it runs, and starts it on the same data.
  void Restart();
  int Port() const { return server->Port(); }
  std::string CheckCodeOf(const std::string& account);  ///< the one sent last

  engine::Clock clock;
  Settings settings;
  Hooks hooks;
  Server::Tables tables;
  std::unique_ptr<Server> server;

 private:
  std::mutex mutex_;
  std::map<std::string, std::string> checkCodes_;
};

/// Rows enough for every command.
Server::Tables SmallTables();

}  // namespace server
