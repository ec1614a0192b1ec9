/*
 * Splits a client's byte stream into frames and sends messages back through a chain of four
 * buffers. Send fills queued_, the outbox moves it on with Hold and, after the database sync, with
 * Release, and Write passes it to the socket one write at a time. Closing the socket wakes a
 * waiting Receive, which ends the coroutine that serves the session.
 */
#include "server/Session.hpp"

#include <poll.h>

namespace server {

// Several times the largest burst of responses; beyond it the client isn't reading.
constexpr size_t kMaxBufferedBytes = 1 << 20;
constexpr std::chrono::seconds kFlushTimeout{5};
// Far more than the game ever sends ahead, and less than a receive buffer holds.
constexpr size_t kMaxUnreadBytes = 32 << 10;

std::string NetworkOf(const asio::ip::address& address) {
  if (address.is_v4()) return address.to_string();
  const asio::ip::address_v6 full = address.to_v6();
  // Unwraps IPv4 clients that arrive over an IPv6 socket. The first 8 bytes of their mapped
  // addresses are all zero, so below they would all count as one network.
  if (full.is_v4_mapped()) return asio::ip::make_address_v4(asio::ip::v4_mapped, full).to_string();
  constexpr size_t kNetworkBytes = 8;
  asio::ip::address_v6::bytes_type bytes = full.to_bytes();
  std::fill(bytes.begin() + kNetworkBytes, bytes.end(), 0);
  return asio::ip::address_v6(bytes).to_string();
}

Session::Session(asio::ip::tcp::socket socket, Outbox& outbox, ClientLog& log)
    : socket_(std::move(socket)), closeTimer_(socket_.get_executor()), outbox_(outbox), log_(log) {
  asio::error_code ignored;
  socket_.set_option(asio::ip::tcp::no_delay(true), ignored);
  socket_.set_option(asio::socket_base::keep_alive(true), ignored);
  // Read depends on this: a blocking read would stall all sessions.
  socket_.non_blocking(true, ignored);
  // Kept as text, since a closed socket can't tell its peer any more and the log still needs it.
  const asio::ip::address address = socket_.remote_endpoint(ignored).address();
  address_ = address.to_string();
  network_ = NetworkOf(address);
}

asio::awaitable<bool> Session::Receive(protocol::Frame& frame) {
  while (IsOpen() && !reader_.Next(frame)) {
    // Waiting for readability needs no buffer, which keeps idle connections small.
    asio::error_code error;
    co_await socket_.async_wait(asio::socket_base::wait_read, asio::redirect_error(asio::use_awaitable, error));
    if (!error && Read()) continue;
    // Leftover bytes are an unfinished frame. If the session was closed on this side, the reason
    // isn't logged twice.
    if (IsOpen() && reader_.BufferedBytes()) Drop("disconnected inside a frame");
    co_return false;
  }
  co_return IsOpen();
}

bool Session::Read() {
  char buffer[16384];
  asio::error_code error;
  const size_t count = socket_.read_some(asio::buffer(buffer), error);
  reader_.Add({buffer, count});
  // Readiness can be a false alarm, after which Receive just waits again. The end of the stream
  // arrives as an error.
  return !error || error == asio::error::would_block;
}

void Session::Send(int command, const google::protobuf::Message& message, uint16_t sequence) {
  if (!IsOpen()) return;
  const std::string frame = protocol::WriteFrame(command, sequence, message.SerializeAsString());
  if (frame.empty())
    return Log(engine::LogLevel::Error, protocol::CommandName(command) + " for " + Name() + " is too long");
  // Only the first message since the last Hold registers the session.
  if (queued_.empty()) outbox_.Add(shared_from_this());
  queued_ += frame;
  if (queued_.size() + held_.size() + released_.size() > kMaxBufferedBytes) Drop("output buffer overflow");
}

void Session::Release() {
  released_ += held_;
  // Unlike clear(), the swap also frees the memory.
  std::string().swap(held_);
  // Two writes at once could mix their bytes. If one is running, its handler sends the rest.
  if (sending_.empty() && !released_.empty()) Write();
}

void Session::Write() {
  sending_.swap(released_);
  asio::async_write(socket_, asio::buffer(sending_), [self = shared_from_this()](asio::error_code error, size_t) {
    std::string().swap(self->sending_);
    // Output still queued or held keeps a closing session open, as a later Release will write it.
    if (error || (self->closing_ && self->released_.empty() && self->held_.empty() && self->queued_.empty()))
      self->Close();
    else if (!self->released_.empty())
      self->Write();
  });
}

bool Session::HasHungUp() {
  if (!socket_.is_open()) return true;
  pollfd event{socket_.native_handle(), POLLRDHUP, 0};
  asio::error_code ignored;
  // Poll returns at once; a failure also counts as gone.
  return poll(&event, 1, 0) != 0 || socket_.available(ignored) > kMaxUnreadBytes;
}

void Session::Close() {
  asio::error_code ignored;
  // Lets go of the session that the timer's handler keeps alive.
  closeTimer_.cancel();
  socket_.shutdown(asio::socket_base::shutdown_both, ignored);
  socket_.close(ignored);
}

void Session::Drop(const char* reason) {
  Log(engine::LogLevel::Warning, "closed " + Name() + ": " + reason);
  Close();
}

std::string Session::Name() const {
  return "user " + std::to_string(user) + " at " + address_;
}

void Session::CloseWhenSent() {
  closing_ = true;
  // Without a pending write, no handler would come to close the socket.
  if (queued_.empty() && held_.empty() && released_.empty() && sending_.empty()) return Close();
  closeTimer_.expires_after(kFlushTimeout);
  closeTimer_.async_wait([self = shared_from_this()](asio::error_code) { self->Close(); });
}

}  // namespace server
