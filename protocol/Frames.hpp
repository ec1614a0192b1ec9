#pragma once
#include <cstdint>
#include <string>
#include <string_view>

/// Length-prefixed framing of the TCP stream. The 7-byte big-endian header holds the body length (2 bytes), the version
/// (1, always 0), the command number (2) and the request's sequence number (2).
namespace protocol {

inline constexpr size_t kHeaderSize = 7;
inline constexpr size_t kMaxBodySize = 65535;

struct Frame {
  int version = 0;
  int command = 0;
  uint16_t sequence = 0;
  std::string body;
};

/// Returns an empty string if the body is larger than kMaxBodySize.
std::string WriteFrame(int command, uint16_t sequence, std::string_view body);

/// Reassembles frames from a byte stream that arrives in chunks of any size.
class FrameReader {
 public:
  void Add(std::string_view bytes);
  /// Pops the next frame; returns false until it is complete.
  bool Next(Frame& frame);
  size_t BufferedBytes() const { return bytes_.size() - read_; }

 private:
  std::string bytes_;
  size_t read_ = 0;  ///< bytes already consumed
};

}  // namespace protocol
