#pragma once
#include <string_view>

namespace framework {

/// The game server on the device itself, so that the game needs no network: a service of the world.
class LocalServer {
 public:
  static constexpr std::string_view kAddress = "127.0.0.1";

  virtual ~LocalServer() = default;
  /// 8888 unless that was taken. Waits when the server is just starting; 0 when there is none.
  virtual int Port() const = 0;
};

}  // namespace framework
