// The shipped executable in its own process: the order of its start-up, also with damaged files.
#include <gmock/gmock.h>
#include <sys/wait.h>

#include <sstream>

#include "engine/crypto/Crypto.hpp"
#include "engine/storage/Files.hpp"

namespace {

namespace fs = std::filesystem;
using Lines = std::vector<std::string>;
using testing::ElementsAreArray;
using testing::HasSubstr;

Lines Words(const std::string& text) {
  std::istringstream words(text);
  return {std::istream_iterator<std::string>(words), {}};
}

/// A copy of the executable with symlinks to its assets, so that a test may delete some.
class Trace : public testing::Test {
 protected:
  Trace() {
    fs::create_directories(folder);
    fs::copy_file(engine::PackagedFolder().parent_path() / "tessavin", folder / "tessavin");
    fs::copy(engine::PackagedFolder(), folder / "packaged",
             fs::copy_options::recursive | fs::copy_options::copy_symlinks);
  }
  ~Trace() override { fs::remove_all(folder); }

  /// Returns the exit code.
  int Play(const std::string& script, const std::string& options = "") {
    engine::WriteFile(folder / "script", script);
    std::ostringstream command;
    command << "cd " << folder;  // a path writes itself in quotes
    command << " && ./tessavin --headless --size 640x360 --data data --script script --trace trace " << options
            << " 2>log";
    const int status = std::system(command.str().c_str());
    log = engine::ReadFile(folder / "log").value_or("");
    trace.clear();
    const Lines words = Words(engine::ReadFile(folder / "trace").value_or(""));
    for (size_t i = 1; i < words.size(); i += 2)
      if (!IsMember(words[i]) && words[i - 1] != "event" && words[i - 1] != "click") trace.push_back(words[i]);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }
  static bool IsMember(const std::string& name) {
    return name.ends_with("Model") || name.ends_with("Proxy") || name.ends_with("Module") || name.ends_with("System");
  }
  Lines After(const std::string& line) const {
    const auto found = std::find(trace.begin(), trace.end(), line);
    return {found == trace.end() ? found : found + 1, trace.end()};
  }

  const fs::path folder = fs::temp_directory_path() / ("tessavin_trace_" + std::to_string(getpid()));
  Lines trace;  ///< names of started or skipped managers, and message IDs
  std::string log;
};

const std::string kUpToTheTables =
    "MainThreadSychonizationManager AndroidBridgeManager CoroutineManager CameraManager PanelManager UICanvasManager "
    "GameCanvasManager ResourcesManager SleepWakeupManager PreferencesManager CloudSaveManager ModelManager "
    "ProxyManager ScreenManager FirebaseManager AnalyticsManager UmengManager AudioManager UIModuleManager "
    "GameSystemManager PhysicsDeviceInputManager FacebookLoginManager GameLaunchManager OpenAPP "
    "LoginManager PropertyManager CommonRewardManager NetworkLoadingManager CloudSaveManager SequenceActionManager "
    "FileManager ImageDownloadManager PopupPanelManager SplashBackgroundPanel_Open ";
const std::string kLaunch =
    kUpToTheTables +
    "AllConfigLoadFinish ConfigResourceOutputManager VideoAdsManager VideoAdsSDKManager VideoAdsLoadSuccess ";
const std::string kLaunched = "wait message PrivacyPolicyPanel_Open\n";

TEST_F(Trace, TheFirstStartAndTheSecond) {
  ASSERT_EQ(Play(kLaunched), 0) << log;
  EXPECT_THAT(trace, ElementsAreArray(
                         Words(kLaunch + "PopupWarningPanel_Open HasShowBetaTestingTips PrivacyPolicyPanel_Open")));
  EXPECT_THAT(log, testing::Not(HasSubstr("()")));  // the game's own log is silent
  EXPECT_THAT(engine::ReadFile(folder / "trace").value_or(""), HasSubstr("event OpenAPP\n"));
  EXPECT_THAT(engine::ReadFile(folder / "data/values").value(),
              testing::AllOf(HasSubstr("Prefs0"), testing::Not(HasSubstr("Beta"))));
  EXPECT_EQ(fs::status(folder / "data/key").permissions(), fs::perms::owner_read | fs::perms::owner_write);

  ASSERT_EQ(Play(kLaunched, "--debug"), 0) << log;
  EXPECT_THAT(
      trace, ElementsAreArray(Words("RuntimeConsoleManager GameMasterManager " + kLaunch + "PrivacyPolicyPanel_Open")));
  EXPECT_THAT(log, HasSubstr("]framework.GameLaunchManager:LaunchGame() 启动游戏玩法</color>"));
}

TEST_F(Trace, TwoSceneChangesInOneFrame) {
  ASSERT_EQ(
      Play(kLaunched + "enter GamePlayScene GarageScene\nwait message SceneLoadFinish\nwait message SceneLoadFinish\n",
           "--editor"),
      0)
      << log;
  const std::string change = "SplashBackgroundPanel_Close SceneExit SceneLoadFinish ";
  Lines seen = After("PrivacyPolicyPanel_Open");
  std::erase(seen, "PrivacyPolicyPanel_Close");
  EXPECT_THAT(seen, ElementsAreArray(Words(change + change)));
}

TEST_F(Trace, AMissingTableEndsTheLaunch) {
  ASSERT_TRUE(fs::remove(folder / "packaged/Data" / (engine::Md5("SpinConfig") + ".bytes")));
  EXPECT_EQ(Play(kLaunched), 1);
  EXPECT_THAT(trace, ElementsAreArray(Words(kUpToTheTables)));
  EXPECT_THAT(log, HasSubstr("SpinConfig"));
}

TEST_F(Trace, AManagerThatFailsEndsTheStart) {
  ASSERT_TRUE(fs::remove(folder / "packaged/Prefabs/Common/Canvas/UICanvas.yaml"));
  EXPECT_EQ(Play(kLaunched), 1);
  EXPECT_EQ(trace.back(), "UICanvasManager");
  EXPECT_THAT(log, HasSubstr("The game can't start"));
}

TEST_F(Trace, AMissingOrBrokenSceneLeavesAWayIntoTheWorld) {
  const std::string script =
      kLaunched +
      "allow error GarageScene\nenter GarageScene\nwait message PopupWarningPanel_Open\n"
      "press PopupWarningPanel/Window/Content/Bottom/Comfirm_Button\nwait message SceneLoadFinish\n";
  const std::string change = "SceneExit ";
  const std::string warning = "PopupWarningPanel_Open ";
  const std::string wayOut = "EnterGamePlayScene SceneExit SceneLoadFinish";
  const fs::path scene = folder / "packaged/Scenes/GarageScene.yaml";
  ASSERT_TRUE(fs::remove(scene));
  for (const bool isThere : {false, true}) {
    if (isThere) engine::WriteFile(scene, "NoSuchComponent: {}");
    ASSERT_EQ(Play(script, "--editor"), 0) << log;
    Lines seen = After("PrivacyPolicyPanel_Open");
    const Lines watched = Words(warning + wayOut);
    std::erase_if(seen, [&](const std::string& line) { return std::ranges::count(watched, line) == 0; });
    EXPECT_THAT(seen, ElementsAreArray(Words((isThere ? change : "") + warning + wayOut)));
    EXPECT_THAT(log, HasSubstr("Scenes/GarageScene"));
  }
}

}  // namespace
