/*
 * Builds frames and cuts a received byte stream back into them. WriteFrame and FrameReader::Next
 * must agree on the header's offsets: length at 0, version at 2, command at 3, sequence at 5.
 */
#include "protocol/Frames.hpp"

namespace protocol {

std::string WriteFrame(int command, uint16_t sequence, std::string_view body) {
  if (body.size() > kMaxBodySize) return {};
  std::string frame;
  frame.reserve(kHeaderSize + body.size());
  const auto appendUint16 = [&frame](size_t number) {
    frame += static_cast<char>(number >> 8);
    frame += static_cast<char>(number);
  };
  appendUint16(body.size());
  frame += '\0';
  appendUint16(static_cast<uint16_t>(command));
  appendUint16(sequence);
  return frame += body;
}

void FrameReader::Add(std::string_view bytes) {
  // Consumed bytes are dropped once per chunk, so Next needn't shift the buffer for each frame.
  bytes_.erase(0, read_);
  read_ = 0;
  bytes_ += bytes;
}

bool FrameReader::Next(Frame& frame) {
  const auto readUint16 = [this](size_t offset) {
    return static_cast<uint8_t>(bytes_[read_ + offset]) << 8 | static_cast<uint8_t>(bytes_[read_ + offset + 1]);
  };
  if (BufferedBytes() < kHeaderSize) return false;
  const size_t length = readUint16(0);
  // Nothing is consumed yet, so the header is simply read again after the next Add.
  if (BufferedBytes() < kHeaderSize + length) return false;
  frame.version = static_cast<uint8_t>(bytes_[read_ + 2]);
  frame.command = readUint16(3);
  frame.sequence = static_cast<uint16_t>(readUint16(5));
  frame.body.assign(bytes_, read_ + kHeaderSize, length);
  read_ += kHeaderSize + length;
  if (!BufferedBytes()) {
    // Unlike clear(), the swap also gives up the buffer's memory.
    std::string().swap(bytes_);
    read_ = 0;
  }
  return true;
}

}  // namespace protocol
