#include <malloc.h>
#include <poll.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include <cstdio>

#include "engine/storage/Files.hpp"
#include "server/Server.hpp"

namespace {

/// Every connection is a file to the system, which allows few unless asked.
void AllowManyConnections() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
}

/// From now on the signals to end come as something to read.
int EndSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGINT);
  sigaddset(&signals, SIGTERM);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  return signalfd(-1, &signals, SFD_CLOEXEC);
}

/// Does what the operator types until a word or a signal ends the server.
void ObeyOperator(server::Server& running, int endSignals) {
  std::string typed;
  pollfd sources[] = {{endSignals, POLLIN, 0}, {STDIN_FILENO, POLLIN, 0}};
  while (poll(sources, 2, -1) >= 0 && !sources[0].revents) {
    char buffer[1024];
    const ssize_t count = read(STDIN_FILENO, buffer, sizeof buffer);
    if (count <= 0) {
      sources[1].fd = -1;  // nobody types
      continue;
    }
    typed.append(buffer, count);
    for (size_t end = typed.find('\n'); end != typed.npos; end = typed.find('\n')) {
      const std::string line = typed.substr(0, end);
      typed.erase(0, end + 1);
      if (line == "stop") return;
      if (!line.empty()) std::printf("%s\n", running.Operate(line).c_str());
      std::fflush(stdout);
    }
  }
}

int Fail(const std::string& text) {
  std::fprintf(stderr, "%s\n", text.c_str());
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

  AllowManyConnections();
  mallopt(M_MMAP_THRESHOLD, 1 << 20);  // the 16 MB that checking a password takes go back to the system at once
  const int endSignals = EndSignals();
  const engine::Clock clock;
  std::string fault;
  const auto running = server::Server::Start(settings, nullptr, clock, server::ProgramHooks(settings), fault);
  if (!running) return Fail(fault);
  std::printf("listening on %s:%d\n", settings.address.c_str(), running->Port());
  std::fflush(stdout);
  ObeyOperator(*running, endSignals);
  return 0;
}
