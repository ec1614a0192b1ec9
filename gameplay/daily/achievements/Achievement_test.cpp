/*
 * Plays through the achievement panel with scripted input: one test claims all tiers of a type and
 * then empties the whole list, the other claims by video until the daily limit. Both first feed a
 * count large enough to reach every tier they claim, so no further progress is needed between
 * claims.
 */
#include "gameplay/daily/achievements/AchievementModel.hpp"
#include "gameplay/daily/achievements/AchievementProxy.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "records/OrderedMap.hpp"

namespace gameplay {
namespace {

using records::AchievementType;

struct Achievements : OnlineGame {
  void Feed(AchievementType type, int64_t amount) {
    AchievementProxy::Instance().SendFeedRequest(static_cast<int>(type), amount);
    // The row count follows the server's push, so a test may read it only after this.
    Settle();
  }
  static size_t RowCount() { return AchievementModel::Instance().InitedInProgressAchievementConfigList.size(); }
};

TEST_F(Achievements, ATypeLeavesTheListAfterItsLastTier) {
  EnterAsGuest();
  Feed(AchievementType::SpinCount, 400);
  const size_t rows = RowCount();
  // The text shows the full count against the first target, not a count capped at 3.
  ASSERT_TRUE(Play("send AchievementPanel_Open\ntext equals AchievementItem_401/Progress_Text 400/3"));
  for (int tier = 401; tier <= 405; ++tier)
    ASSERT_TRUE(Play("press AchievementItem_" + std::to_string(tier) + "/Claim_Button\nwait 1\ncollect rewards"));
  // Only the finished type leaves the list; the other types keep their rows.
  EXPECT_EQ(RowCount(), rows - 1);
  ASSERT_TRUE(Play("wait hidden AchievementItem_405"));
  // The row awaited next lies further down, and has to be reachable after the removal.
  for (int i = 0; i < 20; ++i) ASSERT_TRUE(Play("scroll 0.6 0.5 down 2\nwait 0.1"));
  ASSERT_TRUE(Play("wait object AchievementItem_1001"));

  for (const records::NamedValue& type : records::ValuesOf<AchievementType>()) {
    auto& data = *PlayerDataModel::Instance().Data()->mutable_achievementdata();
    // Writes straight into the local record, without the server. A claimed condition of a million
    // is meant to exceed every target, which leaves no tier in progress.
    records::EntryOf(*data.mutable_mapachievementinfo()->mutable_infomap(), type.value)
        .mutable_value()
        ->set_claimedcondition(1'000'000);
  }
  EXPECT_TRUE(Play("send AchievementPanel_Refresh\nwait object AllCompleted_Text\nwait hidden Content_Transform"));
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Achievements, TheVideoButtonStaysAwayAtTheDailyLimit) {
  EnterAsGuest();
  Feed(AchievementType::GoldMedalCount, 250);
  ASSERT_TRUE(Play("send AchievementPanel_Open"));
  // Five claims by video use up the day's limit. The sixth tier is reached as well, so it must
  // still offer the plain claim but no video.
  for (int tier = 101; tier <= 105; ++tier)
    ASSERT_TRUE(Play("press AchievementItem_" + std::to_string(tier) +
                     "/Consume_Button\nwait object VideoInterlude\nwait hidden VideoInterlude within 15\nwait 1\n"
                     "collect rewards"));
  EXPECT_TRUE(Play("wait pressable AchievementItem_106/Claim_Button\nwait hidden AchievementItem_106/Consume_Button"));
  EXPECT_THAT(errors, testing::IsEmpty());
}

}  // namespace
}  // namespace gameplay
