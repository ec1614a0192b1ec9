/*
 * Runs the economy tool within a test game and checks the text files it leaves behind. The tests
 * switch the tool on through the two global release flags, then either call InitConfig with a
 * fixed seed or log in so that the medal files are written. They cover file replacement, default
 * thresholds, the size of the spread budget and thresholds taken from real results.
 */
#include <gmock/gmock.h>

#include <fstream>
#include <regex>

#include "framework/AppReleaseMode.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/account/session/SystemProxy.hpp"
#include "gameplay/developer/economy_tool/ConfigResourceOutputManager.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

class EconomyTool : public OnlineGame {
 protected:
  // The flags are static and would otherwise stay on for the tests that follow.
  ~EconomyTool() override { SetToolOn(false); }
  static void SetToolOn(bool isOn) {
    framework::AppReleaseMode::isDebugMode = isOn;
    framework::AppReleaseMode::isEditor = isOn;
  }
  // A missing file reads like an empty one, so a comparison with "" accepts both.
  std::string Output(const char* name) const { return engine::ReadFile(folder / "out" / name).value_or(""); }
};

TEST_F(EconomyTool, ReplacesOnlyItsOwnFiles) {
  Start();
  // The flags are still off here, so the call must refuse to work.
  EXPECT_FALSE(ConfigResourceOutputManager::InitConfig(folder / "out", 1));
  SetToolOn(true);
  engine::WriteFile(folder / "out" / "Notes.txt", "mine");
  ASSERT_TRUE(ConfigResourceOutputManager::InitConfig(folder / "out", 1));
  const std::string races = Output("RaceEvent.txt");
  // The same seed has to reproduce the race file exactly, while a file the tool doesn't own has to
  // survive both runs.
  ASSERT_TRUE(ConfigResourceOutputManager::InitConfig(folder / "out", 1));

  EXPECT_EQ(Output("RaceEvent.txt"), races);
  EXPECT_EQ(Output("Notes.txt"), "mine");
  EXPECT_THAT(races, StartsWith("\n模块：RaceEvent\n\n103="));
  EXPECT_THAT(Output("Spin_带ID.txt"), HasSubstr("带配置表ID：\n【ID = 10101】"));
  // The planner records upgrade costs as -1 and puts the actual cost into the weight file.
  EXPECT_THAT(Output("VehicleUpgradeCostItem.txt"), HasSubstr("\n101=-1\n"));
  EXPECT_THAT(Output("VehicleUpgradeCostItem_权重.txt"), HasSubstr("权重：\n0\n"));
  // The planner begins this module but records nothing in it.
  EXPECT_EQ(Output("Share.txt"), "");
}

TEST_F(EconomyTool, WritesMedalThresholdsAtLogin) {
  // The flags must be set before the login, because the login itself triggers the writing.
  SetToolOn(true);
  EnterAsGuest();
  const std::filesystem::path output = ConfigResourceOutputManager::GetOutputDirectory();
  // A new guest has no best laps, so the gold section starts with the default time 666; likewise
  // the bronze speeds start with 60.
  EXPECT_THAT(engine::ReadFile(output / "RaceEventTime.txt").value(), StartsWith("赛事时间配置，Rank: 1\n666\n"));
  EXPECT_THAT(engine::ReadFile(output / "RaceEventSpeed.txt").value(), HasSubstr("赛事速度配置，Rank: 3\n60\n"));
}

TEST_F(EconomyTool, SpreadsTheYearlyBudget) {
  Start();
  SetToolOn(true);
  ASSERT_TRUE(ConfigResourceOutputManager::InitConfig(folder / "out", 1));
  const auto totalCash = [this](const char* file) {
    const std::string text = Output(file);
    // The word boundary keeps longer IDs that end in 101, such as 10101, out of the sum.
    const std::regex entry("\\b101=(\\d+)");
    double sum = 0;
    for (std::sregex_iterator match(text.begin(), text.end(), entry), end; match != end; ++match)
      sum += std::stod((*match)[1]);
    return sum;
  };
  // Ten million a year, of which levels get 200 parts in 4470 and achievements 50, for five years. Amounts round down.
  for (const auto& [file, budget] : {std::pair{"Grade.txt", 2'237'136.0}, {"Achievement.txt", 559'284.0}}) {
    EXPECT_LE(totalCash(file), budget) << file;
    // Rounding each row down loses part of the budget; for levels at least about 1,901,566 of
    // 2,237,136 must remain.
    EXPECT_GT(totalCash(file), 0.85 * budget) << file;
  }
}

TEST_F(EconomyTool, MedalThresholdsTrailTheBestLap) {
  SetToolOn(true);
  EnterAsGuest();
  GMProxy::Instance().SendGM(records::FinishAllRaceEvent);  // with exactly the gold medals' results
  // The results arrive after the command is sent, so the thresholds are generated anew only once
  // they are there.
  UntilTrue([] { return CurrentPlayer().raceeventdata().raceinfomap().bestlapinfomap_size() > 0; });
  ConfigResourceOutputManager::Instance().GenerateRaceEventTimeAndSpeed();
  const std::filesystem::path output = ConfigResourceOutputManager::GetOutputDirectory();
  std::ifstream times(output / "RaceEventTime.txt");
  std::ifstream speeds(output / "RaceEventSpeed.txt");
  std::string heading;
  // Skipping one heading in each file leads to the gold section, whose lines are in the same order
  // as the events in the loop below.
  std::getline(times, heading);
  std::getline(speeds, heading);
  for (const records::RaceEventConfig& event : framework::RaceEventConfigModel::Instance().List()) {
    double time = -1;
    double speed = -1;
    times >> time;
    speeds >> speed;
    const auto mode = static_cast<records::RaceMode>(event.racemode());
    const bool isTimed = mode == records::RaceMode::TimeTrial;
    const bool isBySpeed = !isTimed && mode != records::RaceMode::ChampionShip;
    // A margin of 3 to 5 is 4 give or take 1, and rounding to a whole number adds up to 0.5, hence
    // the tolerance of 1.5.
    EXPECT_NEAR(time, isTimed ? event.goldmedaltime() + 4 : 0, 1.5) << event.id();  // by 3 to 5 s or km/h
    EXPECT_NEAR(speed, isBySpeed ? event.goldmedalspeed() - 4 : 0, 1.5) << event.id();
  }
}

}  // namespace
}  // namespace gameplay
