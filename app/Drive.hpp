#pragma once
#include <string>

#include "engine/cli/CommandLine.hpp"

namespace app {

/// An entry point for developers and testers: straight to the starting grid, without launch screens or login.
struct DriveOptions {
  std::string track;  ///< a substring of its name; empty for the normal launch
  std::string car = "Lowen_Finch";
  int opponents = 7;
  int laps = 3;
  std::string demo;  ///< "car" or "race": a demo scene of the vehicle kit instead of a track

  bool IsChosen() const { return !track.empty() || !demo.empty(); }
  void AddTo(engine::CommandLine& line);
};

/// Loads the tables and the track, and starts the race or the demo. Replaces the launch sequence once all managers have
/// started.
void Drive(const DriveOptions& options);

}  // namespace app
