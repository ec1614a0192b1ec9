/*
 * Installs the crash handler before anything else, so that it also covers reading the options,
 * then runs the game.
 */
#include "app/Program.hpp"
#include "engine/host/CrashHandler.hpp"

int main(int argc, char** argv) {
  engine::InstallCrashHandler();
  return app::RunGame(app::ReadOptions({argv + 1, argv + argc}));
}
