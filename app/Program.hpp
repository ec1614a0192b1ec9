#pragma once
#include "app/Game.hpp"

namespace app {

struct ProgramOptions {
  engine::HostOptions host;
  GameOptions game;
};

/// Reads the command line, which overrides the `options` lines of its script. Exits on --help and on errors.
ProgramOptions ReadOptions(const std::vector<std::string>& args);

/// Runs the game, again for each `restart` of its script. Returns the exit code.
/// A script that names no data folder gets a temporary one: it starts on a new device, and leaves the player's game
/// alone. `play` runs the frames of one launch and returns its exit code.
int RunGame(ProgramOptions options, const std::function<int(engine::Host&)>& play = &engine::Host::Run);

}  // namespace app
