/*
 * Reads the server's bytes on a thread of its own, cuts them into frames and queues these until
 * the owner takes them. The mutex guards what both threads share, and a byte count limits how far
 * the reader may run ahead.
 */
#include "gameplay/base/connection/Connection.hpp"

#include <vector>

namespace gameplay {

namespace {

constexpr float kConnectTimeout = 10;  // s
constexpr size_t kReadSize = 65536;
constexpr size_t kMaxQueuedBytes = 4 * protocol::kMaxBodySize;  // far more than the server ever has to say at once

size_t SizeOf(const protocol::Frame& frame) {
  return protocol::kHeaderSize + frame.body.size();
}

}  // namespace

// The thread is the last member, so the stream, mutex and queue exist before ReceiveLoop touches
// them.
Connection::Connection(const std::string& host, int port)
    : stream_(host, static_cast<uint16_t>(port), kConnectTimeout), receiveThread_([this] { ReceiveLoop(); }) {}

Connection::~Connection() {
  {
    // Set under the mutex, so that Queue can't miss it between testing its condition and going to
    // sleep.
    const std::lock_guard lock(mutex_);
    isEnding_ = true;
  }
  hasRoom_.notify_one();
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
  queuedBytes_ -= SizeOf(frame);
  hasRoom_.notify_one();
  return frame;
}

bool Connection::HasFrames() const {
  const std::lock_guard lock(mutex_);
  return !frames_.empty();
}

void Connection::SetState(State state) {
  const std::lock_guard lock(mutex_);
  state_ = state;
}

bool Connection::Queue(protocol::FrameReader& reader) {
  std::unique_lock lock(mutex_);
  for (protocol::Frame frame; reader.Next(frame);) {
    queuedBytes_ += SizeOf(frame);
    frames_.push_back(std::move(frame));
  }
  // Checked after the whole batch is queued, so the count can pass the limit by what one read
  // completed. Reading resumes as soon as it drops below.
  hasRoom_.wait(lock, [this] { return queuedBytes_ < kMaxQueuedBytes || isEnding_; });
  return !isEnding_;
}

void Connection::ReceiveLoop() {
  if (stream_.Wait(kConnectTimeout) != engine::TcpStream::State::Connected) return SetState(State::Closed);
  SetState(State::Connected);

  std::vector<char> buffer(kReadSize);
  protocol::FrameReader reader;
  while (true) {
    const int received = stream_.Receive(buffer);
    if (received <= 0) return SetState(State::Closed);
    reader.Add({buffer.data(), static_cast<size_t>(received)});
    if (!Queue(reader)) return;
  }
}

}  // namespace gameplay
