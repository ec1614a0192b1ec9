#pragma once
#include <filesystem>
#include <fstream>

#include "app/Drive.hpp"
#include "app/KeyDriver.hpp"
#include "app/OwnServer.hpp"
#include "engine/host/Host.hpp"
#include "gameplay/race/PlayersRace.hpp"
#include "gameplay/vehicle_controls/PlayerDevices.hpp"

namespace app {

/// What only the game's own start knows of the command line.
struct GameOptions {
  DriveOptions drive;
  std::filesystem::path trace;  ///< a file that tells every bus message and started manager, in order
  void AddTo(engine::CommandLine& line);
};

/// Connects the parts: says which class each name of the core's lists has, and starts the game in the host's world.
class Game {
 public:
  static void AddTypes(engine::ComponentTypes& types);
  Game(engine::Host& host, const GameOptions& options);
  ~Game();
  Game(const Game&) = delete;

 private:
  void Trace(std::string_view what, std::string_view name);
  void AddSteps();

  engine::Host& host_;
  gameplay::PlayerDevices devices_;
  gameplay::PlayersRace race_;
  KeyDriver keys_;                   ///< for scripts
  std::optional<OwnServer> server_;  ///< none where nobody logs in
  std::ofstream trace_;
  std::vector<std::string> sent_;  ///< ids of bus messages that no script line has waited for yet
};

}  // namespace app
