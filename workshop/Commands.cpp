#include "workshop/Commands.hpp"

namespace workshop {

// One line a command; each lives in a file of its own in this folder.

std::span<const Command> Commands() {
  static const Command kCommands[] = {
      {"screens", "[NAME...] --out DIR", "templates as pictures, on three shapes of screens", DrawScreens},
      {"scene", "[NAME] --capture FILE.png", "a scene as the game shows it; takes the game's options", DrawScene},
      {"track", "NAME...", "builds tracks from their drawings in content/tracks", BuildTracks},
      {"lap", "NAME [--view chase|seat|front|poster|above|plan] [--at METRES,...] [--out FILE.png]",
       "a track, seen along the lap", DrawLap},
      {"drive", "[CAR...] [--plot FILE.png]", "what cars do on a list of manoeuvres", DriveCars},
      {"race",
       "[TRACK] [--cars N] [--class 1..5 | --car NAME] [--laps N] [--seed N] [--seeds N] [--skill 0..1] "
       "[--frames N] [--spin SECONDS] [--driver N] [--plot FILE.png]",
       "a race without a picture, and its result", RunRace},
      {"effects", "[CAR] [--out FILE.png]", "lights, smoke, tracks and flames of a car, as its player sees them",
       DrawEffects},
      {"props", "FOLDER [FILE.png]", "models of a folder in content/surroundings", DrawProps},
      {"laps", "", "lap times of every car on every track, by which tools/set_medals.py goes", DriveLaps},
      {"road", "[SKILL [MINUTES A DAY]]", "a simulated player's way through the whole game", ShowRoad},
      {"cars", "[NAME...] [--close] [--out FILE.png]",
       "cars from all sides, environments from the seat; --menu: pictures for the menus", DrawCarsAndEnvironments},
      {"bench", "[GROUP]", "measures: one line of JSON a figure", Bench},
      {"help", "", "this list", [](Words) { return 0; }},
  };
  return kCommands;
}

}  // namespace workshop
