#include "engine/net/TcpStream.hpp"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <mutex>
#include <thread>

#include "engine/net/HappyEyeballs.hpp"

namespace engine {

using Clock = std::chrono::steady_clock;

/// Shared with every thread that uses the socket, so that its descriptor can't be reused meanwhile.
struct TcpStream::Shared {
  mutable std::mutex mutex;
  mutable std::condition_variable stateChanged;
  State state = State::Connecting;
  std::string error;
  int descriptor = -1;

  ~Shared() {
    if (descriptor >= 0) close(descriptor);
  }
  bool Is(State asked) const {
    const std::lock_guard lock(mutex);
    return state == asked;
  }
  void End(const std::string& why) {
    const std::lock_guard lock(mutex);
    if (state == State::Over) return;
    state = State::Over;
    error = why;
    if (descriptor >= 0) shutdown(descriptor, SHUT_RDWR);
    stateChanged.notify_all();
  }
  void Connect(const std::string& host, uint16_t port, float limitSeconds);
};

void TcpStream::Shared::Connect(const std::string& host, uint16_t port, float limitSeconds) {
  const auto end =
      Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<float>(limitSeconds));
  addrinfo hints{};
  hints.ai_socktype = SOCK_STREAM;
  addrinfo* addresses = nullptr;
  if (const int code = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &addresses))
    return End(gai_strerror(code));

  std::string problem;
  const int connected = ConnectToAny(addresses, end, problem, [this] { return Is(State::Connecting); });
  freeaddrinfo(addresses);
  if (connected < 0) return End(problem);
  const std::lock_guard lock(mutex);
  if (state != State::Connecting) {
    close(connected);
    return;
  }
  const int on = 1;
  const timeval limit{2, 0};
  setsockopt(connected, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
  setsockopt(connected, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof(limit));
  fcntl(connected, F_SETFL, fcntl(connected, F_GETFL) & ~O_NONBLOCK);
  descriptor = connected;
  state = State::Connected;
  stateChanged.notify_all();
}

TcpStream::TcpStream(const std::string& host, uint16_t port, float limitSeconds) : shared_(std::make_shared<Shared>()) {
  // Detached, because getaddrinfo can't be cancelled.
  std::thread([shared = shared_, host, port, limitSeconds] { shared->Connect(host, port, limitSeconds); }).detach();
}

TcpStream::~TcpStream() {
  Close();
}

TcpStream::State TcpStream::GetState() const {
  return Wait(0);
}

TcpStream::State TcpStream::Wait(float seconds) const {
  std::unique_lock lock(shared_->mutex);
  shared_->stateChanged.wait_for(lock, std::chrono::duration<float>(seconds),
                                 [this] { return shared_->state != State::Connecting; });
  return shared_->state;
}

std::string TcpStream::Error() const {
  const std::lock_guard lock(shared_->mutex);
  return shared_->error;
}

bool TcpStream::Send(std::string_view bytes) {
  const std::shared_ptr<Shared> shared = shared_;
  if (!shared->Is(State::Connected)) return false;
  while (!bytes.empty()) {
    const ssize_t sent = send(shared->descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (sent < 0 && errno == EINTR) continue;
    if (sent < 0) {
      shared->End(errno == EAGAIN ? "the other side takes nothing" : std::strerror(errno));
      return false;
    }
    bytes.remove_prefix(static_cast<size_t>(sent));
  }
  return true;
}

int TcpStream::Receive(std::span<char> buffer) {
  const std::shared_ptr<Shared> shared = shared_;
  if (!shared->Is(State::Connected)) return -1;
  ssize_t received = -1;
  do received = recv(shared->descriptor, buffer.data(), buffer.size(), 0);
  while (received < 0 && errno == EINTR);
  if (received < 0) shared->End(std::strerror(errno));
  return static_cast<int>(received);
}

void TcpStream::Close() {
  shared_->End("closed");
}

}  // namespace engine
