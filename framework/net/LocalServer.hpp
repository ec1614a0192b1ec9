#pragma once
#include <string_view>

namespace framework {

/// The embedded game server, which lets the game run offline. A service of the world.
class LocalServer {
 public:
  static constexpr std::string_view kAddress = "127.0.0.1";

  virtual ~LocalServer() = default;
  /// 8888 unless that port was in use. Blocks while the server starts; 0 if there is no server.
  virtual int Port() const = 0;
};

}  // namespace framework
