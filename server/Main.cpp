#include <poll.h>
#include <signal.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>

#include "engine/core/AsyncWriter.hpp"
#include "engine/core/Log.hpp"
#include "engine/core/ResourceUsage.hpp"
#include "engine/storage/Files.hpp"
#include "server/Server.hpp"

namespace {

/// Each connection needs a file descriptor. Once there are none left, nobody gets in, because the server can only make
/// room for connections that it has accepted. So it raises the soft limit, which is low by default, and then admits no
/// more connections than fit.
void FitToFileLimit(server::Settings& settings) {
  constexpr int64_t kOtherFiles = 200;  // the database, sockets being closed, and pipes to external programs
  const int64_t files = engine::ResourceUsage::RaiseFileLimit();
  const int64_t room = files - std::min(kOtherFiles, files / 2);
  if (settings.maxConnections < 0 || room >= settings.maxConnections) return;
  engine::LogWarning("admits " + std::to_string(room) + " connections instead of " +
                     std::to_string(settings.maxConnections) + ", because the system allows this program only " +
                     std::to_string(files) + " open files (ulimit -Hn)");
  settings.maxConnections = static_cast<int>(room);
}

/// Blocks SIGINT and SIGTERM and returns a signalfd that receives them.
int OpenSignalFd() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  return signalfd(-1, &signals, SFD_CLOEXEC);
}

/// Runs console commands from standard input until "stop" or a signal. A job in the background can't read its terminal,
/// but "fg" may bring it to the front.
void RunConsole(server::Server& running, int signalFd, engine::AsyncWriter& output) {
  constexpr int kBackgroundPause = 1000;  // ms
  signal(SIGTTIN, SIG_IGN);               // or trying to read would stop it
  std::string input;
  pollfd sources[] = {{signalFd, POLLIN, 0}, {STDIN_FILENO, POLLIN, 0}};
  while (poll(sources, 2, -1) >= 0 && !sources[0].revents) {
    char buffer[1024];
    const ssize_t count = read(STDIN_FILENO, buffer, sizeof buffer);
    if (count < 0 && errno == EIO) {
      poll(sources, 1, kBackgroundPause);
      continue;
    }
    if (count <= 0) {
      sources[1].fd = -1;  // standard input is closed
      continue;
    }
    input.append(buffer, count);
    for (size_t end = input.find('\n'); end != input.npos; end = input.find('\n')) {
      const std::string line = input.substr(0, end);
      input.erase(0, end + 1);
      if (line == "stop") return;
      if (!line.empty()) output.Write(running.RunConsoleCommand(line));
    }
  }
}

int Fail(const std::string& text) {
  engine::LogError(text);
  return 1;
}

}  // namespace

int main(int count, char** arguments) {
  const std::vector<std::string> words(arguments + 1, arguments + count);
  if (!words.empty() && words[0] == "--help") {
    std::fputs(server::DescribeSettings().c_str(), stdout);
    return 0;
  }
  engine::Report report;
  server::Settings settings = server::ReadSettings(words, report);
  if (!report.Ok()) return Fail(report.lines.front());
  if (settings.tables.empty()) settings.tables = engine::PackagedFolder() / "Data";

  FitToFileLimit(settings);
  const int signalFd = OpenSignalFd();
  engine::AsyncWriter output(STDOUT_FILENO);
  const engine::Clock clock;
  std::string fault;
  const auto running = server::Server::Start(settings, nullptr, clock, server::ProgramHooks(settings), fault);
  if (!running) return Fail(fault);
  output.Write("listening on " + settings.address + ":" + std::to_string(running->Port()));
  RunConsole(*running, signalFd, output);
  return 0;
}
