#include "engine/host/UiQuery.hpp"
#include "engine/ui/controls/Button.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/account/session/SystemProxy.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

class StoryRace : public OnlineGame {
 protected:
  void SetUp() override {
    EnterAsGuest();
    ASSERT_TRUE(
        Play("include gameplay/testing/DismissPopups.steps\npress StoryRace_Button\nwait panel StoryRacePanel"));
  }
};

TEST_F(StoryRace, EveryEventHasAMarkerOnTheMap) {
  RaceEventModel& events = RaceEventModel::Instance();
  for (const records::ChapterConfig& chapter : framework::ChapterConfigModel::Instance().List()) {
    events.SetChapter(chapter.id());
    framework::Send(framework::PanelMessageID::StoryRacePanel_Refresh);
    ASSERT_FALSE(events.CurrentConfigList.empty());
    for (const records::RaceEventConfig* event : events.CurrentConfigList)
      EXPECT_TRUE(Play("wait object StoryRaceEventEntry_" + std::to_string(event->id())));
  }
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(StoryRace, TheMapSuggestsTheFirstNewEventButKeepsThePlayersChoice) {
  const auto selectedID = [] { return RaceEventModel::Instance().CurrentSelectedRaceEventConfig->id(); };
  ASSERT_TRUE(Play(R"(
    wait hidden StoryRacePanel/Start_Button
    wait object StoryRaceChapterItem_0/Current_Image
    wait hidden StoryRaceChapterItem_1/Current_Image
  )"));
  EXPECT_EQ(selectedID(), 101);

  // Reached by key, the map has the focus on that event, so Return opens it, and the next Return goes on to the cars.
  EXPECT_TRUE(Play(R"(
    press StoryRaceEventEntry_102/Entry_Button
    tap Escape
    wait pressable WorldPanel/StoryRace_Button
    send MainMenuPanel_Close
    send StoryRacePanel_Open
    wait pressable StoryRaceEventEntry_102/Entry_Button
    tap Return
    text equals EventName_Text "Against the Clock"
    wait selected StoryRacePanel/Start_Button
  )"));
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(StoryRace, AChapterRewardIsNotCalledRefusedWhenItsAnswerIsLost) {
  GMProxy::Instance().SendGM(records::FinishAllRaceEvent);
  Settle();
  ASSERT_TRUE(Play("press StoryRacePanel/SelectChapter_Button"));
  const struct {
    int chapter;
    int cutBefore;
    bool isPaid;
    bool showsReward;
  } cases[] = {{1, protocol::EClaimChapterReward_Client2Server, false, false},
               {2, protocol::ESyncProperty_Server2Client, true, false},
               {3, protocol::EClaimChapterReward_Server2Client, true, true}};
  for (const auto& [chapter, cutBefore, isPaid, showsReward] : cases) {
    SCOPED_TRACE(chapter);
    const int64_t cash = CurrentPlayer().basicdata().cash();
    const int logins = Sent(PlayerMessageID::PlayerDataReplaced);
    const std::string item = "SelectChapterRewardItem_" + std::to_string(chapter);
    relay->CutBefore(cutBefore);
    ASSERT_TRUE(Play("press " + item + "/Claim_Button\ntext equals Tip_Text Connection Error"));
    UntilTrue([&] { return Sent(PlayerMessageID::PlayerDataReplaced) > logins; });
    Settle();
    EXPECT_EQ(CurrentPlayer().basicdata().cash() > cash, isPaid);
    ASSERT_TRUE(Play((showsReward ? "collect rewards\n" : "") + std::string(isPaid ? "wait object " : "wait hidden ") +
                     item + "/RewardClaimed_Image"));
  }
  EXPECT_TRUE(
      Play("press SelectChapterRewardItem_1/Claim_Button\ncollect rewards\n"
           "wait object SelectChapterRewardItem_1/RewardClaimed_Image"));
  EXPECT_EQ(Sent(framework::PanelMessageID::PopupWarningPanel_Open), 0);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(StoryRace, TheCarChoiceCannotBeLeftWhileTheStartIsUnanswered) {
  ASSERT_TRUE(Play(R"(
    press StoryRaceEventEntry_101/Entry_Button
    press StoryRacePanel/Start_Button
    wait pressable SelectCar_Button within 30
  )"));
  const int menusBefore = Sent(framework::PanelMessageID::StoryRacePanel_Open);
  std::string problem;
  for (const char* path : {"SelectCar_Button", "VehicleListPanel/Back_Button"})
    engine::UiQuery::Find<engine::Button>(framework::GameWorld(), path, problem)->onClick();
  EXPECT_TRUE(Play("wait panel VehicleListPanel within 0\nwait panel HUDLapInfoPanel within 30"));
  EXPECT_EQ(Sent(framework::PanelMessageID::StoryRacePanel_Open), menusBefore);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(StoryRace, TheRecordsOfEveryModeBeginWithTheBestRun) {
  RaceEventModel& events = RaceEventModel::Instance();
  int runs = 0;
  for (const records::RaceEventConfig& event : framework::RaceEventConfigModel::Instance().List()) {
    for (const float speed : {100, 120, 110}) {
      records::RaceEventInfo run;
      run.set_raceeventid(event.id());
      run.set_sequenceid(++runs);
      run.set_raceresulttime(10000 / speed);
      run.set_averagespeed(speed);
      run.set_finishlinespeed(speed);
      events.SaveRaceEventInfoToLocal(run);
    }
    EXPECT_EQ(events.GetRaceRecordList(event.id()).front().averagespeed(), 120) << event.raceeventname();
  }
}

TEST_F(StoryRace, ALockedEventOpensNoDetails) {
  EXPECT_TRUE(Play(R"(
    press StoryRaceEventEntry_108/Entry_Button
    wait hidden StoryRacePanel/Start_Button
    press StoryRaceEventEntry_101/Entry_Button
    text equals EventName_Text "First Start"
    press RecordTab_Button
    wait object NoRecord_Text
  )"));
}

}  // namespace
}  // namespace gameplay
