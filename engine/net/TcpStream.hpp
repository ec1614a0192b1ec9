#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace engine {

/// One TCP connection, from its first attempt to its end. Any thread may call it; one can wait in Receive while another
/// sends. What is sent leaves at once, however short it is.
class TcpStream {
 public:
  /// Looks up the host and tries its addresses one after another, in the background.
  TcpStream(const std::string& host, uint16_t port, float limitSeconds);
  ~TcpStream();
  TcpStream(const TcpStream&) = delete;

  enum class State { Connecting, Connected, Over };
  State GetState() const;
  State Wait(float seconds) const;  ///< while it connects, but no longer than that
  std::string Error() const;        ///< why it is over, for the log

  bool Send(std::string_view bytes);  ///< false when the connection is lost or takes nothing for two seconds
  /// Waits for bytes. Gives their number, 0 when the other side will send no more, or -1 when the connection broke.
  int Receive(std::span<char> buffer);
  void Close();  ///< ends a waiting Receive

 private:
  struct Shared;
  std::shared_ptr<Shared> shared_;
};

}  // namespace engine
