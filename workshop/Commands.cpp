#include "workshop/Commands.hpp"

namespace workshop {

int BenchCommand(Words words);
int DrawSceneCommand(Words words);

// One line a command; each lives in a file of its own in this folder.

std::span<const Command> Commands() {
  static const Command kCommands[] = {
      {"bench", "[GROUP]", "measures: one line of JSON a figure", BenchCommand},
      {"scene", "[--out FILE.png]", "cars on a road under the sun", DrawSceneCommand},
      {"help", "", "this list", [](Words) { return 0; }},
      {"screens", "[NAME...] --out DIR", "templates as pictures, on three shapes of screens", DrawScreens},
  };
  return kCommands;
}

}  // namespace workshop
