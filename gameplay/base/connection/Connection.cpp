#include "gameplay/base/connection/Connection.hpp"

#include <vector>

namespace gameplay {

namespace {

constexpr float kConnectTimeout = 10;  // s
constexpr size_t kReadSize = 65536;

}  // namespace

Connection::Connection(const std::string& host, int port)
    : stream_(host, static_cast<uint16_t>(port), kConnectTimeout), receiveThread_([this] { ReceiveLoop(); }) {}

Connection::~Connection() {
  stream_.Close();
  receiveThread_.join();
}

Connection::State Connection::GetState() const {
  const std::lock_guard lock(mutex_);
  return frames_.empty() ? state_ : State::Connected;
}

std::optional<protocol::Frame> Connection::TakeFrame() {
  const std::lock_guard lock(mutex_);
  if (frames_.empty()) return {};
  protocol::Frame frame = std::move(frames_.front());
  frames_.pop_front();
  return frame;
}

void Connection::ReceiveLoop() {
  const auto setState = [this](State state) {
    const std::lock_guard lock(mutex_);
    state_ = state;
  };
  if (stream_.Wait(kConnectTimeout) != engine::TcpStream::State::Connected) return setState(State::Closed);
  setState(State::Connected);

  std::vector<char> buffer(kReadSize);
  protocol::FrameReader reader;
  while (true) {
    const int received = stream_.Receive(buffer);
    if (received <= 0) return setState(State::Closed);
    reader.Add({buffer.data(), static_cast<size_t>(received)});
    const std::lock_guard lock(mutex_);
    for (protocol::Frame frame; reader.Next(frame);) frames_.push_back(std::move(frame));
  }
}

}  // namespace gameplay
