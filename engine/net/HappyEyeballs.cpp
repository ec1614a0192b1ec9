#include "engine/net/HappyEyeballs.hpp"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <utility>
#include <vector>

namespace engine {

using Clock = std::chrono::steady_clock;

/// Returns a non-blocking socket, or -1 and the reason in errno.
static int StartConnecting(const addrinfo& address) {
  const int connecting = socket(address.ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (connecting < 0 || connect(connecting, address.ai_addr, address.ai_addrlen) == 0 || errno == EINPROGRESS)
    return connecting;
  const int error = errno;
  close(connecting);
  errno = error;
  return -1;
}

/// The error number with which a connect has ended.
static int ConnectError(int socket) {
  int error = 0;
  socklen_t size = sizeof(error);
  getsockopt(socket, SOL_SOCKET, SO_ERROR, &error, &size);
  return error;
}

int ConnectToAny(const addrinfo* addresses, Clock::time_point deadline, std::string& problem,
                 const std::function<bool()>& isStillWanted) {
  constexpr std::chrono::milliseconds kHeadStart{250};
  constexpr int kPollTime = 50;  // ms
  std::vector<pollfd> attempts;
  Clock::time_point nextStart;
  int connected = -1;
  problem = "no address";
  while (connected < 0 && (addresses || !attempts.empty()) && isStillWanted()) {
    const Clock::time_point now = Clock::now();
    if (now >= deadline) {
      problem = "no answer in time";
      break;
    }
    if (addresses && (attempts.empty() || now >= nextStart)) {
      const int attempt = StartConnecting(*std::exchange(addresses, addresses->ai_next));
      if (attempt < 0) {
        problem = std::strerror(errno);
        continue;
      }
      attempts.push_back({attempt, POLLOUT, 0});
      nextStart = now + kHeadStart;
    }
    poll(attempts.data(), attempts.size(), kPollTime);
    std::erase_if(attempts, [&](const pollfd& attempt) {
      if (!attempt.revents || connected >= 0) return false;
      if (const int error = ConnectError(attempt.fd)) {
        problem = std::strerror(error);
        close(attempt.fd);
      } else {
        connected = attempt.fd;
      }
      return true;
    });
  }
  for (const pollfd& attempt : attempts) close(attempt.fd);
  return connected;
}

}  // namespace engine
