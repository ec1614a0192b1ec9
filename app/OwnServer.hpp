#pragma once
#include <future>
#include <memory>

#include "engine/host/Host.hpp"
#include "framework/MessageTarget.hpp"
#include "framework/net/LocalServer.hpp"

namespace server {
class Server;
}

namespace app {

/// The embedded game server. It starts on a background thread once the tables are loaded, and shares the game's clock.
/// Its data is in "server" in the data folder; an optional "settings.yaml" there takes tessavin-server's settings.
class OwnServer : public framework::LocalServer, public framework::MessageTarget {
 public:
  explicit OwnServer(engine::Host& host);
  int Port() const override;
  std::string RunConsoleCommand(const std::string& line);  ///< throws unless the server runs

 private:
  void Start();

  engine::Host& host_;
  std::shared_future<std::shared_ptr<server::Server>> server_;  ///< null when it failed to start
};

}  // namespace app
