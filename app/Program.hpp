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
/// `play` runs the frames of one launch and returns its exit code.
int RunGame(const ProgramOptions& options, const std::function<int(engine::Host&)>& play = &engine::Host::Run);

}  // namespace app
