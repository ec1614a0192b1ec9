/*
 * Holds the table that ties each command's name to its help text and to the function that runs it,
 * and hands it out as a read-only view.
 */
#include "workshop/Commands.hpp"

namespace workshop {

// One line per command; each has its own file in this folder.
std::span<const Command> Commands() {
  // The span doesn't own its elements, so the array must be static: a plain local would be gone
  // when the function returns. The order here is the order of the help text. A new entry also
  // needs its function declared in Commands.hpp, taking Words and returning the exit code.
  static const Command kCommands[] = {
      {"screens", "renders UI templates in three screen shapes", DrawScreens},
      {"scene", "renders a scene as the game would", DrawScene},
      {"track", "builds tracks from their definitions in content/tracks", BuildTracks},
      {"lap", "renders a track from points along the lap", DrawLap},
      {"drive", "measures cars in a set of test manoeuvres", DriveCars},
      {"race", "simulates races headless and prints the results", RunRace},
      {"cockpit", "renders drivers and instruments, from the seat and from outside", DrawCockpits},
      {"effects", "renders a car's lights, smoke, skid marks and flames", DrawEffects},
      {"graphs", "draws the grip and friction graphs of a car's tyres", DrawGraphs},
      {"props", "renders the models of a folder in content/surroundings", DrawProps},
      {"targets", "checks the balance of races, cars and parts with bots, on all built tracks", CheckTargets},
      {"medals", "sets all medal times and speeds in the event table from bots' runs", SetMedals},
      {"road", "simulates a player's progression through the whole game", ShowRoad},
      {"monkey", "plays the game with random input, and prints a script for each failure", RunMonkey},
      {"playthrough", "a bot plays the whole career through the real screens", PlayCareer},
      {"cars", "renders contact sheets of cars and environments, or the menu thumbnails", DrawCars},
      {"capture", "runs the game's capture components: maps, posters, icons", RunCaptureTools},
      {"economy", "suggests rewards and upgrade costs from yearly budgets", SuggestRewards},
      {"bench", "runs benchmarks; prints one line of JSON per result", Bench},
  };
  return kCommands;
}

}  // namespace workshop
