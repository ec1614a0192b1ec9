#pragma once
#include <asio.hpp>
#include <memory>
#include <string>
#include <vector>

#include "protocol/Commands.hpp"
#include "protocol/Frames.hpp"
#include "server/ClientLog.hpp"
#include "server/Outbox.hpp"

namespace server {

/// The client address that all limits count by. An IPv6 user has a whole /64 network, so only that part counts.
std::string NetworkOf(const asio::ip::address& address);

/// A chat line that has been sent to the player and is still in the store, where it follows all that haven't been sent.
struct SentChat {
  uint64_t writer = 0;
  int64_t at = 0;  ///< Game::SteadySeconds
};

/// One client connection and its login state. Lives as long as the coroutine that serves it.
class Session : public std::enable_shared_from_this<Session> {
 public:
  enum State { Connected, LoggedIn, InGame };

  Session(asio::ip::tcp::socket socket, Outbox& outbox, ClientLog& log);

  /// Waits for the next complete frame; returns false once the connection is closed.
  asio::awaitable<bool> Receive(protocol::Frame& frame);
  /// Queues a message; messages are sent in call order. Pushes have sequence number 0.
  void Send(int command, const google::protobuf::Message& message, uint16_t sequence = 0);
  void Close();
  void CloseWhenSent();  ///< closes once the output is flushed, or after a timeout
  bool IsOpen() const { return socket_.is_open() && !closing_; }
  /// Whether the client has left, which Receive notices only between requests. The end of the stream can't arrive while
  /// the receive buffer is full, so a client that fills it counts as gone.
  bool HasHungUp();
  void Drop(const char* reason);  ///< closes and logs the reason
  std::string Name() const;       ///< for the log
  void Log(engine::LogLevel level, const std::string& text) { log_.Add(level, network_, text); }

  const std::string& Network() const { return network_; }  ///< see NetworkOf

  // For the outbox:
  void Hold() { held_.swap(queued_); }  ///< marks the queued output as covered by the next Release
  void Release();

  State state = Connected;
  int64_t user = 0;           ///< valid from LoggedIn on
  std::string device;         ///< ID of the player's device
  bool hasSentFrame = false;  ///< a complete one
  int64_t activeAt = 0;       ///< time of the latest frame, or of the connection; all times are Game::SteadySeconds
  int64_t enteredAt = 0;
  int64_t playTimeSavedAt = 0;
  int64_t day = 0;  ///< days since 1970; the daily counters reset when it changes
  bool isRacing = false;
  std::vector<SentChat> sentChats;  ///< those that may not have arrived, the oldest first
  bool isHeldBack = false;          ///< has met a request limit; logged once
  int strikes = 0;                  ///< invalid frames, and requests that didn't lead to a login

 private:
  bool Read();
  void Write();

  asio::ip::tcp::socket socket_;
  asio::steady_timer closeTimer_;
  std::string address_;
  std::string network_;
  protocol::FrameReader reader_;
  Outbox& outbox_;
  ClientLog& log_;
  // Output passes through these buffers in order.
  std::string queued_;    ///< not yet seen by the outbox
  std::string held_;      ///< waiting for the database sync
  std::string released_;  ///< waiting for the previous write
  std::string sending_;   ///< being written to the socket
  bool closing_ = false;
};

}  // namespace server
