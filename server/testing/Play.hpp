#pragma once
#include <gmock/gmock.h>
#include <google/protobuf/util/message_differencer.h>

#include "records/Enumerations.hpp"
#include "records/Json.hpp"
#include "records/OrderedMap.hpp"
#include "server/Economy.hpp"
#include "server/testing/TestServer.hpp"

// Shared fixture of the command tests.
namespace server {

using namespace protocol;

/// A server with one player in the game.
struct PlayTest : testing::Test {
  TestServer server;
  TestClient client{server.Port()};

  void SetUp() override { ASSERT_TRUE(client.Play()); }

  /// The currency bar reads separate maps; in the latest push of each kind they must match the record.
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

  /// Expects the client's copy of the record to equal the stored one.
  static void ExpectInSync(TestClient& player) {
    records::PlayerData known = player.player;
    ExpectBalances(player.pushes, known);
    const auto response = player.Ask<FetchPlayerData_Server2Client>(FetchPlayerData_Client2Server());
    records::PlayerData stored = response.playerdata();
    for (records::PlayerData* record : {&known, &stored}) record->mutable_raceeventdata()->clear_racesequenceid();
    std::string differences;
    google::protobuf::util::MessageDifferencer comparison;
    comparison.ReportDifferencesToString(&differences);
    EXPECT_TRUE(comparison.Compare(known, stored)) << differences;
  }

  /// Sends a request and expects success, with the client in sync afterwards.
  template <class Response>
  Response Succeeds(const google::protobuf::Message& request) {
    Response response = client.Ask<Response>(request);
    const std::vector<Frame> before = client.pushes;
    EXPECT_EQ(response.commandresult(), records::Success) << response.errormessage() << request.ShortDebugString();
    ExpectInSync(client);
    client.pushes = before;
    return response;
  }

  /// Sends a request and expects a rejection that has a message and changes nothing.
  template <class Response>
  Response Rejected(const google::protobuf::Message& request, records::CommandResult result = records::Error) {
    const std::string before = records::ToJson(client.player);
    Response response = client.Ask<Response>(request);
    EXPECT_EQ(response.commandresult(), result) << request.ShortDebugString();
    EXPECT_NE(response.errormessage(), "") << request.ShortDebugString();
    EXPECT_EQ(records::ToJson(client.player), before) << request.ShortDebugString();
    ExpectInSync(client);
    return response;
  }

  /// Wins a race that has no reward but counts for achievements.
  void WinARace() {
    StartRace_Client2Server start;
    start.set_raceeventid(12);
    start.set_vehicleid(1001);
    FinishRace_Client2Server finish;
    finish.set_sequenceid(Succeeds<StartRace_Server2Client>(start).sequenceid());
    finish.set_raceresultrank(1);
    finish.set_raceresulttime(50);
    server.clock.Advance(60);
    Succeeds<FinishRace_Server2Client>(finish);
  }

  int64_t Cash() const { return client.player.basicdata().cash(); }
  int64_t Coin() const { return client.player.basicdata().coin(); }
  int64_t ItemCount(int item) const {
    return records::ValueOf(client.player.itembagdata().mapiteminfo().infomap(), item).amount();
  }
  const records::AchievementInfo& Achievement(records::AchievementType type) const {
    return records::ValueOf(client.player.achievementdata().mapachievementinfo().infomap(), static_cast<int>(type));
  }

  /// The reward pushes that preceded the last response.
  std::vector<ShowReward_Server2Client> Rewards() const {
    std::vector<ShowReward_Server2Client> rewards;
    for (const Frame& push : client.pushes)
      if (push.command == EShowReward_Server2Client) rewards.emplace_back().ParseFromString(push.body);
    return rewards;
  }
};

}  // namespace server
