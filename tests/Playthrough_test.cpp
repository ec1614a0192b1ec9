#include "tests/Playthrough.hpp"

#include "gameplay/base/player/PlayerDataModel.hpp"
#include "tests/GameRun.hpp"

namespace tests {
namespace {

using Career = GameRun;

// `./lab playthrough` goes on to the end.
TEST_F(Career, ANewPlayerWinsTheFirstEventsAndUpgrades) {
  Make();
  std::vector<std::string> report;
  Playthrough bot(*host, [&](const std::string& line) { report.push_back(line); });
  bot.LogIn(true);
  bot.WinEvents(4);
  EXPECT_THAT(report, testing::Contains(testing::StartsWith("fitted")));
  EXPECT_LE(bot.Races(), 8) << testing::PrintToString(report);
  EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
}  // namespace tests
