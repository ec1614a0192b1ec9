/*
 * Tests the config text export, once by direct calls into a test folder and once through a guest
 * login. Both tests depend on two static mode flags that the fixture switches together. The
 * expected strings pin the headings and some values of the written files, so a change of format or
 * of that config data shows up here.
 */
#include <gmock/gmock.h>

#include "framework/AppReleaseMode.hpp"
#include "gameplay/economy_tool/ConfigResourceOutputManager.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

class EconomyTool : public OnlineGame {
 protected:
  // The flags are static and outlive the fixture, so they are reset for the tests that follow.
  ~EconomyTool() override { SetToolOn(false); }
  static void SetToolOn(bool isOn) {
    framework::AppReleaseMode::isDebugMode = isOn;
    framework::AppReleaseMode::isEditor = isOn;
  }
  // A missing file reads as an empty string, so comparing with "" passes for a missing file as
  // well as an empty one.
  std::string Output(const char* name) const { return engine::ReadFile(folder / "out" / name).value_or(""); }
};

TEST_F(EconomyTool, ReplacesOnlyItsOwnFiles) {
  Start();
  // With the tool off, the export must refuse to run.
  EXPECT_FALSE(ConfigResourceOutputManager::InitConfig(folder / "out", 1));
  SetToolOn(true);
  engine::WriteFile(folder / "out" / "Notes.txt", "mine");
  ASSERT_TRUE(ConfigResourceOutputManager::InitConfig(folder / "out", 1));
  const std::string races = Output("RaceEvent.txt");
  // The second run meets its own earlier output, which it must replace with the same text rather
  // than append to.
  ASSERT_TRUE(ConfigResourceOutputManager::InitConfig(folder / "out", 1));

  EXPECT_EQ(Output("RaceEvent.txt"), races);
  EXPECT_EQ(Output("Notes.txt"), "mine");
  EXPECT_THAT(races, StartsWith("\n模块：RaceEvent\n\n103="));
  EXPECT_THAT(Output("Spin_带ID.txt"), HasSubstr("带配置表ID：\n【ID = 10101】"));
  EXPECT_THAT(Output("VehicleUpgradeCostItem.txt"), HasSubstr("\n101=-1\n"));
  EXPECT_THAT(Output("VehicleUpgradeCostItem_权重.txt"), HasSubstr("权重：\n0\n"));
  EXPECT_EQ(Output("Share.txt"), "");
}

TEST_F(EconomyTool, WritesMedalThresholdsAtLogin) {
  // The flags must be set before the login, because the login itself triggers the export.
  SetToolOn(true);
  EnterAsGuest();
  const std::filesystem::path output = ConfigResourceOutputManager::GetOutputDirectory();
  EXPECT_THAT(engine::ReadFile(output / "RaceEventTime.txt").value(), StartsWith("赛事时间配置，Rank: 1\n666\n"));
  EXPECT_THAT(engine::ReadFile(output / "RaceEventSpeed.txt").value(), HasSubstr("赛事速度配置，Rank: 3\n60\n"));
}

}  // namespace
}  // namespace gameplay
