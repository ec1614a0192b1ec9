#pragma once
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace engine {

/// A blocking TCP client socket with Nagle's algorithm off. Thread-safe: one thread may wait in Receive while another
/// sends.
class TcpStream {
 public:
  /// Resolves the host and connects to the first of its addresses that answers, on a background thread.
  TcpStream(const std::string& host, uint16_t port, float limitSeconds);
  ~TcpStream();
  TcpStream(const TcpStream&) = delete;

  enum class State { Connecting, Connected, Over };
  State Wait(float seconds) const;  ///< blocks while connecting, up to the timeout
  std::string Error() const;        ///< why it closed, for the log

  bool Send(std::string_view bytes);  ///< false when the connection is lost or stalls for two seconds
  /// Blocks for data. Returns the byte count, 0 at the end of the stream, or -1 on error.
  int Receive(std::span<char> buffer);
  void Close();  ///< unblocks Receive

  // The game doesn't use this yet.
  State GetState() const;

 private:
  struct Shared;
  std::shared_ptr<Shared> shared_;
};

}  // namespace engine
