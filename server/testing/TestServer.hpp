#pragma once
#include <filesystem>
#include <map>
#include <mutex>

#include "server/Server.hpp"
#include "server/testing/TestClient.hpp"

namespace server {

/// An in-process server on a free port, with small tables, a temporary data folder and a manual clock.
class TestServer {
 public:
  /// Noon on a Monday, in Unix milliseconds.
  static constexpr int64_t kStart = 1'767'355'200'000 + 3 * 86'400'000;

  TestServer();
  ~TestServer();
  /// Restarts the server on the same data, with the current settings, hooks and tables.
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

/// Minimal tables that cover every command.
Server::Tables SmallTables();

}  // namespace server
