#pragma once
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "engine/net/TcpStream.hpp"
#include "protocol/Frames.hpp"

namespace gameplay {

/// One TCP connection to the game server with its receive thread and queue of frames. A reconnect makes a new
/// Connection, so no frame of an old one can ever be delivered. While the queue is full, nothing is read, and the
/// server has to wait.
class Connection {
 public:
  enum class State { Connecting, Connected, Closed };

  Connection(const std::string& host, int port);
  ~Connection();

  /// Closed only after the last received frame has been taken, so that a kick-out before the close is never missed.
  State GetState() const;
  std::string Error() const { return stream_.Error(); }

  bool Send(std::string_view bytes) { return stream_.Send(bytes); }
  std::optional<protocol::Frame> TakeFrame();
  bool HasFrames() const;

 private:
  void ReceiveLoop();
  void SetState(State state);
  bool Queue(protocol::FrameReader& reader);  ///< returns false when the connection ends

  engine::TcpStream stream_;
  mutable std::mutex mutex_;  ///< guards the next four
  State state_ = State::Connecting;
  std::deque<protocol::Frame> frames_;
  size_t queuedBytes_ = 0;
  bool isEnding_ = false;
  std::condition_variable hasRoom_;
  std::thread receiveThread_;
};

}  // namespace gameplay
