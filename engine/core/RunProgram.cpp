/*
 * Runs a child process whose standard input and output are one end of a socket pair, while the
 * parent uses the other end. RunProgram starts the child, Communicate exchanges data until end of
 * file or the deadline, and WaitForExit then collects the exit code. Both work towards the same
 * deadline, so the timeout covers them together.
 */
#include "engine/core/RunProgram.hpp"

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

namespace engine {
namespace {

using Deadline = std::chrono::steady_clock::time_point;

int MillisecondsUntil(Deadline deadline) {
  const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(deadline - std::chrono::steady_clock::now());
  // Clamped at 0, because poll takes a negative timeout as "wait forever".
  return static_cast<int>(std::max<int64_t>(0, left.count()));
}

/// Writes the child's input and reads its output until end of file.
bool Communicate(int channel, const std::string& input, std::string& output, Deadline deadline) {
  size_t sent = 0;
  // Closing just the sending direction gives the child end of file on its input, while its output
  // can still arrive.
  if (input.empty()) shutdown(channel, SHUT_WR);
  for (char buffer[4096];;) {
    // Waits for POLLOUT only while input remains; a writable socket would otherwise wake poll at
    // once, and the loop would spin.
    pollfd event{channel, static_cast<short>(sent < input.size() ? POLLIN | POLLOUT : POLLIN), 0};
    if (poll(&event, 1, MillisecondsUntil(deadline)) <= 0) return false;
    if (event.revents & POLLOUT) {
      // MSG_NOSIGNAL prevents the SIGPIPE that would end this process when the child has closed
      // its input. MSG_DONTWAIT sends only what fits, so that a child blocked on its own output
      // still gets read.
      const ssize_t count = send(channel, input.data() + sent, input.size() - sent, MSG_NOSIGNAL | MSG_DONTWAIT);
      // If sending fails, the rest of the input is dropped, but the output is still read.
      sent = count > 0 ? sent + count : input.size();
      if (sent == input.size()) shutdown(channel, SHUT_WR);
    }
    if (!(event.revents & (POLLIN | POLLHUP))) continue;
    const ssize_t count = recv(channel, buffer, sizeof buffer, 0);
    if (count <= 0) return true;
    output.append(buffer, count);
  }
}

/// Returns the child's exit code; kills it at the deadline.
int WaitForExit(pid_t program, Deadline deadline) {
  int status = 0;
  while (waitpid(program, &status, WNOHANG) == 0) {
    if (MillisecondsUntil(deadline) == 0) {
      kill(program, SIGKILL);
      // Collects the killed child, which would otherwise stay a zombie. Its status then tells of a
      // signal, so the result is -1.
      waitpid(program, &status, 0);
      break;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}  // namespace

std::optional<std::string> RunProgram(const std::vector<std::string>& command, const std::string& input,
                                      std::chrono::seconds timeout) {
  int channel[2];  // one socket pair serves as both standard input and output
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, channel) != 0) return {};
  std::vector<char*> arguments;
  for (const std::string& word : command) arguments.push_back(const_cast<char*>(word.c_str()));
  arguments.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, channel[1], STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&actions, channel[1], STDOUT_FILENO);
  // The child must inherit neither our file descriptors (sockets) nor our blocked signals.
  posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  sigset_t noSignals;
  sigemptyset(&noSignals);
  posix_spawnattr_setsigmask(&attributes, &noSignals);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);
  pid_t child = 0;
  const bool hasStarted = posix_spawnp(&child, arguments[0], &actions, &attributes, arguments.data(), environ) == 0;
  posix_spawnattr_destroy(&attributes);
  posix_spawn_file_actions_destroy(&actions);
  // While the parent held this end open too, recv would never see end of file.
  close(channel[1]);

  std::string output;
  const Deadline deadline = std::chrono::steady_clock::now() + timeout;
  if (hasStarted) Communicate(channel[0], input, output, deadline);
  close(channel[0]);
  if (!hasStarted || WaitForExit(child, deadline) != 0) return {};
  return output;
}

}  // namespace engine
