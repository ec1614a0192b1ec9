#pragma once
#include <memory>
#include <string>

#include "engine/core/Clock.hpp"
#include "server/Hooks.hpp"
#include "server/Settings.hpp"
#include "tables/TableSet.hpp"

namespace server {

/// A running game server with a thread of its own. The game starts one for itself, so that it needs no network;
/// tessavin-server is the same for many players.
class Server {
 public:
  using Tables = std::shared_ptr<const tables::TableSet>;

  /// All rules about time go by `clock`, which must outlive the server. Without `tables` it reads those of the
  /// settings. Null when the server can't run; `fault` then says why, in one line.
  static std::unique_ptr<Server> Start(const Settings& settings, Tables tables, const engine::Clock& clock, Hooks hooks,
                                       std::string& fault);
  ~Server();  ///< saves and says goodbye to nobody: the players come back by themselves

  int Port() const;  ///< where it listens

  /// A word of the operator, see Operate("help"). Returns what there is to say.
  std::string Operate(const std::string& line);

 private:
  struct Running;
  explicit Server(std::unique_ptr<Running> running);
  std::unique_ptr<Running> running_;
};

}  // namespace server
