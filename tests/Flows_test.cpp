// The parts of scripted flows that need the whole game: options, seeding, restarts, panels and the error check.
#include "app/Program.hpp"
#include "engine/storage/FolderLock.hpp"
#include "framework/GameWorld.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/RandomUtils.hpp"
#include "tests/GameRun.hpp"

namespace {

using testing::HasSubstr;

class Flows : public tests::GameRun {
 protected:
  app::ProgramOptions OptionsFor(const std::string& script, std::vector<std::string> args = {}) {
    engine::WriteFile(folder / "flow", script);
    args.insert(args.end(), {"--headless", "--data", folder / "data", "--script", folder / "flow"});
    return app::ReadOptions(args);
  }
  int ExitCodeOf(const std::string& script) { return app::RunGame(OptionsFor("options --size 160x90\n" + script)); }
};

TEST_F(Flows, PlayIsSeededByTheSystemAndScriptsAreNot) {
  EXPECT_NE(app::ReadOptions({}).host.seed, app::ReadOptions({}).host.seed);
  EXPECT_EQ(app::ReadOptions({"--seed", "7"}).host.seed, 7u);
  EXPECT_EQ(OptionsFor("").host.seed, std::nullopt);

  Make();
  const auto draw = [](int seed) {
    framework::RandomUtils::SetSeed(seed);
    return framework::RandomUtils::RandomInt(0, 1'000'000);
  };
  EXPECT_EQ(draw(-3), draw(-3));
  EXPECT_NE(draw(-3), draw(4));
  EXPECT_EQ(framework::RandomUtils::RandomInt(5, 2), 5);
}

TEST_F(Flows, AScriptWithoutADataFolderLeavesThePlayersAlone) {
  engine::WriteFile(folder / "flow", "options --size 160x90\nwait 1");
  const app::ProgramOptions read = app::ReadOptions({"--headless", "--script", folder / "flow"});
  std::filesystem::path used;
  const auto play = [&](const engine::Host& started) {
    used = started.Options().data;
    return engine::WriteFile(used / "values", "x") ? 0 : 1;
  };
  EXPECT_EQ(app::RunGame(read, play), 0);
  EXPECT_NE(used, engine::UserDataFolder());
  EXPECT_FALSE(std::filesystem::exists(used));

  const std::string temporary = std::filesystem::temp_directory_path();
  setenv("TMPDIR", (folder / "missing").c_str(), true);
  EXPECT_EQ(app::RunGame(read, play), 1);
  setenv("TMPDIR", temporary.c_str(), true);
}

TEST_F(Flows, TheCommandLineOverridesTheOptionsOfAScriptAndItsFragments) {
  engine::WriteFile(folder / "parts/a.steps", "include b.steps");
  engine::WriteFile(folder / "parts/b.steps", "options --size 320x200 --seed 1  # --seed x");
  const app::ProgramOptions read = OptionsFor("include parts/a.steps", {"--seed", "2"});
  EXPECT_EQ(read.host.width, 320);
  EXPECT_EQ(read.host.seed, 2u);
}

TEST_F(Flows, AnUnexpectedErrorFailsTheRun) {
  engine::WriteFile(folder / "data/server/settings.yaml", "colour: red");
  const std::string launch = "wait message AllConfigLoadFinish\n";
  EXPECT_EQ(ExitCodeOf(launch), 1);
  EXPECT_EQ(ExitCodeOf(launch + "allow error own server"), 0);
}

TEST_F(Flows, TwoGamesCantShareADataFolder) {
  const std::vector<std::string> online = {"--server", "127.0.0.1:1"};
  for (const std::vector<std::string>& args : {std::vector<std::string>{}, online}) {
    const app::ProgramOptions second = OptionsFor("options --size 160x90\nwait message AllConfigLoadFinish", args);
    std::optional<engine::FolderLock> other;
    other.emplace(folder / "data", std::chrono::milliseconds(0));
    ASSERT_FALSE(other->IsTaken());
    EXPECT_EQ(app::RunGame(second), 1);
    other.reset();
    EXPECT_EQ(app::RunGame(second), 0);
  }
}

TEST_F(Flows, ARestartKeepsTheDataFolderAndTheClipboard) {
  // The notice for testers shows only on the first launch.
  const std::string restart = R"(
    wait panel PopupWarningPanel
    copy PopupWarningPanel/Content_Text
    press PopupWarningPanel/Comfirm_Button
    show dialog Still here?
    restart
    wait message AllConfigLoadFinish
    wait 2
    wait gone PopupDialogPanel within 0
    wait gone PopupWarningPanel within 0
    show dialog $copied
    text contains PopupDialogPanel/Content_Text test
  )";
  EXPECT_EQ(ExitCodeOf(restart), 0) << testing::PrintToString(errors);
}

TEST_F(Flows, AHiddenOrClosingPanelIsNotOpen) {
  Start();
  for (const std::string leave : {"Hide", "Close"}) {
    ASSERT_TRUE(Play("show dialog Sure?\nwait panel PopupDialogPanel\nwait 1"));
    EXPECT_FALSE(Play("wait gone PopupDialogPanel within 1"));
    EXPECT_FALSE(Play("send PopupDialogPanel_" + leave + "\nwait panel PopupDialogPanel within 0"));
    EXPECT_FALSE(Play("wait gone PopupDialogPanel within 0")) << "it is still fading out";
    EXPECT_TRUE(Play("wait gone PopupDialogPanel\nwait hidden PopupDialogPanel/Content_Text within 0"));
  }
  EXPECT_THAT(Play("wait gone PopupDailogPanel").message(), HasSubstr("there is no panel"));
}

}  // namespace
