#pragma once
#include <memory>

#include "app/Game.hpp"
#include "engine/storage/TemporaryFolder.hpp"

namespace app {

struct ProgramOptions {
  engine::HostOptions host;
  GameOptions game;
  /// Holds the data of a script that names no folder: it starts on a new device, and leaves the player's game alone.
  std::shared_ptr<const engine::TemporaryFolder> scriptData = {};
};

/// Reads the command line, which overrides the `options` lines of its script. Exits on --help and on errors.
ProgramOptions ReadOptions(const std::vector<std::string>& args);

/// Runs the game, again for each `restart` of its script. Returns the exit code.
/// `play` runs the frames of one launch and returns its exit code.
int RunGame(const ProgramOptions& options, const std::function<int(engine::Host&)>& play = &engine::Host::Run);

}  // namespace app
