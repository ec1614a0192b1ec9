#pragma once
#include <future>
#include <memory>

#include "engine/host/Host.hpp"
#include "framework/bus/MessageTarget.hpp"
#include "framework/net/LocalServer.hpp"

namespace server {
class Server;
}

namespace app {

/// The game's own server. It starts on another thread as soon as it is known which tables hold, and goes by the game's
/// clock. Its data lie in "server" in the app's folder; a "settings.yaml" there may say what tessavin-server's says.
class OwnServer : public framework::LocalServer, public framework::MessageTarget {
 public:
  explicit OwnServer(engine::Host& host);
  int Port() const override;

 private:
  void Start();

  engine::Host& host_;
  std::shared_future<std::shared_ptr<server::Server>> server_;  ///< null when it can't run
};

}  // namespace app
