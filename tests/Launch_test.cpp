// The whole program without a window, as a player or a script would run it.
#include <gmock/gmock.h>

#include "engine/core/Random.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/launch/Starters.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/PanelBase.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "tests/GameRun.hpp"

namespace {

using namespace framework;
using records::SceneID;
using tests::GameRun;

class Launch : public GameRun {};

TEST_F(Launch, ManagersStartInTheirOrder) {
  Start();
  const std::vector<std::string> order = {"MainThreadSychonizationManager",
                                          "AndroidBridgeManager",
                                          "CoroutineManager",
                                          "CameraManager",
                                          "PanelManager",
                                          "UICanvasManager",
                                          "GameCanvasManager",
                                          "ResourcesManager",
                                          "SleepWakeupManager",
                                          "PreferencesManager",
                                          "CloudSaveManager",
                                          "ModelManager",
                                          "ProxyManager",
                                          "ScreenManager",
                                          "FirebaseManager",
                                          "AnalyticsManager",
                                          "UmengManager",
                                          "AudioManager",
                                          "UIModuleManager",
                                          "GameSystemManager",
                                          "PhysicsDeviceInputManager",
                                          "FacebookLoginManager",
                                          "GameLaunchManager"};
  std::vector<std::string> expected = order;
  for (const std::string_view name : Starters::Missing()) std::erase(expected, name);
  std::vector<std::string> first(started.begin(), started.begin() + static_cast<std::ptrdiff_t>(expected.size()));
  EXPECT_EQ(first, expected);
  EXPECT_EQ(sent.front(), "SplashBackgroundPanel_Open");
}

TEST_F(Launch, LeadsToExactlyOneChoice) {
  Start();
  Frames(5);
  const auto count = [&](const char* id) { return std::count(sent.begin(), sent.end(), id); };
  EXPECT_EQ(count("PopupWarningPanel_Open"), 1);  // once for each device: this is a test version
  EXPECT_EQ(count("PrivacyPolicyPanel_Open"), 1);
  EXPECT_EQ(count("AppUpdateDialogPanel_Open"), 0);
  EXPECT_TRUE(PreferencesManager::Instance().HasShowBetaTestingTips());
}

TEST_F(Launch, ScenesChangeOneAfterAnother) {
  Start();
  sent.clear();
  std::vector<std::string> story;
  AppSceneManager& scenes = AppSceneManager::Instance();
  scenes.EnterScene(SceneID::GamePlayScene, [&] { story.push_back("world"); });
  scenes.EnterScene(
      SceneID::GarageScene, [&] { story.push_back("garage"); }, [&](float progress) { EXPECT_LT(progress, 1); });
  for (int i = 0; i < 3000 && story.size() < 2; ++i) {
    Frames(1);
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
  EXPECT_EQ(story, (std::vector<std::string>{"world", "garage"}));
  std::erase_if(sent, [](const std::string& id) { return id.find("Scene") == std::string::npos; });
  EXPECT_EQ(sent, (std::vector<std::string>{"SceneExit", "SceneLoadFinish", "SceneExit", "SceneLoadFinish"}));
  EXPECT_EQ(scenes.LastSceneConfig()->sceneid(), static_cast<int>(SceneID::GamePlayScene));

  sent.clear();  // the current one again: only its callback
  scenes.EnterScene(SceneID::GarageScene, [&] { story.push_back("again"); });
  EXPECT_EQ(story.back(), "again");
  EXPECT_TRUE(sent.empty());

  scenes.EnterScene(static_cast<SceneID>(77));  // none like it: nothing closes, the player gets a way out
  Frames(2);
  EXPECT_EQ(sent, (std::vector<std::string>{"LoadingPanel_Close", "PopupWarningPanel_Open"}));
  EXPECT_FALSE(scenes.IsSceneLoading());
}

TEST_F(Launch, EveryPanelFindsWhatItBinds) {
  Start();
  std::string missing;
  UIModuleManager::Instance().members.ForEach([&](UIModuleBase& module) {
    const std::shared_ptr<PanelBase> panel = module.MakePanel();
    const auto original = host->GetWorld().Get<engine::Resources>().Load<engine::Template>(panel->PrefabPath());
    if (!original) return (missing += panel->PrefabPath() + " isn't there\n"), void();
    for (const std::string& line : panel->FindMissing(original->Root())) missing += panel->Name() + line + "\n";
  });
  EXPECT_EQ(missing, "");
  const size_t unbuilt = UIModuleManager::Instance().members.Missing().size();
  if (unbuilt > 0) std::printf("%zu screens aren't built yet\n", unbuilt);
}

TEST_F(Launch, ScreensComeAndGoInAnyOrder) {
  Start();
  std::vector<std::string> names;
  UIModuleManager::Instance().members.ForEach([&](const UIModuleBase& module) { names.push_back(module.name); });
  engine::Random random(7);
  const auto countObjects = [&] {
    size_t count = 0;
    for (engine::Object* root : {host->GetWorld().Find("[UICanvas]")}) {
      const auto walk = [&](const auto& self, const engine::Object& object) -> void {
        ++count;
        for (const auto& child : object.Children()) self(self, *child);
      };
      walk(walk, *root);
    }
    return count;
  };
  size_t after = 0;
  for (int round = 0; round < 4; ++round) {
    for (int i = 0; i < 150; ++i) {
      const std::string panel = names[static_cast<size_t>(random.Range(0, static_cast<int>(names.size())))] + "Panel";
      constexpr const char* kWhat[] = {"_Open", "_Hide", "_Close"};
      Send(panel + kWhat[random.Range(0, 3)]);
      if (random.Range(0, 3) == 0) Frames(random.Range(1, 20));
      if (random.Range(0, 60) == 0)
        AppSceneManager::Instance().EnterScene(random.Range(0, 2) ? SceneID::GarageScene : SceneID::GamePlayScene);
    }
    PanelManager::Instance().CloseAllOpenedPanel();
    Send("NetworkLoadingPanel_Close");
    Frames(200);
    if (round == 1) after = countObjects();
  }
  EXPECT_EQ(countObjects(), after);  // nothing is left behind
  EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
