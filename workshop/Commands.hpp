#pragma once
#include <span>
#include <string>

/// The workshop program: one command for each thing that developers look at or measure.
namespace workshop {

using Words = std::span<const std::string>;

struct Command {
  const char* name;
  const char* usage;  ///< its words, for the list
  const char* what;   ///< what it shows, in one line
  int (*run)(Words words);
};

/// All commands, in the order in which the list shows them.
std::span<const Command> Commands();

int Bench(Words words);
int BuildTracks(Words words);
int DrawCars(Words words);
int DrawCarsAndEnvironments(Words words);
int DrawLap(Words words);
int DrawProps(Words words);
int DrawScene(Words words);
int DrawScreens(Words words);
int DriveCars(Words words);
int DriveLaps(Words words);
int DrawEffects(Words words);
int RunRace(Words words);
int ShowRoad(Words words);

}  // namespace workshop
