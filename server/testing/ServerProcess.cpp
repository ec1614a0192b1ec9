/*
 * Starts the server as a child process, learns its port from the line it prints, and ends it by
 * signal. The constructor blocks until that line arrives or the output ends, so an object that got
 * constructed has a listening server. A process ID of 0 marks a child that has been reaped.
 */
#include "server/testing/ServerProcess.hpp"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <fstream>
#include <stdexcept>
#include <thread>

#include "engine/storage/Files.hpp"

extern char** environ;

namespace server {

ServerProcess::ServerProcess(std::filesystem::path data, std::vector<std::string> settings, int maxFiles, int log) {
  std::vector<std::string> command = {engine::PackagedFolder().replace_filename("tessavin-server"), "--port", "0",
                                      "--data", data};
  command.insert(command.end(), settings.begin(), settings.end());
  // prlimit sets the limit and then becomes the command after it, so the process ID stays that of
  // the server.
  if (maxFiles) command.insert(command.begin(), {"prlimit", "--nofile=" + std::to_string(maxFiles)});
  std::vector<char*> arguments;
  for (std::string& word : command) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  int output[2];
  if (pipe2(output, O_CLOEXEC) != 0) throw std::runtime_error("no pipe");
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, output[1], STDOUT_FILENO);
  posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  if (log >= 0)
    posix_spawn_file_actions_adddup2(&actions, log, STDERR_FILENO);
  else
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  const int result = posix_spawnp(&pid_, arguments[0], &actions, nullptr, arguments.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  // The parent must give up its write end: otherwise a child that dies early would bring no end of
  // file, and the read below would wait forever.
  close(output[1]);
  std::FILE* lines = fdopen(output[0], "r");
  // "listening on host:4711" yields 4711; the host is skipped up to the colon.
  const bool listens = result == 0 && std::fscanf(lines, "listening on %*[^:]:%d", &port_) == 1;
  std::fclose(lines);
  if (!listens) throw std::runtime_error(command[0] + " doesn't start");
}

ServerProcess::~ServerProcess() {
  // After Stop or Kill the ID is 0, and kill with 0 would signal the caller's own process group.
  if (pid_) Stop();
}

bool ServerProcess::Stop() {
  constexpr std::chrono::milliseconds kStep{10};
  kill(pid_, SIGTERM);
  for (auto left = std::chrono::milliseconds(std::chrono::seconds(10)); left > kStep; left -= kStep) {
    if (waitpid(pid_, nullptr, WNOHANG) != 0) {
      pid_ = 0;
      return true;
    }
    std::this_thread::sleep_for(kStep);
  }
  Kill();
  return false;
}

int64_t ServerProcess::Memory() const {
  std::ifstream numbers("/proc/" + std::to_string(pid_) + "/statm");
  int64_t all = 0;
  int64_t resident = 0;
  numbers >> all >> resident;
  // statm counts in pages, so 1000 resident pages of 4096 bytes give 4,096,000.
  return resident * getpagesize();
}

void ServerProcess::Kill() {
  kill(pid_, SIGKILL);
  waitpid(pid_, nullptr, 0);
  pid_ = 0;
}

}  // namespace server
