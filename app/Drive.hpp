#pragma once
#include <string>

#include "engine/host/CommandLine.hpp"

namespace app {

/// A door for developers and testers: straight to the grid of a track, without launch and login.
struct DriveOptions {
  std::string track;  ///< a part of its name; none: the game starts as for players
  std::string car = "Lowen_Finch";
  int opponents = 7, laps = 3;
  void AddTo(engine::CommandLine& line);
};

/// Loads the tables and the track, and starts the race. Instead of the launch, when all managers run.
void Drive(const DriveOptions& options);

}  // namespace app
