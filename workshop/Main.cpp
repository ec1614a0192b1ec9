#include <cstdio>
#include <exception>
#include <vector>

#include "engine/host/CrashHandler.hpp"
#include "workshop/Commands.hpp"

static int Run(const workshop::Command& command, workshop::Words words) try {
  return command.run(words);
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}

int main(int count, char** arguments) {
  engine::InstallCrashHandler();
  const std::vector<std::string> words(arguments + 1, arguments + count);
  if (!words.empty())
    for (const workshop::Command& command : workshop::Commands())
      if (words[0] == command.name && words[0] != "help") return Run(command, workshop::Words(words).subspan(1));

  const bool asked = words.empty() || words[0] == "help";
  if (!asked) std::fprintf(stderr, "There is no '%s'. ", words[0].c_str());
  std::FILE* out = asked ? stdout : stderr;
  std::fputs("Usage: ./lab COMMAND ...\n", out);
  for (const workshop::Command& command : workshop::Commands())
    std::fprintf(out, "  %s %s\n      %s\n", command.name, command.usage, command.what);
  return asked ? 0 : 1;
}
