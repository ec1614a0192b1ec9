#include "gameplay/testing/Relay.hpp"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <stdexcept>

#include "protocol/Frames.hpp"

namespace gameplay {

namespace {

constexpr int kPollMilliseconds = 2;

sockaddr_in Loopback(int port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  return address;
}

}  // namespace

Relay::Relay(std::function<int()> serverPort)
    : serverPort_(std::move(serverPort)), listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
  sockaddr_in address = Loopback(0);
  auto* generic = reinterpret_cast<sockaddr*>(&address);
  socklen_t size = sizeof address;
  if (bind(listener_, generic, size) != 0 || listen(listener_, SOMAXCONN) != 0)
    throw std::runtime_error("the relay can't listen");
  getsockname(listener_, generic, &size);
  port_ = ntohs(address.sin_port);
  thread_ = std::thread([this] { Run(); });
}

Relay::~Relay() {
  isEnding_ = true;
  thread_.join();
  close(listener_);
}

void Relay::Cut() {
  wantsCut_ = true;
  while (wantsCut_) std::this_thread::yield();
}

void Relay::CutBefore(int command) {
  const std::lock_guard lock(mutex_);
  cutCommands_.push_back(command);
}

void Relay::Push(int command, const std::string& body) {
  const std::lock_guard lock(mutex_);
  pushes_ += protocol::WriteFrame(command, 0, body);
}

int Relay::Count(int command) const {
  const std::lock_guard lock(mutex_);
  return static_cast<int>(std::ranges::count(passed_, command));
}

void Relay::Run() {
  while (!isEnding_) {
    wantsCut_ = false;
    pollfd waiting{listener_, POLLIN, 0};
    if (poll(&waiting, 1, kPollMilliseconds) <= 0) continue;
    const int game = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
    const int server = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    ++connections_;
    const sockaddr_in address = Loopback(serverPort_());
    if (!isDown && connect(server, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
      Serve(game, server);
    close(game);
    close(server);
  }
}

void Relay::Serve(int game, int server) {
  pollfd ends[] = {{game, POLLIN, 0}, {server, POLLIN, 0}};
  protocol::FrameReader readers[2];
  const int on = 1;
  for (const pollfd& end : ends) setsockopt(end.fd, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  while (!isEnding_ && !wantsCut_) {
    poll(ends, 2, kPollMilliseconds);
    if (const std::lock_guard lock(mutex_); !pushes_.empty()) {
      send(game, pushes_.data(), pushes_.size(), MSG_NOSIGNAL);
      pushes_.clear();
    }
    for (int from = 0; from < 2; ++from) {
      if (!ends[from].revents) continue;
      char buffer[4096];
      const ssize_t received = recv(ends[from].fd, buffer, sizeof buffer, 0);
      if (received <= 0) return;
      if (ends[from].fd == server && isSilent) continue;
      readers[from].Add({buffer, static_cast<size_t>(received)});
      for (protocol::Frame frame; readers[from].Next(frame);)
        if (!Forward(frame.command, protocol::WriteFrame(frame.command, frame.sequence, frame.body), ends[1 - from].fd))
          return;
    }
  }
}

/// False when the link is to be cut.
bool Relay::Forward(int command, const std::string& bytes, int to) {
  {
    const std::lock_guard lock(mutex_);
    if (const auto cut = std::ranges::find(cutCommands_, command); cut != cutCommands_.end()) {
      cutCommands_.erase(cut);
      return false;
    }
    passed_.push_back(command);
  }
  std::string_view rest = bytes;
  for (size_t piece = splits ? 1 : bytes.size(); !rest.empty(); piece *= 4) {  // the first cuts fall inside the header
    const ssize_t sent = send(to, rest.data(), std::min(piece, rest.size()), MSG_NOSIGNAL);
    if (sent < 0) return false;
    rest.remove_prefix(static_cast<size_t>(sent));
    if (splits) std::this_thread::sleep_for(std::chrono::milliseconds(kPollMilliseconds));
  }
  return true;
}

}  // namespace gameplay
