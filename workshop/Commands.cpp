#include "workshop/Commands.hpp"

namespace workshop {

// One line a command; each lives in a file of its own in this folder.

std::span<const Command> Commands() {
  static const Command kCommands[] = {
      {"help", "", "this list", [](Words) { return 0; }},
      {"screens", "[NAME...] --out DIR", "templates as pictures, on three shapes of screens", DrawScreens},
  };
  return kCommands;
}

}  // namespace workshop
