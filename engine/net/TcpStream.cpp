#include "engine/net/TcpStream.hpp"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <functional>
#include <mutex>
#include <thread>

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

/// Empty when connected, else what went wrong.
std::string Reach(int file, const addrinfo& address, Clock::time_point end, const std::function<bool()>& wanted) {
  if (connect(file, address.ai_addr, address.ai_addrlen) == 0) return {};
  if (errno != EINPROGRESS) return std::strerror(errno);
  while (wanted() && Clock::now() < end) {
    pollfd waiting{file, POLLOUT, 0};
    if (poll(&waiting, 1, 50) <= 0) continue;
    int error = 0;
    socklen_t size = sizeof(error);
    getsockopt(file, SOL_SOCKET, SO_ERROR, &error, &size);
    return error ? std::strerror(error) : "";
  }
  return "no answer in time";
}

}  // namespace

/// Lives as long as anyone still uses the socket, so that its number can't be given to another one meanwhile.
struct TcpStream::Shared {
  mutable std::mutex mutex;
  mutable std::condition_variable decided;
  State state = State::Connecting;
  std::string error;
  int file = -1;

  ~Shared() {
    if (file >= 0) close(file);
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
    if (file >= 0) shutdown(file, SHUT_RDWR);
    decided.notify_all();
  }
  void Connect(const std::string& host, uint16_t port, float limitSeconds);
};

void TcpStream::Shared::Connect(const std::string& host, uint16_t port, float limitSeconds) {
  const auto end =
      Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<float>(limitSeconds));
  addrinfo hints{};
  hints.ai_socktype = SOCK_STREAM;
  addrinfo* addresses = nullptr;
  if (const int fault = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &addresses))
    return End(gai_strerror(fault));

  std::string problem = "no address";
  for (const addrinfo* address = addresses; address && !problem.empty(); address = address->ai_next) {
    const int made = socket(address->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (made < 0) continue;
    problem = Reach(made, *address, end, [this] { return Is(State::Connecting); });
    const std::lock_guard lock(mutex);
    if (!problem.empty() || state != State::Connecting) {
      close(made);
      continue;
    }
    const int on = 1;
    const timeval limit{2, 0};
    setsockopt(made, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
    setsockopt(made, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof(limit));
    fcntl(made, F_SETFL, fcntl(made, F_GETFL) & ~O_NONBLOCK);
    file = made;
    state = State::Connected;
    decided.notify_all();
  }
  freeaddrinfo(addresses);
  if (!problem.empty()) End(problem);
}

TcpStream::TcpStream(const std::string& host, uint16_t port, float limitSeconds) : shared_(std::make_shared<Shared>()) {
  // On its own, since looking up a name can't be cut short.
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
  shared_->decided.wait_for(lock, std::chrono::duration<float>(seconds),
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
    const ssize_t sent = send(shared->file, bytes.data(), bytes.size(), MSG_NOSIGNAL);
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
  do received = recv(shared->file, buffer.data(), buffer.size(), 0);
  while (received < 0 && errno == EINTR);
  if (received < 0) shared->End(std::strerror(errno));
  return static_cast<int>(received);
}

void TcpStream::Close() {
  shared_->End("closed");
}

}  // namespace engine
