// The launch sequence, scene changes and screens of the whole game, headless.
#include <gmock/gmock.h>

#include "engine/audio/SoundClip.hpp"
#include "engine/core/Random.hpp"
#include "engine/ui/Ui.hpp"
#include "framework/MainThreadSychonizationManager.hpp"
#include "framework/Settings.hpp"
#include "framework/Starters.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/busy/BlockUIInput.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/constants/AudioPathConst.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/launch/GameLaunchManager.hpp"
#include "framework/launch/GameManager.hpp"
#include "framework/launch/Provide.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/scenes/ScreenManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/FeatureList.hpp"
#include "tests/GameRun.hpp"

namespace {

std::string calls;

/// A spy that records its lifecycle calls.
template <class Base>
struct Spy : Base {
  explicit Spy(const char* who) : who_(who) {}
  void Record(const char* what) { calls += who_ + "." + what + " "; }
  void AddListener() override { Record("listen"); }
  void Init() override { Record("init"); }
  void OnConfigLoaded() { Record("tables"); }
  void Update(float) { Record("frame"); }
  void LateUpdate(float) { Record("late"); }
  void UpdatePerSecond() { Record("second"); }
  const std::string who_;
};

#define SPY(Class, who, ...)                   \
  struct Class : Spy<framework::__VA_ARGS__> { \
    Class() : Spy(who) {}                      \
  }
SPY(FirstModel, "model1", ModelSingleton<FirstModel>);
SPY(LastModel, "model2", ModelSingleton<LastModel>);
SPY(AProxy, "proxy", ProxySingleton<AProxy>);
SPY(Screen, "screen", PanelModule<framework::BlockUIInputPanel>);
SPY(FirstSystem, "system1", GameSystemBase);
SPY(LastSystem, "system2", GameSystemBase);

}  // namespace

// The spies stand in for these classes.
#define AS(Class, name) \
  template <>           \
  constexpr std::string_view framework::kMemberName<Class> = name
AS(FirstModel, "ActivityModel");
AS(LastModel, "GetNewCarModel");
AS(AProxy, "Proxy");
AS(Screen, "ActivityModule");
AS(FirstSystem, "GarageSceneSystem");
AS(LastSystem, "VehicleSystem");

namespace {

using namespace framework;
using records::SceneID;
using tests::GameRun;

class Launch : public GameRun {};

/// A screen and a model that Members.hpp doesn't list.
class RateModel : public ModelSingleton<RateModel> {};
struct RateModule : PanelModule<BlockUIInputPanel> {
  void OpenPanel(const MessageParams&) override { calls += name + ".open"; }
};
struct RateMessageID {
  PANEL_MESSAGES(Rate)
};

TEST_F(Launch, MembersStartAndStepInTheOrderOfTheirLists) {
  Make();
  Provide<LastSystem, Screen, LastModel, FirstSystem, FirstModel, AProxy>();
  const auto heard = [] { return std::exchange(calls, ""); };
  heard();
  Start();
  EXPECT_THAT(
      heard(),
      testing::StartsWith(
          "model1.listen model1.init model2.listen model2.init proxy.listen proxy.init screen.listen screen.init "
          "system1.listen system1.init system2.listen system2.init "));
  EXPECT_EQ(ModelManager::Instance().GetModel<FirstModel>(), &FirstModel::Instance());
  EXPECT_FALSE(ModelManager::Instance().GetModel<ModelBase>());
  Send("AllConfigLoadFinish");
  ProxyManager::Instance().ReInitAllProxy();
  EXPECT_EQ(heard(), "model1.tables model2.tables proxy.listen ");

  std::thread([] { MainThreadSychonizationManager::Instance().Post([] { calls += "posted "; }); }).join();
  MainThreadSychonizationManager::Instance().Post([] { calls += "direct "; });
  host->GetWorld().Frame(0);
  EXPECT_EQ(heard(), "direct posted system1.frame system2.frame screen.frame system1.late system2.late screen.late ");

  host->GetWorld().maxFrameDelta = 3;  // otherwise long frames are clamped
  host->GetWorld().Frame(2.5f);        // one per-second update, and no remainder
  EXPECT_THAT(heard(), testing::HasSubstr("screen.frame system1.second system2.second screen.second system1.late"));
  for (int i = 1; i <= 3; ++i) {
    host->GetWorld().Frame(0.4f);
    EXPECT_EQ(heard().find("second") != std::string::npos, i == 3);
  }
  EXPECT_EQ(GameManager::Instance().UpdatePerSecondTimer(), 0);

  ModelManager::Instance().Dispose();
  EXPECT_FALSE(ModelManager::Instance().GetModel<FirstModel>());
}

TEST_F(Launch, EveryListedMemberHasItsClass) {
  Start();
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Launch, UnlistedMembersStartToo) {
  Make();
  gameplay::FeatureList features;
  features.Provide<RateModule, RateModel>();
  features.SetUp(*host);
  Start();
  calls.clear();
  Send(RateMessageID::RatePanel_Open);
  EXPECT_EQ(calls, "Rate.open");
  EXPECT_EQ(ModelManager::Instance().GetModel<RateModel>(), &RateModel::Instance());
}

TEST_F(Launch, LeadsToExactlyOneChoice) {
  const auto installed = GameLaunchManager::appVersion;
  const struct {
    const char* version;
    const char* choice;
  } starts[] = {{"1.0.47", "PrivacyPolicyPanel_Open"}, {"0.9", "AppUpdateDialogPanel_Open"}, {"1.0.47", "splash"}};
  for (const auto& start : starts) {
    Make();
    GameLaunchManager::appVersion = [&] { return start.version; };
    Starters::Provide("ShowSplash", [&] { sent.push_back("splash"); });
    Start();
    for (const auto& any : starts) EXPECT_EQ(std::ranges::count(sent, any.choice), &any == &start) << any.choice;
    PreferencesManager::Instance().SetHasAgreePrivacyPolicy(true);
    game.reset();
    sent.clear();
  }
  GameLaunchManager::appVersion = installed;
  EXPECT_EQ(IsLowerVersion("1.4", "1.4.0"), true);
  EXPECT_EQ(IsLowerVersion("1.10", "1.9.9"), false);
  EXPECT_EQ(IsLowerVersion("1.0.47", "1.0.47"), false);
  EXPECT_EQ(IsLowerVersion("1.0", "soon"), std::nullopt);
}

TEST_F(Launch, TablesWithoutItsKeysStopNothing) {
  Start();
  SetConfigTables({});
  sent.clear();
  EXPECT_FALSE(GameLaunchManager::Instance().NeedUpdateVersion());
  GameLaunchManager::Instance().CheckNeedShowEarlyAccess();
  EXPECT_THAT(sent, testing::IsEmpty());
}

TEST_F(Launch, LosingFocusSavesAtOnce) {
  Start();
  sent.clear();
  EXPECT_FALSE(host->GetWorld().Get<engine::KeyValueStore>().Get("Prefs0"));
  host->GetWorld().NotifyFocus(false);
  EXPECT_TRUE(host->GetWorld().Get<engine::KeyValueStore>().Get("Prefs0"));
  host->GetWorld().NotifyFocus(true);
  EXPECT_THAT(sent, testing::ElementsAre("AppPause", "AppResume"));
}

TEST_F(Launch, ScenesChangeOneAfterAnother) {
  Start();
  sent.clear();
  std::vector<std::string> entered;
  AppSceneManager& scenes = AppSceneManager::Instance();
  scenes.EnterScene(SceneID::GamePlayScene, [&] { entered.push_back("world"); });
  scenes.EnterScene(
      SceneID::GarageScene, [&] { entered.push_back("garage"); }, [&](float progress) { EXPECT_LT(progress, 1); });
  UntilTrue([&] { return entered.size() == 2; });
  EXPECT_EQ(entered, (std::vector<std::string>{"world", "garage"}));
  std::erase_if(sent, [](const std::string& id) { return id.find("Scene") == std::string::npos; });
  EXPECT_EQ(sent, (std::vector<std::string>{"SceneExit", "SceneLoadFinish", "SceneExit", "SceneLoadFinish"}));
  EXPECT_EQ(scenes.LastSceneConfig()->sceneid(), static_cast<int>(SceneID::GamePlayScene));

  sent.clear();  // the current one again: only its callback
  scenes.EnterScene(SceneID::GarageScene, [&] { entered.push_back("again"); });
  EXPECT_EQ(entered.back(), "again");
  EXPECT_TRUE(sent.empty());

  scenes.EnterScene(static_cast<SceneID>(77));  // an unknown scene: nothing closes, the player gets a way out
  Frames(2);
  std::erase(sent, "ModificationCount");  // the player's preferences may be saved meanwhile
  std::erase(sent, "LastSavePreferencesTimeStamp");
  EXPECT_EQ(sent, (std::vector<std::string>{"LoadingPanel_Close", "PopupWarningPanel_Open"}));
  EXPECT_FALSE(scenes.IsSceneLoading());
}

TEST_F(Launch, EverySceneCanBeEnteredAndTakesPresses) {
  struct Thrifty : SettingsSource {
    ScreenResolution Resolution() const override { return ScreenResolution::Medium; }
    FPSType FPS() const override { return FPSType::FPS30; }
  } settings;
  options.width = 165;
  Start();
  SetSettingsSource(&settings);
  engine::World& world = host->GetWorld();
  for (const records::SceneConfig& scene : SceneConfigModel::Instance().List()) {
    SCOPED_TRACE(scene.showname());
    sent.clear();
    AppSceneManager::Instance().EnterScene(static_cast<SceneID>(scene.sceneid()));
    Until("SceneLoadFinish");
    const bool race = AppSceneManager::Instance().IsInRaceTrack();
    ASSERT_TRUE(world.Get<engine::Ui>().Dispatcher());
    EXPECT_EQ(world.Get<engine::Ui>().Dispatcher() == UICanvasManager::Instance().EventSystem(), !race);
    EXPECT_EQ(ScreenManager::Instance().SceneWidth(), race ? 82 : 165);
    EXPECT_EQ(world.Get<engine::Display>().frameRate, race ? 30 : 60);
  }
  SetSettingsSource(nullptr);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Launch, PathsInTheCodeLeadToFiles) {
  Start();
  for (const char* path : {AudioPathConst::ButtonClick, AudioPathConst::Audio_SpinEnd, AudioPathConst::Music_Season2OST,
                           AudioPathConst::Woosh_PassByEV})
    EXPECT_TRUE(host->GetWorld().Get<engine::Resources>().Has<engine::SoundClip>(path)) << path;
  for (const std::string& path :
       {PrefabPathConst::OfVehicle("Mercourt_12"), PrefabPathConst::OfAIVehicle("Mercourt_12"),
        PrefabPathConst::OfLevelMap("LevelMap_GreenLands"), std::string(PrefabPathConst::RaceCameraEntity)})
    EXPECT_TRUE(host->GetWorld().Get<engine::Resources>().Has<engine::Template>(path)) << path;
}

TEST_F(Launch, EveryPanelAndEntityFindsWhatItBinds) {
  Start();
  const auto check = [&](const Binder& view, const std::string& path) {
    const auto original = host->GetWorld().Get<engine::Resources>().Load<engine::Template>(path);
    ASSERT_TRUE(original) << path;
    EXPECT_THAT(view.FindMissing(original->Root()), testing::IsEmpty()) << path;
  };
  UIModuleManager::Instance().members.ForEach([&](UIModuleBase& module) {
    const std::shared_ptr<PanelBase> panel = module.MakePanel();
    check(*panel, panel->PrefabPath());
  });
  ASSERT_FALSE(EntityFactories().empty());
  for (const EntityFactory create : EntityFactories()) {
    const std::unique_ptr<EntityBase> entity = create();
    entity->InitGameObjectInfo();
    check(*entity, entity->prefabPath);
  }
}

TEST_F(Launch, EntersScenesInTheOrderOfTheirRequests) {
  Start();
  std::vector<SceneID> entered;
  const auto enter = [&entered](SceneID scene, AppSceneManager::Progress progress = {}) {
    AppSceneManager::Instance().EnterScene(
        scene, [&entered, scene] { entered.push_back(scene); }, std::move(progress));
  };
  bool isReading = false;
  enter(SceneID::GarageScene);
  enter(SceneID::TestScene, [&isReading](float) { isReading = true; });
  enter(SceneID::GamePlayScene);
  UntilTrue([&] { return isReading; });
  enter(SceneID::BridgeCityScene);  // asked for last, while the third one still waits
  UntilTrue([&] { return entered.size() == 4; });
  EXPECT_THAT(entered, testing::ElementsAre(SceneID::GarageScene, SceneID::TestScene, SceneID::GamePlayScene,
                                            SceneID::BridgeCityScene));
}

size_t CountObjects(const std::vector<std::unique_ptr<engine::Object>>& objects) {
  size_t count = objects.size();
  for (const auto& object : objects) count += CountObjects(object->Children());
  return count;
}

/// One random action of the game or the player on screens (a monkey test).
void DoRandomAction(engine::Random& random, const std::vector<std::string>& screens) {
  const auto any = [&](const auto& all) { return all[random.Range(0, static_cast<int>(std::size(all)))]; };
  const auto changeScene = [&random] {
    AppSceneManager::Instance().EnterScene(random.Range(0, 2) ? SceneID::GarageScene : SceneID::TestScene);
  };
  constexpr const char* kMessages[] = {
      "_Open", "_Open", "_Hide", "_Close", "_Refresh", "_OpenByPopupQueue", "_OpenWithCloseCallback"};
  PopupMessageManager& popups = PopupMessageManager::Instance();
  switch (random.Range(0, 24)) {
    case 0: return popups.ShowTip("Tip", static_cast<TipPosition>(random.Range(0, 4)), random.Unit());
    case 1: return popups.ShowWarning("Warning", "", [&popups] { popups.ShowTip("Confirmed"); });
    case 2:
      return popups.ShowDialog("Dialog", "",
                               [=](bool yes) { yes ? changeScene() : PanelManager::Instance().CloseAllOpenedPanel(); });
    case 3: return NetworkLoadingManager::Instance().ShowLoadingWithDelay(protocol::ESpin_Client2Server, 1);
    case 4: return NetworkLoadingManager::Instance().CloseLoadingImmediately(protocol::ESpin_Server2Client);
    case 5: return BlockUIInputManager::Instance().DisableUIInputWithDuration(random.Unit());
    case 6: return random.Range(0, 3) == 0 ? changeScene() : void();
    case 7:
    case 8: {
      const auto buttons = UICanvasManager::Instance()
                               .GetPanelLayer(PanelLayer::DialogLayer)
                               .FindAll<engine::Button>(engine::Search::Children);
      return buttons.empty() ? void() : any(buttons)->onClick();
    }
    default: return Send(any(screens) + "Panel" + any(kMessages));
  }
}

TEST_F(Launch, ScreensComeAndGoInAnyOrder) {
  Start();
  std::vector<std::string> screens;
  UIModuleManager::Instance().members.ForEach([&](const UIModuleBase& module) { screens.push_back(module.name); });
  engine::Random random(7);
  std::vector<size_t> counts;
  for (int round = 0; round < 5; ++round) {
    for (size_t i = 0; i < 50 * screens.size(); ++i) {
      DoRandomAction(random, screens);
      if (random.Range(0, 3) == 0) Frames(random.Range(1, 20));
    }
    // Older dialogs outlast every close message: the player answers them.
    for (engine::Button* button : UICanvasManager::Instance()
                                      .GetPanelLayer(PanelLayer::DialogLayer)
                                      .FindAll<engine::Button>(engine::Search::Children))
      button->onClick();
    bool entered = false;
    AppSceneManager::Instance().EnterScene(SceneID::GamePlayScene, [&] { entered = true; });
    UntilTrue([&] { return entered && !AppSceneManager::Instance().IsSceneLoading(); });
    NetworkLoadingManager::Instance().UnlockAndCloseLoadingImmediately();
    for (const std::string& screen : screens) Send(screen + "Panel_Close");
    Seconds(2);
    EXPECT_EQ(CountObjects(UICanvasManager::Instance().Canvas()->gameObject->Children()),
              13u);  // layers and dispatcher
    counts.push_back(CountObjects(host->GetWorld().Roots()));
  }
  EXPECT_THAT(counts, testing::Each(counts.front()));
  EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
