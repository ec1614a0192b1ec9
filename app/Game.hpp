#pragma once
#include <filesystem>
#include <fstream>
#include <future>

#include "app/Drive.hpp"
#include "app/KeyDriver.hpp"
#include "app/OwnServer.hpp"
#include "engine/host/Host.hpp"
#include "engine/net/Url.hpp"
#include "gameplay/race/controls/PlayerDevices.hpp"

namespace app {

/// The game's command-line options; the engine's are in HostOptions.
struct GameOptions {
  DriveOptions drive;
  std::filesystem::path trace;             ///< log file for all bus messages and manager starts
  std::optional<engine::Endpoint> server;  ///< absent: the embedded one, as for the next
  std::optional<engine::Endpoint> testServer;
  std::string socialProgram;
  std::string socialGraphUrl;

  void AddTo(engine::CommandLine& line);
};

/// The composition root: registers services and features, and starts the game in the host's world.
class Game {
 public:
  static void AddTypes(engine::ComponentTypes& types);
  Game(engine::Host& host, const GameOptions& options);
  ~Game();
  Game(const Game&) = delete;

 private:
  void Trace(std::string_view event, std::string_view name);
  void SetUpLogin(const GameOptions& options);
  void PrefetchMenus();
  void AddSteps();
  bool DriveStep(engine::Script::Context& context);

  engine::Host& host_;
  gameplay::PlayerDevices devices_;
  KeyDriver keys_;                   ///< for scripts
  std::optional<OwnServer> server_;  ///< absent when nobody can log in to it
  std::ofstream trace_;
  std::vector<std::string> sent_;  ///< IDs of the bus messages that no script step has consumed yet
  std::vector<std::future<engine::Asset<engine::Template>>> prefetchedMenus_;
};

}  // namespace app
