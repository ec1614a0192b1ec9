// The way from the menu through a race and back: in every race mode, and without a pointer.
#include "engine/host/UiQuery.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/account/session/SystemProxy.hpp"
#include "gameplay/base/player/PlayerInfoModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

class MainRoad : public OnlineGame {
 protected:
  void SetUp() override {
    EnterAsGuest();
    ASSERT_TRUE(Play("include gameplay/testing/DismissPopups.steps"));
  }
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }
};

class MainRoadInMode : public MainRoad, public testing::WithParamInterface<records::RaceMode> {
 protected:
  void StartQuickRace() {
    const auto& events = framework::RaceEventConfigModel::Instance().List();
    const records::RaceEventConfig& event =
        *std::ranges::find(events, static_cast<int>(GetParam()), &records::RaceEventConfig::racemode);
    RaceEventModel::Instance().SelectRaceEvent(&event);
    RaceSceneModel& race = RaceSceneModel::Instance();
    race.SetIsQuickRace(true);
    race.SetRaceEventConfig(&event);
    race.SetDrivingVehicleConfig(framework::VehicleConfigModel::Instance().FirstConfig());
    RaceManager::Instance().StartAndEnterRace();
  }

  std::string ShownText(const std::string& path) {
    std::string actual;
    return engine::UiQuery::Find(host->GetWorld(), path, actual)->Get<engine::Text>()->text;
  }

  /// The amounts on the settlement screen, by item.
  std::map<int, int64_t> ShownRewards() {
    std::map<int, int64_t> shown;
    std::string actual;
    const engine::Object* root =
        engine::UiQuery::Find(host->GetWorld(), "SettlementPanel/RewardRoot_Transform", actual);
    for (const engine::Element* element : root->FindAll<engine::Element>(engine::Search::Children))
      if (const auto cell = framework::EntityOf<CommonRewardItem>(element->GetObject()))
        shown[cell->ItemID] = cell->Amount;
    return shown;
  }
};

TEST_P(MainRoadInMode, ShowsTheResultAndRewardsThatTheServerRecords) {
  constexpr int kCash = 101;
  constexpr int kCoin = 102;
  constexpr int kExperience = 103;
  GMProxy::Instance().SendGM(records::SetProperty, {"Experience", "450"});  // level 3 opens every mode
  Settle();
  const records::BasicData before = CurrentPlayer().basicdata();
  const bool hasOpponents = GetParam() == records::RaceMode::ChampionShip;
  StartQuickRace();
  ASSERT_TRUE(Play("wait panel HUDLapInfoPanel within 30\ndrive finish"));
  EXPECT_TRUE(RaceSceneModel::Instance().PlayerQVCCamera->GetTVCameraActive()) << "seen from beside the track";
  const std::string rank = std::to_string(RaceManager::Instance().CurrentFinishResult.raceresultrank());
  if (hasOpponents) {
    EXPECT_TRUE(Play("text contains FinishIn_Text \"IN " + rank + "\""));
  }
  ASSERT_TRUE(Play("copy FinishRacePanel/LapInfoContent_Text\nwait panel SettlementPanel within 30"));
  const std::string ownRow = "SettlementResultItem_" + rank;
  EXPECT_TRUE(Play("text equals " + ownRow + "/Result_Text $copied"));
  EXPECT_TRUE(Play("wait object " + ownRow + "/SelfIndicator_Image"));
  if (hasOpponents) {
    EXPECT_TRUE(Play("wait object SettlementPanel/Medal_Image"));
  }
  EXPECT_TRUE(framework::AudioManager::Instance().MusicSource().IsPlaying());
  std::map<int, int64_t> shown = ShownRewards();
  EXPECT_GT(shown[kCash], 0);
  EXPECT_EQ(ShownText("SettlementPanel/FinishRank_Text").starts_with("FINISH IN"), hasOpponents);
  EXPECT_EQ(ShownText("SettlementResultItem_1/Rank_Text"), hasOpponents ? "1" : "");

  // A new login replaces the game's copy with the server's record.
  const int replacements = Sent(PlayerMessageID::PlayerDataReplaced);
  relay->CutBefore(protocol::EHeart_Client2Server);
  UntilTrue([&] { return Sent(PlayerMessageID::PlayerDataReplaced) > replacements; });
  const records::BasicData& after = CurrentPlayer().basicdata();
  EXPECT_EQ(after.experience() - before.experience(), shown[kExperience]);
  EXPECT_EQ(after.cash() - before.cash(), shown[kCash]);
  EXPECT_EQ(after.coin() - before.coin(), shown[kCoin]);
  const int bestMedal = CurrentPlayer().raceeventdata().raceinfomap().bestlapinfomap(0).value().bestmedal();
  EXPECT_EQ(ShownText("SettlementPanel/Medal_Text"), framework::UnitUtils::GetMedalDisplay(bestMedal));
  EXPECT_EQ(PlayerInfoModel::GetMedalCount(CurrentPlayer(), bestMedal), 1);
  EXPECT_TRUE(Play("press SettlementPanel/Continue_Button\ncollect rewards\nwait panel WorldPanel within 30"));
}
INSTANTIATE_TEST_SUITE_P(, MainRoadInMode,
                         testing::Values(records::RaceMode::TimeTrial, records::RaceMode::ChampionShip,
                                         records::RaceMode::AverageSpeed, records::RaceMode::SpeedCamera));

struct Device {
  std::string confirm;
  std::string pause;
  std::string down;
  std::string throttle;
};

class MainRoadWith : public MainRoad, public testing::WithParamInterface<Device> {
 protected:
  void ConfirmUntil(std::string_view message) {
    const int count = Sent(message);
    for (int presses = 0; Sent(message) == count; ++presses) {
      ASSERT_LT(presses, 60) << message;
      ASSERT_TRUE(Play("wait 1\ntap " + GetParam().confirm));
    }
  }
};

TEST_P(MainRoadWith, NeedsNoPointer) {
  const Device& device = GetParam();
  const std::string startAndDrive = "tap " + device.confirm + "\nwait panel HUDLapInfoPanel within 30\nhold " +
                                    device.throttle + " 6\ntext differs Speed_Text 0\n";
  ASSERT_TRUE(Play(startAndDrive + "tap " + device.pause + "\nwait panel RacePausePanel\nwait 1\ntap " + device.pause +
                   "\nwait gone RacePausePanel\ndrive finish\nwait panel SettlementPanel within 30"));
  ConfirmUntil(framework::PanelMessageID::MainMenuPanel_Open);
  ASSERT_TRUE(Play("include gameplay/testing/BackFromRace.steps"));

  ASSERT_TRUE(Play(startAndDrive + "tap " + device.pause + "\nwait panel RacePausePanel\nwait 1"));
  ASSERT_TRUE(Play("tap " + device.down + " " + device.down + " " + device.down + "\nwait selected ExitRace_Button"));
  ConfirmUntil(framework::PanelMessageID::MainMenuPanel_Open);
}
INSTANTIATE_TEST_SUITE_P(, MainRoadWith,
                         testing::Values(Device{"Return", "Escape", "DownArrow", "UpArrow"},
                                         Device{"PadA", "PadMenu", "PadDown", "PadRightTrigger"}),
                         [](const auto& test) { return test.index == 0 ? "Keyboard" : "Gamepad"; });

}  // namespace
}  // namespace gameplay
