/*
 * Plays races through a test client against a server whose clock moves by hand, and checks which
 * starts, results, distances and chapter claims are accepted and what they pay. A typical test
 * starts a run, lets time pass, sends a result under the run's sequence ID, and then looks at the
 * response, the balances and the best run. Time matters throughout, because a result may claim no
 * more than has passed since the run's start plus five seconds. Runs within one test share a
 * player, so the time, medals and distance of earlier runs affect later ones.
 */
#include <cmath>

#include "server/testing/Play.hpp"

namespace server {
namespace {

using records::AchievementType;

// Start and Finish only build requests, so that a test can alter a field or expect a rejection.
// Begin is the one that sends something and moves the clock.
struct RacesTest : PlayTest {
  StartRace_Client2Server Start(int event, int car, bool quick = false) {
    StartRace_Client2Server request;
    request.set_raceeventid(event);
    request.set_vehicleid(car);
    request.set_isquickrace(quick);
    return request;
  }

  /// A result that is possible in the first event.
  FinishRace_Client2Server Finish(uint64_t run, float time, int rank = 4) {
    // Each default passes the plausibility checks in event 11: rank 4 is the last place there, and
    // both speeds are below 540 km/h. The single collision keeps the run from counting towards
    // NoCollideInRace.
    FinishRace_Client2Server request;
    request.set_sequenceid(run);
    request.set_raceresulttime(time);
    request.set_raceresultrank(rank);
    request.set_averagespeed(120);
    request.set_finishlinespeed(180);
    request.set_collisioncount(1);
    return request;
  }

  // Leaves the run open with 100 seconds on it, so that results of up to 105 seconds pass if no
  // other run has claimed part of that time.
  uint64_t Begin(int event = 11, int car = 1001) {
    const auto response = Succeeds<StartRace_Server2Client>(Start(event, car));
    server.clock.Advance(100);
    return response.sequenceid();
  }

  const records::RaceEventInfo& Best(int event) {
    return records::ValueOf(client.player.raceeventdata().raceinfomap().bestlapinfomap(), event);
  }
};

TEST_F(RacesTest, StartsOnlyWithAnEligibleCar) {
  struct Case {
    const char* what;
    int event;
    int car;
    bool quick;
    bool isAllowed;
  };
  // The last three rows belong together. Car 1001 has the wrong class for event 15, yet a quick
  // race admits it, because the player owns it and no car within the player's level fits the
  // class.
  const Case kCases[] = {
      {"an own car of the class", 11, 1001, false, true},
      {"somebody else's car", 11, 1002, false, false},
      {"any unlocked car of the class for a quick race", 11, 1002, true, true},
      {"an unknown car", 11, 1, true, false},
      {"an unknown event", 99, 1001, false, false},
      {"every own car where all classes may race", 12, 1001, false, true},
      {"the event's own car", 13, 1003, false, true},
      {"another car where one is prescribed", 13, 1001, false, false},
      {"a level that isn't reached", 14, 1001, false, false},
      {"a locked car", 15, 1004, true, false},
      {"an own car of a wrong class", 15, 1001, false, false},
      {"an own car in a quick race while the level unlocks none of the class", 15, 1001, true, true},
  };
  uint64_t latest = 0;
  for (const Case& testCase : kCases) {
    const auto response = client.Ask<StartRace_Server2Client>(Start(testCase.event, testCase.car, testCase.quick));
    EXPECT_EQ(response.commandresult() == records::Success, testCase.isAllowed) << testCase.what;
    // A rejected start must not use up a sequence number, so the accepted ones are numbered 1, 2,
    // 3 without gaps. The conditional operator increments latest for allowed cases only.
    EXPECT_EQ(response.sequenceid(), testCase.isAllowed ? ++latest : 0) << testCase.what;
  }
}

TEST_F(RacesTest, ResultIsKeptCountedAndPaid) {
  const int64_t cash = Cash();
  const uint64_t run = Begin();
  const auto response = Succeeds<FinishRace_Server2Client>(Finish(run, 60, 2));
  const records::RaceEventInfo& info = response.currentraceeventinfo();
  EXPECT_EQ(info.sequenceid(), run);
  EXPECT_EQ(info.raceeventid(), 11);
  EXPECT_EQ(info.vehicleid(), 1001);
  // Medals count from 1 for gold to 3 for bronze, with 0 for none. Event 11 goes by time, so 60
  // seconds earn gold in spite of rank 2.
  EXPECT_EQ(info.bestmedal(), 1);
  EXPECT_EQ(info.finishtimestampmillisecond(), TestServer::kStart + 100'000);
  EXPECT_EQ(Best(11).sequenceid(), run);
  EXPECT_EQ(Cash(), cash + 500);
  EXPECT_EQ(Achievement(AchievementType::FinishRaceCount).currentcondition(), 1);
  EXPECT_EQ(Achievement(AchievementType::GoldMedalCount).currentcondition(), 1);
  EXPECT_EQ(Achievement(AchievementType::NoCollideInRace).currentcondition(), 0);

  // Balances, achievements, then the rewards: the medal's money, its experience, and what the new level brings.
  std::vector<int> order;
  for (const Frame& push : client.pushes) order.push_back(push.command);
  EXPECT_THAT(order,
              testing::ElementsAre(ESyncProperty_Server2Client, ESyncAchievementInfo_Server2Client,
                                   EShowReward_Server2Client, EShowReward_Server2Client, EShowReward_Server2Client));
  const auto rewards = Rewards();
  EXPECT_EQ(rewards[0].reason(), records::EFinishRace);
  EXPECT_EQ(rewards[0].rewardinfos(0).itemid(), records::Cash);
  EXPECT_EQ(rewards[1].rewardinfos(0).itemid(), records::Experience);
  EXPECT_EQ(rewards[1].rewardinfos(0).getreason(), records::EFinishRace);
  EXPECT_EQ(rewards[2].reason(), records::ELevelUp);
  EXPECT_EQ(rewards[2].latestpropertyvalue_size(), 8);
  // The medal's experience has lifted the player to level 2, which is also why a third reward was
  // pushed.
  EXPECT_EQ(Achievement(AchievementType::ReachLevel).currentcondition(), 2);
}

TEST_F(RacesTest, RepeatedResultIsAnsweredButNotPaidAgain) {
  const uint64_t run = Begin();
  const auto first = Succeeds<FinishRace_Server2Client>(Finish(run, 65));
  const int64_t cash = Cash();
  // The differing time of 61 shows that the server answers with the stored run and ignores the new
  // numbers.
  const auto second = Succeeds<FinishRace_Server2Client>(Finish(run, 61));
  EXPECT_EQ(second.currentraceeventinfo().SerializeAsString(), first.currentraceeventinfo().SerializeAsString());
  EXPECT_EQ(Cash(), cash);
  EXPECT_EQ(Achievement(AchievementType::FinishRaceCount).currentcondition(), 1);
}

TEST_F(RacesTest, MedalsFollowTheRaceMode) {
  struct Case {
    int event;
    int car;
    float time;
    int rank;
    float averageSpeed;
    float finishLineSpeed;
    int medal;
  };
  // The rows sit on the edges of the medals: in event 11, 60 seconds still give gold and 60.1 only
  // silver, while 80 give bronze and 80.1 nothing. Event 12 goes by rank and event 13 by average
  // speed, where a finish line speed of 540, just within the limit, earns no medal.
  const Case kCases[] = {
      {11, 1001, 60, 4, 0, 0, 1},    {11, 1001, 60.1f, 1, 0, 0, 2}, {11, 1001, 80, 1, 0, 0, 3},
      {11, 1001, 80.1f, 1, 0, 0, 0}, {12, 1001, 50, 1, 0, 0, 1},    {12, 1001, 50, 3, 0, 0, 3},
      {12, 1001, 50, 4, 0, 0, 0},    {13, 1003, 50, 1, 150, 0, 1},  {13, 1003, 50, 1, 109.9f, 540, 0},
      {13, 1003, 50, 1, 130, 0, 2},
  };
  for (const Case& testCase : kCases) {
    FinishRace_Client2Server finish = Finish(Begin(testCase.event, testCase.car), testCase.time, testCase.rank);
    finish.set_averagespeed(testCase.averageSpeed);
    finish.set_finishlinespeed(testCase.finishLineSpeed);
    const int64_t gold = Achievement(AchievementType::GoldMedalCount).currentcondition();
    const int64_t cash = Cash();
    // Achievements, cash and tries add up over the rows, so each row compares against the values
    // from just before its own result.
    const int tries = Best(testCase.event).trycountnotgetgoldmedal();
    Succeeds<FinishRace_Server2Client>(finish);
    EXPECT_EQ(Achievement(AchievementType::GoldMedalCount).currentcondition() - gold, testCase.medal == 1);
    EXPECT_EQ(Best(testCase.event).trycountnotgetgoldmedal() - tries, testCase.medal != 1);
    // Keyed by event and medal. Medal 0 stands for the fallback reward, which pays even without a
    // medal; pairs that aren't listed must leave the cash unchanged.
    const std::map<std::pair<int, int>, int> prizes = {
        {{11, 1}, 500}, {{11, 2}, 300}, {{11, 0}, 50}, {{12, 3}, 100}, {{12, 0}, 10}};
    const auto prize = prizes.find({testCase.event, testCase.medal});
    EXPECT_EQ(Cash() - cash, prize == prizes.end() ? 0 : prize->second) << testCase.event << " " << testCase.medal;
  }
}

TEST_F(RacesTest, BestRunFollowsTheRaceMode) {
  Succeeds<FinishRace_Server2Client>(Finish(Begin(11), 70));
  // Rank 1 doesn't help here, because event 11 compares times alone.
  Succeeds<FinishRace_Server2Client>(Finish(Begin(11), 75, 1));
  EXPECT_EQ(Best(11).raceresulttime(), 70);
  Succeeds<FinishRace_Server2Client>(Finish(Begin(11), 65));
  EXPECT_EQ(Best(11).raceresulttime(), 65);
  Succeeds<FinishRace_Server2Client>(Finish(Begin(12), 70, 2));
  // In event 12 the rank is compared first, so rank 3 in 60 seconds loses to rank 2 in 70. Time
  // only decides between equal ranks, as the next result shows.
  Succeeds<FinishRace_Server2Client>(Finish(Begin(12), 60, 3));
  EXPECT_EQ(Best(12).raceresultrank(), 2);
  Succeeds<FinishRace_Server2Client>(Finish(Begin(12), 65, 2));
  EXPECT_EQ(Best(12).raceresulttime(), 65);
}

TEST_F(RacesTest, ImpossibleResultsAreRejected) {
  const uint64_t run = Begin();
  // Changes one field of a valid result, so that the rejection can only come from that field. All
  // cases use the same run, which stays open because a rejected result is never stored.
  const auto expectRejected = [&](const char* what, auto change) {
    FinishRace_Client2Server finish = Finish(run, 60);
    change(finish);
    const auto response = Rejected<FinishRace_Server2Client>(finish);
    EXPECT_TRUE(response.has_latestraceeventdata()) << what;
  };
  expectRejected("an unknown run", [](auto& finish) { finish.set_sequenceid(77); });
  // NaN needs its own check, since every ordered comparison with it is false and it would slip
  // past the limits.
  expectRejected("NaN", [](auto& finish) { finish.set_raceresulttime(NAN); });
  expectRejected("infinite", [](auto& finish) { finish.set_averagespeed(INFINITY); });
  expectRejected("negative", [](auto& finish) { finish.set_finishlinespeed(-1); });
  expectRejected("faster than 540 km/h", [](auto& finish) { finish.set_finishlinespeed(541); });
  expectRejected("faster than 540 km/h on average", [](auto& finish) { finish.set_averagespeed(1e30f); });
  expectRejected("no rank", [](auto& finish) { finish.set_raceresultrank(0); });
  expectRejected("more cars than there were", [](auto& finish) { finish.set_raceresultrank(5); });
  // 100 seconds have passed and 5 are tolerated, so 105 is the most that could be accepted.
  expectRejected("longer than since the start", [](auto& finish) { finish.set_raceresulttime(106); });
  expectRejected("faster than any car", [](auto& finish) { finish.set_raceresulttime(26); });
  // Together with the rejected 26, this puts the race's length above 3900 and at most 4050 metres,
  // given the limit of 150 m/s.
  Succeeds<FinishRace_Server2Client>(Finish(run, 27));
}

TEST_F(RacesTest, TimePaidForOneRunCantServeAnother) {
  std::vector<uint64_t> runs;
  for (int i = 0; i < 3; ++i) runs.push_back(Succeeds<StartRace_Server2Client>(Start(11, 1001)).sequenceid());
  server.clock.Advance(100);
  // All three runs began at second 0. This result claims 60 seconds, which moves the start of the
  // other two to second 60 and leaves them 40 seconds plus the tolerance, so 60 fails and 44
  // passes.
  Succeeds<FinishRace_Server2Client>(Finish(runs[1], 60));
  Rejected<FinishRace_Server2Client>(Finish(runs[0], 60));
  Rejected<FinishRace_Server2Client>(Finish(runs[2], 60));
  Succeeds<FinishRace_Server2Client>(Finish(runs[2], 44));  // within the clock tolerance

  // The 44 seconds claimed from second 60 reach to 104, but the clock stands at 100. The new run
  // therefore starts at 104 and has only 96 seconds after Begin, which allows 101 rather than 105.
  Rejected<FinishRace_Server2Client>(Finish(Begin(), 104));  // which is granted once, not per run
}

TEST_F(RacesTest, HonestResultsCountInAnyOrder) {
  const uint64_t delayed = Begin();  // the connection is lost before its result arrives
  // This claims seconds 100 to 200 and moves the delayed run's start from 0 to 100. The delayed
  // result then claims the same stretch, which ends where the current run starts, so that run
  // keeps its full 100 seconds.
  Succeeds<FinishRace_Server2Client>(Finish(Begin(), 100));
  const uint64_t current = Begin();
  Succeeds<FinishRace_Server2Client>(Finish(delayed, 100));
  Succeeds<FinishRace_Server2Client>(Finish(current, 100));
}

TEST_F(RacesTest, SettingTheSystemClockCostsNoRace) {
  const auto set = [&](int64_t seconds) { server.clock.SetManual(server.clock.UtcMilliseconds() + seconds * 1000); };
  for (const int64_t seconds : {-15, 15, -3600, 3600}) {
    const uint64_t run = Begin();
    set(seconds);
    // The limit stays at 105 seconds whichever way the system clock jumps, because durations are
    // taken from the race clock.
    Rejected<FinishRace_Server2Client>(Finish(run, 106));
    Succeeds<FinishRace_Server2Client>(Finish(run, 100));
  }

  // After a restart nobody knows how long a race has lasted, but there can only have been one.
  const uint64_t abandoned = Succeeds<StartRace_Server2Client>(Start(11, 1001)).sequenceid();
  const uint64_t run = Succeeds<StartRace_Server2Client>(Start(11, 1001)).sequenceid();
  server.clock.Advance(30);
  set(-3600);
  server.Restart();
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  // Only 30 seconds have passed, but the newest open run is given 1200 after a restart. The
  // abandoned run gets no such allowance, so its result is refused.
  Succeeds<FinishRace_Server2Client>(Finish(run, 100));
  Rejected<FinishRace_Server2Client>(Finish(abandoned, 100));
  // Finished runs were moved to end no later than the present, so they don't push the start of a
  // new run into the future.
  Succeeds<FinishRace_Server2Client>(Finish(Begin(), 100));
}

TEST_F(RacesTest, DistanceCountsOncePerRun) {
  AchievementConditionFeed_Client2Server report;
  report.set_achievementtype(static_cast<int>(AchievementType::TotalMileage));
  report.set_achievementconditionfeedcount(4);
  Rejected<AchievementConditionFeed_Server2Client>(report);  // there is no race
  const auto distance = [&] { return Achievement(AchievementType::TotalMileage).currentcondition(); };
  Succeeds<StartRace_Server2Client>(Start(11, 1001));
  report.set_achievementconditionfeedcount(1);  // even a rounded-up kilometre takes time
  Rejected<AchievementConditionFeed_Server2Client>(report);
  const uint64_t run = Begin();
  report.set_achievementconditionfeedcount(16);  // 100 s allow 15
  Rejected<AchievementConditionFeed_Server2Client>(report);
  // A report without a positive distance succeeds but doesn't mark the run as measured, so the 4
  // kilometres after it still count.
  report.set_achievementconditionfeedcount(-5);
  Succeeds<AchievementConditionFeed_Server2Client>(report);
  report.set_achievementconditionfeedcount(4);
  Succeeds<AchievementConditionFeed_Server2Client>(report);
  EXPECT_EQ(distance(), 4);
  Succeeds<AchievementConditionFeed_Server2Client>(report);
  EXPECT_EQ(distance(), 4);
  // Closing this run makes the older one the newest open run. Its sequence number is below the
  // last measured one, so the next report is accepted without being counted.
  Succeeds<FinishRace_Server2Client>(Finish(run, 60));
  Succeeds<AchievementConditionFeed_Server2Client>(report);  // of the abandoned run before: too late
  EXPECT_EQ(distance(), 4);
  // Achievements other than mileage are counted by the server itself, and a client may only feed
  // them if the game master setting is on.
  report.set_achievementtype(static_cast<int>(AchievementType::GoldMedalCount));
  Rejected<AchievementConditionFeed_Server2Client>(report);
}

TEST_F(RacesTest, ChapterPaysOnceWhenAllItsStoryRacesAreDone) {
  ClaimChapterReward_Client2Server claim;
  claim.set_chapterid(1);
  // Neither this result nor the one in event 12 earns a medal: finishing each story race once is
  // enough for the chapter.
  Succeeds<FinishRace_Server2Client>(Finish(Begin(11), 90));
  Rejected<ClaimChapterReward_Server2Client>(claim);
  Succeeds<FinishRace_Server2Client>(Finish(Begin(12), 90));
  const int64_t spins = client.player.basicdata().spin();
  Succeeds<ClaimChapterReward_Server2Client>(claim);
  EXPECT_EQ(client.player.basicdata().spin(), spins + 3);
  EXPECT_EQ(client.player.raceeventdata().raceinfomap().claimedrewardchapteridlist(0), 1);
  Rejected<ClaimChapterReward_Server2Client>(claim);
  claim.set_chapterid(9);
  Rejected<ClaimChapterReward_Server2Client>(claim);
}

}  // namespace
}  // namespace server
