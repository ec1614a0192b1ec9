#include <cstdio>
#include <vector>

#include "engine/host/LastWords.hpp"
#include "workshop/Commands.hpp"

int main(int count, char** arguments) {
  engine::LeaveLastWords();
  const std::vector<std::string> words(arguments + 1, arguments + count);
  if (!words.empty())
    for (const workshop::Command& command : workshop::Commands())
      if (words[0] == command.name && words[0] != "help") return command.run(workshop::Words(words).subspan(1));

  const bool asked = words.empty() || words[0] == "help";
  if (!asked) std::fprintf(stderr, "There is no '%s'. ", words[0].c_str());
  std::FILE* out = asked ? stdout : stderr;
  std::fputs("Usage: ./lab COMMAND ...\n", out);
  for (const workshop::Command& command : workshop::Commands())
    std::fprintf(out, "  %s %s\n      %s\n", command.name, command.usage, command.what);
  return asked ? 0 : 1;
}
