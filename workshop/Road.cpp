/*
 * Compiles the tables in content/tables and lets a simulated player go through the story, first
 * without and then with videos, printing the milestones of each. Afterwards both ways of playing
 * are averaged over several seeds. All players share one compiled table set and the style that the
 * command line fills in. The exit code is 1 when the tables have faults or when one of the first
 * two players doesn't arrive; the averages don't change it.
 */
#include <cstdio>
#include <cstdlib>

#include "balance/SimulatedPlayer.hpp"
#include "tables/CompileTables.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

namespace {

/// Compares how long the story takes with and without videos: averages, because chance alone makes 10 % of difference.
void CompareStories(const std::shared_ptr<const tables::TableSet>& tables, balance::SimulatedPlayer::Style style) {
  constexpr int kPlayers = 10;
  // Both arrays are indexed by watchesVideos: 0 without videos, 1 with them.
  double races[2] = {};
  double hours[2] = {};
  for (const bool watchesVideos : {false, true}) {
    style.watchesVideos = watchesVideos;
    // Both ways of playing get the same seeds, 1 to 10. `style` is a copy, so the caller's seed
    // stays as it was.
    for (style.seed = 1; style.seed <= kPlayers; ++style.seed) {
      balance::SimulatedPlayer player(tables, style);
      player.Play();
      // A story without an end has no length to average, so one such player drops the whole
      // comparison without printing it.
      if (!player.StoryEnd()) return;
      races[watchesVideos] += static_cast<double>(player.StoryEnd()->races) / kPlayers;
      hours[watchesVideos] += player.StoryEnd()->hours / kPlayers;
    }
  }
  std::printf("\nOn average of %d players, the story takes %.0f races and %.1f hours without videos,\n", kPlayers,
              races[0], hours[0]);
  // For example, 150 races with videos against 200 without give (1 - 150 / 200) * 100 = 25 %
  // fewer.
  std::printf("and %.0f races and %.1f hours with all of them: %.0f %% fewer races.\n", races[1], hours[1],
              (1 - races[1] / races[0]) * 100);
}

}  // namespace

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

  const auto set = std::make_shared<const tables::TableSet>(std::move(compiled.tables));
  bool arrived = true;
  for (const bool watchesVideos : {false, true}) {
    style.watchesVideos = watchesVideos;
    std::printf("%s\n", watchesVideos ? "\nA player who watches every video" : "A player who watches no videos");
    balance::SimulatedPlayer player(set, style);
    // Play() stands left of && so that the second player still runs when the first one didn't
    // arrive.
    arrived = player.Play() && arrived;
    std::printf("%6s %5s %6s\n", "races", "day", "hours");
    for (const auto& [races, day, hours, text] : player.Milestones())
      std::printf("%6d %5d %6.1f  %s\n", races, day, hours, text.c_str());
    std::printf("Longest time without anything new: %d races\n", player.LongestDrySpell());
    std::printf("Longest wait for the next event of the story: %d races\n", player.LongestGrind());
  }
  CompareStories(set, style);
  return arrived ? 0 : 1;
}

}  // namespace workshop
