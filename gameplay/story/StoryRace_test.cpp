#include "engine/host/UiQuery.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/race_events/RaceEventModel.hpp"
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
