#include <cstdio>

#include "app/Game.hpp"
#include "engine/host/LastWords.hpp"

int main(int count, char** arguments) {
  engine::LeaveLastWords();
  engine::HostOptions options;
  app::GameOptions gameOptions;
  bool help = false;
  engine::CommandLine line;
  options.AddTo(line);
  gameOptions.AddTo(line);
  line.Add({"--help", "", "this list", [&](const std::string&) { return help = true; }});
  const std::string fault = line.Read(std::vector<std::string>(arguments + 1, arguments + count));
  if (help) {
    std::printf("Usage: ./play [OPTIONS]\n%s", line.Help().c_str());
    return 0;
  }
  if (!fault.empty()) {
    std::fprintf(stderr, "%s\n", fault.c_str());
    return 1;
  }

  try {
    engine::ComponentTypes types;
    app::Game::AddTypes(types);
    engine::Host host(options, types);
    app::Game game(host, gameOptions);
    return host.Run();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "The game can't start: %s\n", error.what());
    return 1;
  }
}
