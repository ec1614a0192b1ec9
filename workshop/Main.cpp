/*
 * Finds the command named by the first word and runs it with the words after it.
 */
#include <cstdio>
#include <exception>
#include <vector>

#include "engine/host/CrashHandler.hpp"
#include "workshop/Commands.hpp"

// A standard exception from a command ends as a message and exit code 1.
static int Run(const workshop::Command& command, workshop::Words words) try {
  return command.run(words);
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}

static void PrintCommands(std::FILE* out) {
  std::fputs("Usage: ./lab COMMAND ...   (./lab COMMAND --help lists its options)\n", out);
  for (const workshop::Command& command : workshop::Commands())
    std::fprintf(out, "  %-12s %s\n", command.name, command.description);
}

int main(int argc, char** argv) {
  engine::InstallCrashHandler();
  const std::vector<std::string> words(argv + 1, argv + argc);
  // The test for no words has to come first, as the others read words[0].
  if (words.empty() || words[0] == "help" || words[0] == "--help") {
    PrintCommands(stdout);
    return 0;
  }
  // The command gets a view into words, which lives until main returns.
  for (const workshop::Command& command : workshop::Commands())
    if (words[0] == command.name) return Run(command, workshop::Words(words).subspan(1));
  std::fprintf(stderr, "There is no command '%s'.\n", words[0].c_str());
  PrintCommands(stderr);
  return 1;
}
