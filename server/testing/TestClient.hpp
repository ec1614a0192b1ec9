#pragma once
#include <asio.hpp>
#include <string>
#include <vector>

#include "protocol/Commands.hpp"
#include "protocol/Frames.hpp"

namespace server {

/// A blocking client for tests and benchmarks. It keeps a copy of the player's record up to date through the same
/// command table as the real client.
class TestClient {
 public:
  /// The device ID identifies the guest account. Each `host` connects from its own loopback address.
  explicit TestClient(int port, std::string deviceID = "device", int host = 0);
  void Connect(int port);  ///< reconnects; keeps the record until the next login

  /// Sends a request and waits for its response; pushes that arrive first are applied and kept. On a disconnect or
  /// after ten seconds the result is GMFailed, which the server never sends.
  template <class Response>
  Response Ask(const google::protobuf::Message& request) {
    Response response;
    Ask(request, response);
    return response;
  }

  records::CommandResult Register(const std::string& account, const std::string& password);
  records::CommandResult Confirm(const std::string& account, const std::string& password, const std::string& checkCode);
  records::CommandResult Login(records::LoginType kind, const std::string& account, const std::string& password);
  records::CommandResult LoginAsGuest();
  records::CommandResult EnterGame();
  /// Logs in as a guest and enters the game.
  bool Play() { return LoginAsGuest() == records::Success && EnterGame() == records::Success; }

  void Send(std::string_view bytes);
  void Send(const google::protobuf::Message& request);
  /// Receives the next frame and applies it to the record. Returns false on a disconnect or timeout.
  bool Receive(int milliseconds = 10'000);
  /// Receives until a frame with this command number arrives.
  bool WaitFor(int command);
  void Close() {
    socket_.close();
    reader_ = {};
    isClosed_ = true;
  }
  bool IsConnected() const { return !isClosed_; }
  bool IsClosed() { return !Receive(5000) && isClosed_; }

  records::PlayerData player;
  protocol::Frame frame;                ///< received last
  std::vector<protocol::Frame> pushes;  ///< frames that preceded the latest response
  records::PlatformData platform;
  int framesUntilDisconnect = -1;  ///< disconnects after this many frames, sent or received; -1: never

 private:
  void Ask(const google::protobuf::Message& request, google::protobuf::Message& response);
  void Apply(const protocol::Frame& received);
  void CountFrame();

  asio::io_context io_;
  asio::ip::tcp::socket socket_{io_};
  protocol::FrameReader reader_;
  asio::ip::address_v4 address_;
  uint16_t sequence_ = 0;
  uint64_t user_ = 0;
  bool isClosed_ = false;
};

/// The MD5 digest that the protocol sends in place of a password.
std::string PasswordDigest(const std::string& password);

}  // namespace server
