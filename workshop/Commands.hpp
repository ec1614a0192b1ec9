#pragma once
#include <span>
#include <string>

#include "engine/cli/CommandLine.hpp"

/// The developer tools behind ./lab: renderers of contact sheets, simulations and benchmarks.
namespace workshop {

using engine::CommandLine;
using Words = CommandLine::Args;

struct Command {
  const char* name;
  const char* description;
  int (*run)(Words words);  ///< parses its arguments with a CommandLine, and returns the exit code
};

/// All commands, in the order of the help text.
std::span<const Command> Commands();

int Bench(Words words);
int BuildTracks(Words words);
int CheckTargets(Words words);
int DrawCars(Words words);
int DrawGraphs(Words words);
int DrawLap(Words words);
int DrawProps(Words words);
int DrawScene(Words words);
int DrawScreens(Words words);
int DriveCars(Words words);
int DrawCockpits(Words words);
int DrawEffects(Words words);
int RunMonkey(Words words);
int RunCaptureTools(Words words);
int PlayCareer(Words words);
int RunRace(Words words);
int SetMedals(Words words);
int ShowRoad(Words words);
int SuggestRewards(Words words);

}  // namespace workshop
