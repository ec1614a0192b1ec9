#pragma once
#include <cstdint>
#include <string>
#include <string_view>

/// The stream between game and server: each message travels behind a header of seven bytes with the length of its
/// body, the version 0, its command and the request's sequence number, the highest byte first.
namespace protocol {

inline constexpr size_t kHeaderSize = 7;
inline constexpr size_t kMaxBodySize = 65535;

struct Frame {
  int version = 0;
  int command = 0;
  uint16_t sequence = 0;
  std::string body;
};

/// Bodies above kMaxBodySize can't be sent; the result is then empty.
std::string WriteFrame(int command, uint16_t sequence, std::string_view body);

/// Cuts frames out of the bytes as they arrive, in pieces of any length.
class FrameReader {
 public:
  void Add(std::string_view bytes);
  /// Takes the next frame; false until all of it is there.
  bool Next(Frame& frame);
  size_t Waiting() const { return bytes_.size() - read_; }

 private:
  std::string bytes_;
  size_t read_ = 0;  ///< of these, the frames already taken
};

}  // namespace protocol
