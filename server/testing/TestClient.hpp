#pragma once
#include <asio.hpp>
#include <string>
#include <vector>

#include "protocol/Commands.hpp"
#include "protocol/Frames.hpp"

namespace server {

/// A small game for tests and measurements: it logs in, asks, and keeps a copy of its player's record by the same table
/// as the real one. Calls wait for the answer.
class TestClient {
 public:
  /// Guests are known by their device.
  explicit TestClient(int port, std::string deviceID = "device");
  void Connect(int port);  ///< anew; the record stays until the next login

  /// Sends a request and waits for its answer; pushes that come first are applied and kept. An answer that doesn't come
  /// (the link has ended, or ten seconds have passed) has the result GMFailed, which no server sends.
  template <class Answer>
  Answer Ask(const google::protobuf::Message& request) {
    Answer answer;
    Ask(request, answer);
    return answer;
  }

  records::CommandResult Register(const std::string& account, const std::string& password);
  records::CommandResult Confirm(const std::string& account, const std::string& password, const std::string& checkCode);
  records::CommandResult Login(records::LoginType kind, const std::string& account, const std::string& password);
  records::CommandResult LoginAsGuest();
  records::CommandResult EnterGame();
  /// Both, as the game does it at its start.
  bool Play() { return LoginAsGuest() == records::Success && EnterGame() == records::Success; }

  void Send(std::string_view bytes);
  void Send(const google::protobuf::Message& request);
  /// The next frame, applied to the record; false when the link has ended or nothing comes in time.
  bool Receive(int milliseconds = 10'000);
  /// Receives until a push of this number comes.
  bool WaitFor(int command);
  void Close() {
    socket_.close();
    reader_ = {};
    isClosed_ = true;
  }
  bool HasLink() const { return !isClosed_; }
  bool IsClosed() { return !Receive(5000) && isClosed_; }

  records::PlayerData player;
  protocol::Frame frame;                ///< received last
  std::vector<protocol::Frame> pushes;  ///< what came before the latest answer
  records::PlatformData platform;
  int framesUntilCut = -1;  ///< the link ends after so many more frames in both directions; -1: it doesn't

 private:
  void Ask(const google::protobuf::Message& request, google::protobuf::Message& answer);
  void Apply(const protocol::Frame& received);
  void CountFrame();

  asio::io_context io_;
  asio::ip::tcp::socket socket_{io_};
  protocol::FrameReader reader_;
  uint16_t sequence_ = 0;
  uint64_t user_ = 0;
  bool isClosed_ = false;
};

/// The digest that stands for a password in the protocol.
std::string PasswordDigest(const std::string& password);

}  // namespace server
