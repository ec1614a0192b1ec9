#include "protocol/Frames.hpp"

namespace protocol {

std::string WriteFrame(int command, uint16_t sequence, std::string_view body) {
  if (body.size() > kMaxBodySize) return {};
  std::string frame;
  frame.reserve(kHeaderSize + body.size());
  const auto add = [&frame](size_t number) {
    frame += static_cast<char>(number >> 8);
    frame += static_cast<char>(number);
  };
  add(body.size());
  frame += '\0';
  add(static_cast<uint16_t>(command));
  add(sequence);
  return frame += body;
}

void FrameReader::Add(std::string_view bytes) {
  bytes_.erase(0, read_);
  read_ = 0;
  bytes_ += bytes;
}

bool FrameReader::Next(Frame& frame) {
  const auto number = [this](size_t at) {
    return static_cast<uint8_t>(bytes_[read_ + at]) << 8 | static_cast<uint8_t>(bytes_[read_ + at + 1]);
  };
  if (Waiting() < kHeaderSize) return false;
  const size_t length = number(0);
  if (Waiting() < kHeaderSize + length) return false;
  frame.version = static_cast<uint8_t>(bytes_[read_ + 2]);
  frame.command = number(3);
  frame.sequence = static_cast<uint16_t>(number(5));
  frame.body.assign(bytes_, read_ + kHeaderSize, length);
  read_ += kHeaderSize + length;
  if (!Waiting()) std::string().swap(bytes_), read_ = 0;
  return true;
}

}  // namespace protocol
