// ./lab medals: sets the medal times and speeds of the event table by letting bots drive each event.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <map>

#include "workshop/Commands.hpp"
#include "workshop/RaceTrials.hpp"

namespace workshop {

namespace {

using records::RaceMode;

constexpr const char* kEventTable = "content/tables/RaceEventConfig.csv";
constexpr const char* kMedals[] = {"Gold", "Silver", "Bronze"};

constexpr int kGoldPartLevel = 1;
// Fractions by which a medal may be slower than the bot that sets it.
constexpr float kFirstChapterGoldSlack = 0.02f;
constexpr float kLastChapterGoldSlack = 0.005f;
constexpr float kBronzeSlack = 0.015f;
constexpr float kTrafficSlack = 0.01f;
constexpr float kMinMedalSpread = 0.08f;  // between gold and bronze

/// The average result of a style in the event's own measure, as a cost: seconds, or the inverse of a speed.
float Cost(RaceTrials& trials, const RaceTrials::Event& event, const char* style, int partLevel) {
  constexpr uint64_t kSeeds = 3;
  float sum = 0;
  for (uint64_t seed = 1; seed <= kSeeds; ++seed) {
    const RaceTrials::Score score = trials.RunEvent(event, style, partLevel, seed, false);
    if (score.result.place == 0)
      throw std::runtime_error(std::string(style) + " doesn't finish " + event.raceeventname());
    if (ModeOf(event) == RaceMode::TimeTrial) sum += score.time;
    if (ModeOf(event) == RaceMode::AverageSpeed) sum += 1 / score.averageSpeed;
    if (ModeOf(event) == RaceMode::SpeedCamera) sum += 1 / score.finishLineSpeed;
  }
  return sum / kSeeds;
}

/// Gold, silver and bronze in whole seconds or km/h, rounded in the player's favour.
std::array<int, 3> Thresholds(RaceTrials& trials, const RaceTrials::Event& event) {
  const int chapters = trials.paddock.Tables().Of<records::ChapterConfig>().Count();
  const float progress = static_cast<float>(event.chapterid() - 1) / static_cast<float>(std::max(1, chapters - 1));
  const float traffic = event.aicount() > 0 ? kTrafficSlack : 0;
  const float goldSlack = std::lerp(kFirstChapterGoldSlack, kLastChapterGoldSlack, progress);
  const float gold = Cost(trials, event, "clean", kGoldPartLevel) * (1 + goldSlack + traffic);
  const float bronze =
      std::max(Cost(trials, event, "beginner", 0) * (1 + kBronzeSlack + traffic), gold * (1 + kMinMedalSpread));
  const auto rounded = [&](float cost) {
    return static_cast<int>(ModeOf(event) == RaceMode::TimeTrial ? std::ceil(cost) : std::floor(1 / cost));
  };
  return {rounded(gold), rounded((gold + bronze) / 2), rounded(bronze)};
}

/// Splits at the commas outside quotes and keeps the quotes, so that joining the cells gives the same line.
std::vector<std::string> Cells(const std::string& line) {
  std::vector<std::string> cells(1);
  bool isQuoted = false;
  for (const char letter : line) {
    isQuoted ^= letter == '"';
    if (letter == ',' && !isQuoted)
      cells.emplace_back();
    else
      cells.back() += letter;
  }
  return cells;
}

}  // namespace

int SetMedals(Words words) {
  CommandLine("./lab medals").ParseOrExit(words);
  RaceTrials trials;
  std::ifstream input(kEventTable);
  std::string text;
  std::getline(input, text);
  const std::vector<std::string> columns = Cells(text);
  text += '\n';
  for (std::string line; std::getline(input, line);) {
    std::vector<std::string> cells = Cells(line);
    const auto cell = [&](const std::string& column) -> std::string& {
      return cells.at(static_cast<size_t>(std::ranges::find(columns, column) - columns.begin()));
    };
    const RaceTrials::Event* event =
        trials.paddock.Tables().Of<RaceTrials::Event>().GetConfigByID(std::stoi(cell("ID")));
    if (!event) throw std::runtime_error("the tables don't compile; a build tells why");
    for (const std::string medal : kMedals) cell(medal + "MedalTime") = cell(medal + "MedalSpeed") = "";
    if (ModeOf(*event) != RaceMode::ChampionShip) {
      const std::array<int, 3> thresholds = Thresholds(trials, *event);
      const std::string measure = ModeOf(*event) == RaceMode::TimeTrial ? "MedalTime" : "MedalSpeed";
      for (size_t i = 0; i < thresholds.size(); ++i) cell(kMedals[i] + measure) = std::to_string(thresholds[i]);
      std::printf("%d %-24s %-10s %4d %4d %4d\n", event->id(), event->raceeventname().c_str(), measure.c_str(),
                  thresholds[0], thresholds[1], thresholds[2]);
    }
    for (const std::string& value : cells) text += value + ',';
    text.back() = '\n';
  }
  std::ofstream output(kEventTable);
  return output << text << std::flush ? 0 : 1;
}

}  // namespace workshop
