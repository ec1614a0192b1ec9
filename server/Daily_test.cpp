/*
 * Plays check-ins, shares, spins and achievement claims through a client connected to a test
 * server, and compares the client's copy of the player record after each step. Time passes only as
 * the tests move the server's clock, so a day change can be placed exactly. The expected balances
 * are running totals: each one includes the rewards of the steps before it.
 */
#include "server/Store.hpp"
#include "server/testing/Play.hpp"

namespace server {
namespace {

using records::AchievementType;

struct DailyTest : PlayTest {
  const records::CheckInData& Days() const { return client.player.checkindata(); }
  void CheckIn() { Succeeds<CheckIn_Server2Client>(CheckIn_Client2Server()); }
  void OpenCheckIn() { Succeeds<GetCheckInGroupID_Server2Client>(GetCheckInGroupID_Client2Server()); }
  void NextDay(int days = 1) { server.clock.Advance(86400 * days); }
};

TEST_F(DailyTest, CheckInStreaksAdvanceDaily) {
  CheckIn();
  EXPECT_EQ(Days().continuouscheckindays(), 1);
  EXPECT_EQ(Cash(), 10001);
  // The rejection still carries the check-in data, although the command's handler doesn't fill it
  // in.
  const auto again = Rejected<CheckIn_Server2Client>(CheckIn_Client2Server());
  EXPECT_EQ(again.latestcheckindata().continuouscheckindays(), 1);

  NextDay();
  CheckIn();
  EXPECT_EQ(Cash(), 10003);
  EXPECT_EQ(Coin(), 51);  // day 2 of the total series
  EXPECT_EQ(Achievement(AchievementType::CheckInDays).currentcondition(), 2);
  NextDay();
  CheckIn();
  EXPECT_EQ(Cash(), 10006);

  // Three days complete the streak, but not the total series, so one count restarts while the
  // other goes on to 4. Day 1 of group 5 pays 10, from 10006 to 10016.
  NextDay();
  OpenCheckIn();  // the streak is complete, so the next group starts
  EXPECT_EQ(Days().continuouscheckindays(), 0);
  EXPECT_EQ(Days().continuouscheckingroupid(), 5);
  CheckIn();
  EXPECT_EQ(Days().continuouscheckindays(), 1);
  EXPECT_EQ(Days().totalcheckindays(), 4);
  EXPECT_EQ(Cash(), 10016);

  // Group 5 is the last in table order, so the broken streak wraps around to group 1. The total
  // count of 4 has reached its maximum and restarts at 1 in group 2.
  NextDay(2);  // a day was missed; and all days of the total series are done
  CheckIn();
  EXPECT_EQ(Days().continuouscheckindays(), 1);
  EXPECT_EQ(Days().continuouscheckingroupid(), 1);
  EXPECT_EQ(Days().totalcheckindays(), 1);
  EXPECT_EQ(Days().totalcheckingroupid(), 2);
  EXPECT_EQ(Coin(), 151);
}

TEST_F(DailyTest, AStartWithAWrongDateEndsNoStreak) {
  CheckIn();
  // Enters the game anew at a whole number of days from the start, which may be negative, and
  // returns the streak that the client then sees.
  const auto streakAt = [&](int day) {
    server.clock.SetManual(TestServer::kStart + day * int64_t{86'400'000});
    client.Connect(server.Port());
    EXPECT_TRUE(client.Play());
    return Days().continuouscheckindays();
  };
  // The check-in was on day 0. Day -1 misses nothing, so the streak stays 1. Day 365 ends it and
  // saves a copy, which day 1 restores because no check-in came in between.
  EXPECT_EQ(streakAt(-1), 1);
  EXPECT_EQ(streakAt(365), 0) << "shows what a check-in would give on this date";
  EXPECT_EQ(streakAt(1), 1);
  CheckIn();
  EXPECT_EQ(Days().continuouscheckindays(), 2);

  // Here a check-in follows the jump and discards the saved streak, so day 2 sees the new streak
  // of 1 dated day 400. That lies ahead, so it counts neither as a missed day nor as today's
  // check-in.
  EXPECT_EQ(streakAt(400), 0);
  CheckIn();
  EXPECT_EQ(streakAt(2), 1) << "a check-in in the future doesn't lock the player out";
  CheckIn();
  EXPECT_EQ(Days().continuouscheckindays(), 2);
}

TEST_F(DailyTest, ACheckInOnAnOlderServerStands) {
  CheckIn();
  NextDay(2);
  OpenCheckIn();
  // The server has to be gone before the test opens its data, and the inner block closes the store
  // before the restart. The edit leaves the saved streak in place, now with an older check-in time
  // than the record. Restoring it would bring the total back to 1 and let the player check in
  // twice on one day.
  server.server.reset();
  {
    Store store(server.settings.data, false);
    StoredPlayer player = store.FindPlayer(client.player.id()).value();
    records::CheckInData& days = *player.mutable_data()->mutable_checkindata();
    days.set_latestcheckintimestamp(server.clock.UtcSeconds());
    days.set_continuouscheckindays(1);
    days.set_totalcheckindays(2);
    store.PutPlayer(client.player.id(), Serialize(player));
  }
  server.Restart();
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  Rejected<CheckIn_Server2Client>(CheckIn_Client2Server());
  EXPECT_EQ(Days().totalcheckindays(), 2);
}

TEST_F(DailyTest, DaysChangeAtMidnightUtc) {
  // The clock starts at noon UTC, so this is 23:59:59, and one more second begins the next day.
  server.clock.Advance(12 * 3600 - 1);
  CheckIn();
  server.clock.Advance(1);
  CheckIn();
  EXPECT_EQ(Days().continuouscheckindays(), 2);
}

TEST_F(DailyTest, DailyCountersResetDuringASession) {
  Share_Client2Server share;
  share.set_shareid(1);
  Succeeds<Share_Server2Client>(share);
  Rejected<Share_Server2Client>(share);
  EXPECT_EQ(client.player.sharedata().mapshareinfo().infomap_size(), 1);
  NextDay();
  // The client stays connected, so it learns of the reset from the record that the server pushes
  // after this heartbeat.
  client.Send(WriteFrame(EHeart_Client2Server, 0, ""));
  ASSERT_TRUE(client.WaitFor(EFetchPlayerData_Server2Client));
  EXPECT_EQ(client.player.sharedata().mapshareinfo().infomap_size(), 0);
  Succeeds<Share_Server2Client>(share);
  share.set_shareid(2);  // has no reward
  Rejected<Share_Server2Client>(share);
}

TEST_F(DailyTest, SpinsTakeTheBetAndPayItsMultiple) {
  Spin_Client2Server spin;
  spin.set_groupid(1);
  spin.set_spinbetid(2);
  const auto response = Succeeds<Spin_Server2Client>(spin);
  // Either row may win while the cash below is fixed, so both have to pay the same amount.
  EXPECT_THAT(response.spinid(), testing::AnyOf(1, 2));
  EXPECT_EQ(client.player.basicdata().spin(), 0);
  EXPECT_EQ(Cash(), 10050);
  EXPECT_EQ(Achievement(AchievementType::SpinCount).currentcondition(), 1);

  // The client deducts the bet optimistically; a rejection restores the balance first.
  client.player.mutable_basicdata()->set_spin(-1);
  spin.set_spinbetid(1);
  EXPECT_EQ(client.Ask<Spin_Server2Client>(spin).commandresult(), records::Error);
  EXPECT_EQ(client.player.basicdata().spin(), 0);
  ASSERT_EQ(client.pushes.size(), 1u);
  EXPECT_EQ(client.pushes[0].command, ESyncProperty_Server2Client);
  spin.set_groupid(9);
  EXPECT_EQ(client.Ask<Spin_Server2Client>(spin).commandresult(), records::Error);
}

TEST_F(DailyTest, AchievementsPayTierByTier) {
  ClaimAchievementReward_Client2Server claim;
  claim.set_achievementtype(static_cast<int>(AchievementType::FinishRaceCount));
  Rejected<ClaimAchievementReward_Server2Client>(claim);
  // Three wins reach both active tiers, but each claim pays only the first unclaimed one, so two
  // claims are needed.
  for (int i = 0; i < 3; ++i) WinARace();
  Succeeds<ClaimAchievementReward_Server2Client>(claim);
  EXPECT_EQ(Cash(), 10011);
  Succeeds<ClaimAchievementReward_Server2Client>(claim);  // skips the inactive tier
  EXPECT_EQ(Cash(), 10023);
  EXPECT_EQ(Achievement(AchievementType::FinishRaceCount).claimedcondition(), 3);
  Rejected<ClaimAchievementReward_Server2Client>(claim);
  claim.set_achievementtype(77);
  Rejected<ClaimAchievementReward_Server2Client>(claim);
}

}  // namespace
}  // namespace server
