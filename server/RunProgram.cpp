#include "server/RunProgram.hpp"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <thread>

extern char** environ;

namespace server {
namespace {

constexpr std::chrono::seconds kPatience{8};  // the player waits for an answer, ten seconds at most

using Time = std::chrono::steady_clock::time_point;

int Milliseconds(Time until) {
  const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(until - std::chrono::steady_clock::now());
  return static_cast<int>(std::max<int64_t>(0, left.count()));
}

/// Hands the input over and reads until the program closes its output.
bool Talk(int channel, const std::string& input, std::string& output, Time end) {
  size_t sent = 0;
  if (input.empty()) shutdown(channel, SHUT_WR);
  for (char buffer[4096];;) {
    pollfd event{channel, static_cast<short>(sent < input.size() ? POLLIN | POLLOUT : POLLIN), 0};
    if (poll(&event, 1, Milliseconds(end)) <= 0) return false;
    if (event.revents & POLLOUT) {
      const ssize_t count = send(channel, input.data() + sent, input.size() - sent, MSG_NOSIGNAL | MSG_DONTWAIT);
      sent = count > 0 ? sent + count : input.size();
      if (sent == input.size()) shutdown(channel, SHUT_WR);
    }
    if (!(event.revents & (POLLIN | POLLHUP))) continue;
    const ssize_t count = recv(channel, buffer, sizeof buffer, 0);
    if (count <= 0) return true;
    output.append(buffer, count);
  }
}

/// The program's exit code; it is ended when it takes too long.
int WaitFor(pid_t program, Time end) {
  int status = 0;
  while (waitpid(program, &status, WNOHANG) == 0) {
    if (Milliseconds(end) == 0) {
      kill(program, SIGKILL);
      waitpid(program, &status, 0);
      break;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace

std::optional<std::string> RunProgram(const std::vector<std::string>& words, const std::string& input) {
  int channel[2];  // one socket for both directions: a pipe for each would need closing in every other child
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, channel) != 0) return {};
  std::vector<char*> arguments;
  for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
  arguments.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, channel[1], STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&actions, channel[1], STDOUT_FILENO);
  // The program must keep neither the server's port and connections nor its deafness to signals.
  posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  sigset_t noSignals;
  sigemptyset(&noSignals);
  posix_spawnattr_setsigmask(&attributes, &noSignals);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);
  pid_t child = 0;
  const bool runs = posix_spawnp(&child, arguments[0], &actions, &attributes, arguments.data(), environ) == 0;
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&actions);
  close(channel[1]);

  std::string output;
  const Time end = std::chrono::steady_clock::now() + kPatience;
  if (runs) Talk(channel[0], input, output, end);
  close(channel[0]);
  if (!runs || WaitFor(child, end) != 0) return {};
  return output;
}

}  // namespace server
