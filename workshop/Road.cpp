#include <cstdio>
#include <cstdlib>

#include "balance/SimulatedPlayer.hpp"
#include "tables/CompileTables.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

int ShowRoad(Words words) {
  balance::SimulatedPlayer::Style style;
  CommandLine commandLine("./lab road");
  commandLine.AddArgument("SKILL", "of the simulated player, 0 to 1", CommandLine::Number(style.skill, 0, 1));
  commandLine.AddArgument("MINUTES", "play time per day", CommandLine::Number(style.minutesPerDay, 1));
  commandLine.ParseOrExit(words);

  tables::Faults faults;
  tables::CompiledTables compiled = tables::CompileTables(tables::FilesIn("content/tables"), faults);
  for (const std::string& line : faults.lines) std::fprintf(stderr, "%s\n", line.c_str());
  if (!faults.lines.empty()) return 1;

  balance::SimulatedPlayer player(std::make_shared<tables::TableSet>(std::move(compiled.tables)), style);
  const bool arrived = player.Play();
  std::printf("%6s %5s %6s\n", "races", "day", "hours");
  for (const auto& [races, day, hours, text] : player.Milestones())
    std::printf("%6d %5d %6.1f  %s\n", races, day, hours, text.c_str());
  std::printf("Longest time without anything new: %d races\n", player.LongestDrySpell());
  std::printf("Longest wait for the next event of the story: %d races\n", player.LongestGrind());
  return arrived ? 0 : 1;
}

}  // namespace workshop
