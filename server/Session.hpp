#pragma once
#include <asio.hpp>
#include <memory>
#include <string>

#include "protocol/Commands.hpp"
#include "protocol/Frames.hpp"
#include "server/Outbox.hpp"

namespace server {

/// One connection, and who speaks over it. Lives as long as the coroutine that serves it.
class Session : public std::enable_shared_from_this<Session> {
 public:
  enum State { Connected, LoggedIn, InGame };

  Session(asio::ip::tcp::socket socket, Outbox& outbox);

  /// Waits for the next whole frame; false when the link has ended.
  asio::awaitable<bool> Receive(protocol::Frame& frame);
  /// Messages go out in the order of the calls. A push has the sequence 0.
  void Send(int command, const google::protobuf::Message& message, uint16_t sequence = 0);
  void Close();
  void CloseWhenSent();  ///< or after some seconds, when the other side doesn't read
  bool IsOpen() const { return socket_.is_open() && !closing_; }
  void Drop(const char* reason);  ///< closes, with a line in the log
  std::string Name() const;       ///< for the log

  // For the outbox:
  void Hold() { held_.swap(waiting_); }  ///< what is there may go after the next Release
  void Release();

  State state = Connected;
  int64_t user = 0;         ///< from LoggedIn on
  std::string device;       ///< ID of the player's device
  int64_t connectedAt = 0;  ///< all times in seconds since 1970
  int64_t heardAt = 0;      ///< when the last whole frame came; 0: none yet
  int64_t enteredAt = 0;
  int64_t playTimeSavedAt = 0;
  int64_t day = 0;  ///< since 1970; when it changes, the counts of the day begin anew
  bool isRacing = false;
  /// The offline chat lines that didn't fit into the enter-game answer. The next frame proves that the others arrived.
  std::unique_ptr<records::ChatInfoMap> chatsLeft;
  int faults = 0;  ///< frames that no client of ours sends

 private:
  bool Read();
  void Write();

  asio::ip::tcp::socket socket_;
  asio::steady_timer patience_;
  std::string address_;
  protocol::FrameReader reader_;
  Outbox& outbox_;
  std::string waiting_, held_, released_, sending_;  ///< output on its way, the last handed to the system
  bool closing_ = false;
};

}  // namespace server
