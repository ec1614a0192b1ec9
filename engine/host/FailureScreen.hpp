#pragma once
#include <string>
#include <vector>

#include "engine/objects/Templates.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Display.hpp"
#include "engine/ui/elements/Screen.hpp"

namespace engine {

/// The fatal error screen. It has its own world and needs no file but a font, since everything else may be broken.
class FailureScreen {
 public:
  /// `contentErrors`: errors in asset files, with their locations.
  FailureScreen(const ComponentTypes& types, Display& display, Screen& screen, Templates& templates,
                const std::string& reason, const std::vector<std::string>& contentErrors);

  bool Draw();  ///< false when there is no font
  const std::string& Message() const { return message_; }

 private:
  World world_;
  std::string message_;
};

}  // namespace engine
