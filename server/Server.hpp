#pragma once
#include <memory>
#include <string>

#include "engine/core/Clock.hpp"
#include "server/Hooks.hpp"
#include "server/Settings.hpp"
#include "tables/TableSet.hpp"

namespace server {

/// A running game server with its own I/O thread (Asio coroutines over TCP). The game embeds one so that it works
/// offline; tessavin-server runs the same class for many players.
class Server {
 public:
  using Tables = std::shared_ptr<const tables::TableSet>;

  /// All time-based rules use `clock`, which must outlive the server. If `tables` is null, they are loaded from the
  /// folder in the settings. On failure, returns null and sets `errorMessage`.
  static std::unique_ptr<Server> Start(const Settings& settings, Tables tables, const engine::Clock& clock, Hooks hooks,
                                       std::string& errorMessage);
  ~Server();  ///< saves and closes all connections without a kick-out, so clients reconnect

  int Port() const;  ///< the port actually bound

  /// Runs a console command ("help" lists them) and returns its output. Thread-safe.
  std::string RunConsoleCommand(const std::string& line);

 private:
  struct Impl;
  explicit Server(std::unique_ptr<Impl> impl);
  std::unique_ptr<Impl> impl_;
};

}  // namespace server
