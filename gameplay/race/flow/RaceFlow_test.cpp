#include "engine/render/PostEffects.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/account/session/SystemProxy.hpp"
#include "gameplay/base/player/PlayerInfoModel.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceMiniMapComponent.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/race/flow/VehicleValues.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "records/OrderedMap.hpp"
#include "vehicle_sim/common/RaceGame.hpp"

namespace gameplay {
namespace {

using framework::PanelMessageID;
using records::RaceMode;

class RaceFlow : public OnlineGame, public framework::MessageTarget {
 protected:
  void SetUp() override {
    EnterAsGuest();
    framework::Listen<&RaceFlow::OnWarning>(PanelMessageID::PopupWarningPanel_Open, this);
    framework::Listen<&RaceFlow::OnDialog>(PanelMessageID::PopupDialogPanel_Open, this);
    const int ownCar = CurrentPlayer().playervehicledata().ownedvehicleinfomap().infomap(0).key();
    Race().SetDrivingVehicleConfig(framework::VehicleConfigModel::Instance().GetConfigByID(ownCar));
  }
  void OnWarning(const framework::MessageParams& parameters) {
    warnings.push_back(*parameters.GetData<std::shared_ptr<const framework::PopupWarningInfo>>(0));
  }
  void OnDialog(const framework::MessageParams& parameters) {
    dialogs.push_back(*parameters.GetData<std::shared_ptr<const framework::PopupDialogInfo>>(0));
  }
  static RaceSceneModel& Race() { return RaceSceneModel::Instance(); }
  void UntilState(RaceSceneState state) {
    UntilTrue([&] { return Race().CurrentState == state; });
  }
  void AskForRace() {
    Race().SetRaceEventConfig(framework::RaceEventConfigModel::Instance().GetConfigByID(eventID));
    RaceManager::Instance().StartRace(RaceManager::EnterEventTrack);
  }
  void StartOnAutopilot() {
    AskForRace();
    UntilState(RaceSceneState::Racing);
    host->GetWorld().Get<vehicle_sim::RaceGame>().OnPlayerCollision();
    RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->SetSelfVehicleAIControl(true);
  }
  void ExpectOneRecordedResult(int64_t cashBefore) {
    Until(std::string(PanelMessageID::SettlementPanel_OpenWithCloseCallback));
    const RaceManager& manager = RaceManager::Instance();
    const records::RaceEventInfo& result = manager.CurrentFinishResult;
    const std::vector<records::RaceEventInfo> runs = RaceEventModel::Instance().GetRaceRecordList(eventID);
    ASSERT_EQ(runs.size(), 1u);
    EXPECT_EQ(runs[0].raceresulttime(), result.raceresulttime());
    EXPECT_EQ(runs[0].raceresultrank(), result.raceresultrank());
    EXPECT_EQ(runs[0].averagespeed(), result.averagespeed());
    EXPECT_EQ(runs[0].finishlinespeed(), result.finishlinespeed());
    const records::RaceEventConfig& event = *Race().CurrentRaceEventConfig;
    EXPECT_EQ(manager.TempRacePlayerNickName.size(), static_cast<size_t>(event.aicount() + 1));
    EXPECT_EQ(manager.TempRacePlayerNickName[static_cast<size_t>(result.raceresultrank() - 1)],
              CurrentPlayer().basicdata().nickname());
    const float kilometres = result.averagespeed() * result.raceresulttime() / 3600;
    const records::LevelMapConfig& track =
        *framework::LevelMapConfigModel::Instance().GetConfigByID(event.levelmapid());
    EXPECT_NEAR(kilometres, track.mapdistanceperlap() * event.lapcount() / 1000.0, 0.2);
    EXPECT_NEAR(PlayerInfoModel::GetMileage(CurrentPlayer()), kilometres + 0.5f, 0.51f);
    EXPECT_GT(CurrentPlayer().basicdata().cash(), cashBefore);
    const auto& achievements = CurrentPlayer().achievementdata().mapachievementinfo().infomap();
    const int cleanRaces = static_cast<int>(records::AchievementType::NoCollideInRace);
    EXPECT_EQ(records::ValueOf(achievements, cleanRaces).currentcondition(), 0) << "the car has hit something";
    EXPECT_THAT(errors, testing::IsEmpty());
  }

  int eventID = 101;
  std::vector<framework::PopupWarningInfo> warnings;
  std::vector<framework::PopupDialogInfo> dialogs;
};

struct Cut {
  records::RaceMode mode;
  int beforeCommand;
};
class RaceCutAt : public RaceFlow, public testing::WithParamInterface<Cut> {};

TEST_P(RaceCutAt, RecordsTheResultOnce) {
  const auto& events = framework::RaceEventConfigModel::Instance().List();
  eventID = std::ranges::find(events, static_cast<int>(GetParam().mode), &records::RaceEventConfig::racemode)->id();
  GMProxy::Instance().SendGM(records::SetProperty, {"Experience", "10000"});  // unlocks it
  Settle();
  const int64_t cash = CurrentPlayer().basicdata().cash();
  StartOnAutopilot();
  relay->CutBefore(GetParam().beforeCommand);
  ExpectOneRecordedResult(cash);
  EXPECT_EQ(relay->Connections(), 2);
  EXPECT_THAT(warnings, testing::IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(, RaceCutAt,
                         testing::Values(Cut{RaceMode::ChampionShip, protocol::EHeart_Client2Server},
                                         Cut{RaceMode::ChampionShip, protocol::EAchievementConditionFeed_Server2Client},
                                         Cut{RaceMode::ChampionShip, protocol::EFinishRace_Server2Client},
                                         Cut{RaceMode::TimeTrial, protocol::EFinishRace_Client2Server},
                                         Cut{RaceMode::AverageSpeed, protocol::EShowReward_Server2Client},
                                         Cut{RaceMode::SpeedCamera, protocol::EFinishRace_Server2Client}));

TEST_F(RaceFlow, AResultWaitsForTheNetworkToComeBack) {
  const int64_t cash = CurrentPlayer().basicdata().cash();
  StartOnAutopilot();
  relay->isDown = true;
  relay->Cut();
  UntilTrue([&] { return !dialogs.empty(); });
  EXPECT_EQ(Race().CurrentState, RaceSceneState::RaceEnd);  // not a word while driving
  relay->isDown = false;
  dialogs[0].CallBack(true);
  ExpectOneRecordedResult(cash);
}

TEST_F(RaceFlow, ALostStartRequestCanBeRepeated) {
  relay->CutBefore(protocol::EStartRace_Server2Client);
  AskForRace();
  AskForRace();  // a second press
  UntilTrue([&] { return !warnings.empty() && LoginManager::Instance().IsLogedIn(); });
  EXPECT_EQ(relay->Count(protocol::EStartRace_Client2Server), 1);
  EXPECT_EQ(Race().CurrentState, RaceSceneState::NotInScene);
  StartOnAutopilot();
}

TEST_F(RaceFlow, NothingOfARaceLivesOnInTheNext) {
  std::vector<std::array<float, 3>> cars;
  for (int i = 0; i < 2; ++i) {
    AskForRace();
    UntilState(RaceSceneState::Racing);
    const auto& settings = Race().PlayerQVCMain->qvcVS;
    cars.push_back(
        {settings.gearShiftingDelay, settings.motorTorque, Race().PlayerQVAIMain->Settings().steeringDrivingLevelHelp});
    RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->SetSelfVehicleAIControl(true);
    RaceSceneSystem::Instance().PauseRacing();
    RaceSceneSystem::Instance().ExitRaceScene();
    Settle();
    EXPECT_EQ(host->GetWorld().timeScale, 1);
  }
  EXPECT_EQ(cars[0], cars[1]);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(RaceFlow, StartsInTheLastViewThatWasForDriving) {
  const std::pair<std::string, Camera_Type> cases[] = {{"ChangeCamera3_Button", Camera_Type::EXTERNAL_FIXED},
                                                       {"ChangeCamera4_Button", Camera_Type::THIRD_PERSON},   // orbit
                                                       {"ChangeCamera5_Button", Camera_Type::THIRD_PERSON}};  // fixed
  AskForRace();
  for (const auto& [choice, next] : cases) {
    ASSERT_TRUE(Play("wait panel HUDLapInfoPanel within 30\npress Dashboard_Button\npress " + choice));
    RaceSceneSystem::Instance().ExitRaceScene();
    Settle();
    AskForRace();
    UntilState(RaceSceneState::Racing);
    EXPECT_EQ(Race().PlayerQVCCamera->currentCameraType, next) << choice;
  }
}

TEST_F(RaceFlow, CanBeLeftAtAnyMoment) {
  // During the lights, at the start, on the road, and (0) on the finish banner.
  for (const float seconds : {0.02f, 0.5f, 3.0f, 6.6f, 12.0f, 0.0f}) {
    AskForRace();
    UntilTrue([] { return Race().PlayerQVCCamera && !framework::AppSceneManager::Instance().IsSceneLoading(); });
    Race().PlayerQVCCamera->SelectCameraType(Camera_Type::FIRST_PERSON, 0);  // the camera then dies with the car
    if (seconds == 0) {
      ASSERT_TRUE(Play("drive finish\nwait panel FinishRacePanel"));
    }
    Seconds(seconds);
    RaceSceneSystem::Instance().ExitRaceScene();
    Settle();
    Seconds(12);  // longer than any timer of the race
    EXPECT_EQ(Race().CurrentState, RaceSceneState::NotInScene) << seconds;
    EXPECT_TRUE(Play("wait panel MainMenuPanel\nwait gone HUDSpeedometerPanel\nwait gone HUDMenuPanel")) << seconds;
  }
  EXPECT_EQ(Sent(PanelMessageID::SettlementPanel_OpenWithCloseCallback), 0);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(RaceFlow, PausesWhenTheGameGoesToTheBackground) {
  AskForRace();
  UntilTrue([] { return Race().PlayerQVCCamera.Get() != nullptr; });
  ASSERT_TRUE(Play("background 20"));  // through the countdown
  EXPECT_EQ(Race().CurrentState, RaceSceneState::Pause);
  EXPECT_LT(Race().CurrentTimer(), 0.1f);
  ASSERT_TRUE(Play(R"(
      press RacePausePanel/Close_Button
      press HUDMenuPanel/Dashboard_Button
      wait pressable HideHUD_Button
      tap Escape
      press HUDMenuPanel/Dashboard_Button
      press HideHUD_Button
      wait gone HUDMenuPanel
      background 0
      press RacePausePanel/Close_Button
      wait panel HUDMenuPanel)"));
  EXPECT_EQ(Race().CurrentState, RaceSceneState::Racing);
}

TEST_F(RaceFlow, PausesAtTheStartIfAskedDuringTheCountdown) {
  for (const std::string pause : {"tap Escape", "press RacePause_Button"}) {
    AskForRace();
    ASSERT_TRUE(Play("wait panel HUDMenuPanel within 30\nwait gone LoadingPanel\n" + pause));
    EXPECT_EQ(Race().CurrentState, RaceSceneState::Loading);
    ASSERT_TRUE(Play("wait panel RacePausePanel"));
    EXPECT_LT(Race().CurrentTimer(), 0.1f);
    ASSERT_TRUE(Play("press RacePausePanel/Close_Button\nwait panel HUDMenuPanel\nwait 1"));
    EXPECT_EQ(Race().CurrentState, RaceSceneState::Racing);
    RaceSceneSystem::Instance().ExitRaceScene();
    Settle();
  }
}

TEST_F(RaceFlow, StartsIfAQuestionWasAnsweredDuringTheCountdown) {
  AskForRace();
  ASSERT_TRUE(Play("wait panel HUDMenuPanel within 30\nwait gone LoadingPanel"));
  framework::PopupMessageManager::Instance().ShowDialog("Question", "Go on?", {}, "YES", "NO");
  RaceSceneSystem::Instance().PauseRacing();  // as all do that ask during a race
  ASSERT_TRUE(Play("press PopupDialogPanel/Comfirm_Button"));
  UntilState(RaceSceneState::Racing);
  Seconds(0.5f);
  EXPECT_EQ(Race().CurrentState, RaceSceneState::Racing);
}

TEST_F(RaceFlow, EscapeFirstClosesAChatInFrontOfTheRace) {
  AskForRace();
  UntilState(RaceSceneState::Racing);
  framework::Send(PanelMessageID::FriendPanel_Open);  // as a notification's button does
  ASSERT_TRUE(Play("wait pressable FriendPanel/Close_Button\ntap Escape\nwait gone FriendPanel"));
  EXPECT_EQ(Race().CurrentState, RaceSceneState::Racing);
  framework::Send(PanelMessageID::FriendPanel_Open);
  ASSERT_TRUE(Play("tap PadMenu\nwait panel RacePausePanel\nwait gone FriendPanel"));
}

TEST_F(RaceFlow, ALoginOnAnotherDevicePausesTheRace) {
  AskForRace();
  UntilState(RaceSceneState::Racing);
  LoginManager::Instance().OnKickOut(records::MultiLogin);
  EXPECT_EQ(Race().CurrentState, RaceSceneState::Pause);
  EXPECT_TRUE(
      Play("press PopupDialogPanel/Comfirm_Button\npress RacePausePanel/Close_Button\nwait panel HUDMenuPanel"));
  EXPECT_TRUE(LoginManager::Instance().IsLogedIn());
}

TEST_F(RaceFlow, OpponentsAreOnTheMapWearTheirPositionAndAreHeard) {
  AskForRace();
  UntilState(RaceSceneState::Racing);
  Seconds(0.5f);
  const auto shapes = host->GetWorld().FindAll<MiniMapShape>();
  // Each marker consists of a rim and its inside.
  const auto isMarker = [](const MiniMapShape* shape) { return shape->GetObject().name == "Inside"; };
  EXPECT_EQ(std::ranges::count_if(shapes, isMarker), Race().CurrentRaceEventConfig->aicount() + 1);
  const RaceScenePlayer& opponent = *RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->Players.at(1);
  EXPECT_NE(opponent.qvaiMain->tmDriverInfo->Get<engine::SceneText>()->text, "");
  const auto& sound = *opponent.GetObject().Find<vehicle_view::LayeredEngineSound>(engine::Search::Children);
  EXPECT_GT(sound.engineCurrentRPM, 0);
}

TEST_F(RaceFlow, FollowsTheSettingsOfThePauseMenu) {
  SettingModel& settings = SettingModel::Instance();
  settings.Config.EnableRacingLine = false;
  AskForRace();
  UntilState(RaceSceneState::Racing);
  Seconds(1);
  const vehicle_sim::QVAI_Main& driver = *Race().PlayerQVAIMain;
  EXPECT_FALSE(driver.showArrows);
  settings.Config.EnableRacingLine = true;
  settings.Config.EnableHUDMap = false;
  settings.Config.MotionBlurQuality = MotionBlurQualityType::High;
  settings.SaveSetting();
  Seconds(1);
  EXPECT_TRUE(driver.showArrows);
  EXPECT_EQ(host->GetWorld().Find<engine::PostEffects>()->motionBlur, engine::PostEffects::Quality::High);
  EXPECT_TRUE(Play("wait hidden MiniMap_RawImage"));
}

/// An empty cell in the table leaves the engine to the car's template.
TEST(VehicleValues, ACarWithoutTorqueInTheTableCountsAsStock) {
  EXPECT_EQ(VehicleValues({}, {}).tuning, 1);
}

TEST_F(RaceFlow, InLaterChaptersTheFirstOpponentIsAMatchForATunedCar) {
  constexpr int kRaceEngine = 100113;
  records::PlayerVehicleData& vehicles = *PlayerDataModel::Instance().Data()->mutable_playervehicledata();
  vehicles.mutable_ownedvehicleinfomap()->mutable_infomap(0)->mutable_value()->set_inusingengineupgradeid(kRaceEngine);
  records::RaceEventConfig event = *framework::RaceEventConfigModel::Instance().GetConfigByID(eventID);
  Race().SetRaceEventConfig(&event);
  std::map<int, float> strength;
  for (const int chapter : {1, 6}) {
    event.set_chapterid(chapter);
    host->GetWorld().raceRandom = engine::Random(1);  // the same field
    RaceManager::EnterEventTrack();
    UntilState(RaceSceneState::Racing);
    const auto& control = *RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->QVAISceneManager;
    const vehicle_sim::QVAICore& opponent = control.Driver(1)->qvaiCore;
    strength[chapter] = opponent.qvaiVS.opponentAILevel * opponent.opponent.enginePower;
    RaceSceneSystem::Instance().ExitRaceScene();
    Settle();
  }
  EXPECT_GT(strength[6], 1.1f * strength[1]);
}

TEST_F(RaceFlow, FreeDriveHasNoLastLap) {
  RaceSceneSystem::Instance().EnterRaceScene(records::SceneID::TestScene, true);
  UntilState(RaceSceneState::Racing);
  RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->SetSelfVehicleAIControl(true);
  UntilTrue([] { return Race().CurrentLap() > Race().CurrentRaceEventConfig->lapcount(); });
  EXPECT_EQ(Race().CurrentState, RaceSceneState::Racing);
  EXPECT_EQ(relay->Count(protocol::EFinishRace_Client2Server), 0);
}

TEST_F(RaceFlow, TheGantryTellsADriverWhatTheCrossingMeans) {
  AskForRace();
  UntilState(RaceSceneState::Racing);
  ASSERT_TRUE(Play("wait gone RaceReadyPanel"));
  RaceSceneSystem::Instance().PauseRacing();  // so that the car crosses no line by itself
  Race().PlayerQVAIMain->qvaiCore.qvaiVS.lapNumber = 2;
  FinishLineTriggerObject& line = *RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->FinishLine;
  std::vector<std::string> read;
  for (int lap = 0; lap < 3; ++lap) {
    Race().PlayerQVAIMain->qvaiCore.lap = lap;
    line.OnPlayerIncrementalLap();
    read.push_back(line.gameObject->Find<engine::SceneText>(engine::Search::Children)->text);
    Seconds(20);
  }
  EXPECT_THAT(read, testing::ElementsAre("START!", "FINAL LAP", "FINISH"));
}

TEST_F(RaceFlow, BackingOverTheStartLineGainsNoProgress) {
  AskForRace();
  UntilState(RaceSceneState::Racing);
  ASSERT_TRUE(Play("hold UpArrow 5\nhold DownArrow 15"));
  EXPECT_THAT(RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()->RaceProgress(),
              testing::AllOf(testing::Gt(-0.1f), testing::Lt(0)));
}

TEST_F(RaceFlow, AnEventWithoutATrackLeadsBackToTheWorld) {
  records::RaceEventConfig event;
  event.set_levelmapid(999);
  Race().SetRaceEventConfig(&event);
  RaceManager::EnterEventTrack();
  UntilTrue([&] { return !warnings.empty(); });
  warnings[0].CallBack();
  Settle();
  EXPECT_EQ(Sent(PanelMessageID::MainMenuPanel_Open), 2);
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("level map 999")));
}

}  // namespace
}  // namespace gameplay
