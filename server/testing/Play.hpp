#pragma once
#include <gmock/gmock.h>
#include <google/protobuf/util/message_differencer.h>

#include "records/Enumerations.hpp"
#include "records/Json.hpp"
#include "records/OrderedMap.hpp"
#include "server/Economy.hpp"
#include "server/testing/TestServer.hpp"

// What the tests of the commands have in common.
namespace server {

using namespace protocol;

/// A player in the game.
struct PlayTest : testing::Test {
  TestServer server;
  TestClient client{server.Port()};

  void SetUp() override { ASSERT_TRUE(client.Play()); }

  /// The currency bar goes by maps of their own: in the latest push of each kind they must be the record's.
  static void ExpectBalances(const std::vector<Frame>& pushes, const records::PlayerData& player) {
    SyncProperty_Server2Client balances = BalancesOf(player);
    ShowReward_Server2Client reward;
    WriteBalances(player, *reward.mutable_latestpropertyvalue());
    for (const Frame& push : pushes) {
      if (push.command == ESyncProperty_Server2Client) balances.ParseFromString(push.body);
      if (push.command == EShowReward_Server2Client) reward.ParseFromString(push.body);
    }
    for (int item = records::Cash; item <= records::VehicleTuningToken; ++item) {
      EXPECT_EQ(records::ValueOf(balances.propertyvalue(), item), AmountOf(player, item)) << item;
      EXPECT_EQ(records::ValueOf(reward.latestpropertyvalue(), item), AmountOf(player, item)) << item;
    }
  }

  /// Whatever the last command changed, the game has learned of it: its record equals the stored one.
  static void ExpectToldAll(TestClient& player) {
    records::PlayerData known = player.player;
    ExpectBalances(player.pushes, known);
    const auto answer = player.Ask<FetchPlayerData_Server2Client>(FetchPlayerData_Client2Server());
    records::PlayerData stored = answer.playerdata();
    for (records::PlayerData* record : {&known, &stored}) record->mutable_raceeventdata()->clear_racesequenceid();
    std::string differences;
    google::protobuf::util::MessageDifferencer comparison;
    comparison.ReportDifferencesToString(&differences);
    EXPECT_TRUE(comparison.Compare(known, stored)) << differences;
  }

  /// Asks, and expects success and a complete answer.
  template <class Answer>
  Answer Do(const google::protobuf::Message& request) {
    Answer answer = client.Ask<Answer>(request);
    const std::vector<Frame> before = client.pushes;
    EXPECT_EQ(answer.commandresult(), records::Success) << answer.errormessage() << request.ShortDebugString();
    ExpectToldAll(client);
    client.pushes = before;
    return answer;
  }

  /// Asks, and expects a refusal with a text that changes nothing.
  template <class Answer>
  Answer Refused(const google::protobuf::Message& request, records::CommandResult result = records::Error) {
    const std::string before = records::ToJson(client.player);
    Answer answer = client.Ask<Answer>(request);
    EXPECT_EQ(answer.commandresult(), result) << request.ShortDebugString();
    EXPECT_NE(answer.errormessage(), "") << request.ShortDebugString();
    EXPECT_EQ(records::ToJson(client.player), before) << request.ShortDebugString();
    ExpectToldAll(client);
    return answer;
  }

  /// A race that pays nothing, but counts.
  void WinARace() {
    StartRace_Client2Server start;
    start.set_raceeventid(12);
    start.set_vehicleid(1001);
    FinishRace_Client2Server finish;
    finish.set_sequenceid(Do<StartRace_Server2Client>(start).sequenceid());
    finish.set_raceresultrank(1);
    finish.set_raceresulttime(50);
    server.clock.Advance(60);
    Do<FinishRace_Server2Client>(finish);
  }

  int64_t Cash() const { return client.player.basicdata().cash(); }
  int64_t Coin() const { return client.player.basicdata().coin(); }
  int64_t Held(int item) const {
    return records::ValueOf(client.player.itembagdata().mapiteminfo().infomap(), item).amount();
  }
  const records::AchievementInfo& Achievement(records::AchievementType type) const {
    return records::ValueOf(client.player.achievementdata().mapachievementinfo().infomap(), static_cast<int>(type));
  }

  /// The rewards that came with the last answer.
  std::vector<ShowReward_Server2Client> Rewards() const {
    std::vector<ShowReward_Server2Client> rewards;
    for (const Frame& push : client.pushes)
      if (push.command == EShowReward_Server2Client) rewards.emplace_back().ParseFromString(push.body);
    return rewards;
  }
};

}  // namespace server
