#pragma once
#include <string>
#include <vector>

#include "engine/objects/Templates.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Display.hpp"
#include "engine/ui/Screen.hpp"

namespace engine {

/// Tells the player why the game can't go on. It has a world of its own and needs no file but a font: all else may be
/// what is broken.
class FailureScreen {
 public:
  /// `faults`: what was wrong in files, with their places.
  FailureScreen(const ComponentTypes& types, Display& display, Screen& screen, Templates& templates,
                const std::string& reason, const std::vector<std::string>& faults);

  bool Draw();  ///< false when there is no font
  const std::string& Words() const { return words_; }

 private:
  World world_;
  std::string words_;
};

}  // namespace engine
