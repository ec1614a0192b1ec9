/*
 * Cuts a player's connection after every possible frame of a short session and checks that the
 * final record is the same as without a cut. An undisturbed player provides the expected record.
 * The others are cut after frame 1, 2, 3 and so on, until a session ends before its cut. After a
 * reconnect the player looks at the record to decide whether a step has to be repeated, so a lost
 * step or a double payment shows up as a difference in the JSON text.
 */
#include <thread>

#include "server/testing/Play.hpp"

namespace server {
namespace {

using google::protobuf::Message;
using records::PlayerData;

template <class Request>
Request With(std::initializer_list<std::pair<const char*, int>> numbers) {
  // Sets the fields by their names in the .proto file. Each name has to exist and belong to a
  // uint64 or int32 field, as the numbers are written with just these two setters.
  Request request;
  for (const auto& [name, number] : numbers) {
    const auto* field = Request::descriptor()->FindFieldByName(name);
    if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_UINT64)
      request.GetReflection()->SetUInt64(&request, field, number);
    else
      request.GetReflection()->SetInt32(&request, field, number);
  }
  return request;
}

/// Plays a short session, reconnecting and retrying after a disconnect.
class RetryingPlayer {
 public:
  RetryingPlayer(TestServer& server, const std::string& name, int framesUntilDisconnect)
      : server_(server), name_(name), client_(server.Port(), name), friend_(server.Port(), "friend of " + name) {
    // Only this client is cut. The friend's connection stays up, so the friend's steps need no
    // retry.
    client_.framesUntilDisconnect = framesUntilDisconnect;
    EXPECT_TRUE(friend_.Play());
    RetryOnce([&] { client_.Register(name_, "secret"); });
    // If the disconnect hit the request that sends the code, the code may arrive after the retry's response.
    for (int i = 0; i < 1000 && server_.CheckCodeOf(name_).empty(); ++i)
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    RetryOnce([&] { client_.Confirm(name_, "secret", server_.CheckCodeOf(name_)); });
    RetryOnce([&] { LogIn(); });
  }

  /// Performs each step that the record doesn't show yet. Returns whether the disconnect happened.
  bool Play() {
    using records::ValueOf;
    const auto bag = [](const PlayerData& player, int item) {
      return ValueOf(player.itembagdata().mapiteminfo().infomap(), item).amount();
    };
    const auto achievement = [](const PlayerData& player, int type) {
      return ValueOf(player.achievementdata().mapachievementinfo().infomap(), type);
    };
    Until([](const PlayerData& player) { return player.checkindata().totalcheckindays() > 0; },
          [&] { client_.Ask<CheckIn_Server2Client>(CheckIn_Client2Server()); });
    Race();
    // ClaimTier rejects a tier that hasn't been reached, so the claim has to follow the steps that
    // make progress.
    Until([&](const PlayerData& player) { return achievement(player, 4).claimedcondition() > 0; },
          [&] {
            client_.Ask<ClaimAchievementReward_Server2Client>(
                With<ClaimAchievementReward_Client2Server>({{"AchievementType", 4}}));
          });
    Until([](const PlayerData& player) { return player.playervehicledata().ownedvehicleinfomap().infomap_size() > 1; },
          [&] { Buy(11, 1002); });
    Until([&](const PlayerData& player) { return bag(player, 2002) > 0; }, [&] { Buy(8, 2002); });
    Until(
        [](const PlayerData& player) {
          return ValueOf(player.playervehicledata().ownedvehicleinfomap().infomap(), 1001).inusingengineupgradeid() > 0;
        },
        [&] {
          client_.Ask<VehicleUpgrade_Server2Client>(
              With<VehicleUpgrade_Client2Server>({{"VehicleUpgradeConfigID", 2002}}));
        });
    // The progress counter tells whether the spin took place, whatever it won. The records can
    // only be equal if the reward on this wheel doesn't depend on the roll.
    Until([&](const PlayerData& player) { return achievement(player, 3).currentcondition() > 0; },
          [&] {
            client_.Ask<Spin_Server2Client>(With<Spin_Client2Server>({{"GroupID", 2}, {"SpinBetID", 2}}));
          });
    // The spin before this takes its bet from the same balance, so the expected 4 holds only in
    // this order.
    Until([](const PlayerData& player) { return player.basicdata().spin() == 4; }, [&] { Buy(2, 1); });
    Chat();
    return client_.framesUntilDisconnect == 0;
  }

  /// The final record, without the fields that may differ between players: identity and run IDs.
  std::string Result() {
    // Switches off a cut that is still to come, so that fetching the record can't be interrupted.
    client_.framesUntilDisconnect = -1;
    Reconnect();
    PlayerData player = client_.Ask<FetchPlayerData_Server2Client>(FetchPlayerData_Client2Server()).playerdata();
    // A start whose response was lost is requested again, so run IDs may differ even if all went
    // well.
    player.mutable_raceeventdata()->clear_racesequenceid();
    for (auto& run : *player.mutable_raceeventdata()->mutable_raceinfomap()->mutable_bestlapinfomap())
      run.mutable_value()->clear_sequenceid();
    player.clear_platformdata();
    EXPECT_EQ(player.friendsdata().friendmap().infomap_size(), 1);
    player.clear_friendsdata();
    player.mutable_basicdata()->clear_nickname();
    std::string text = records::ToJson(player);
    const std::string id = "\"ID\":" + std::to_string(player.id());
    // Turns `"ID":17,` into `"ID",`. The result no longer contains the searched text, so the loop
    // moves on to the next occurrence and ends.
    for (size_t at = text.find(id); at != text.npos; at = text.find(id)) text.replace(at, id.size(), "\"ID\"");
    return text;
  }

 private:
  bool LogIn() {
    return client_.Login(records::Account, name_, "secret") == records::Success &&
           client_.EnterGame() == records::Success;
  }

  /// Before entering the game there is no record to resume from, so the step is simply repeated.
  template <class Step>
  void RetryOnce(Step step) {
    step();
    // Each player is cut at most once, so a single repetition is enough.
    if (client_.IsConnected()) return;
    client_.Connect(server_.Port());
    step();
  }

  void Reconnect() {
    if (client_.IsConnected()) return;
    client_.Connect(server_.Port());
    EXPECT_TRUE(LogIn());
  }

  void Chat() {
    FriendRequest_Client2Server request;
    request.mutable_requestinfo()->set_touserid(client_.player.id());
    friend_.Ask<FriendRequest_Server2Client>(request);
    request.mutable_requestinfo()->set_touserid(friend_.player.id());
    request.mutable_requestinfo()->set_requesttype(records::ConfirmAddRequest);
    request.mutable_requestinfo()->set_isagree(true);
    Until([](const PlayerData& player) { return player.friendsdata().friendmap().infomap_size() > 0; },
          [&] { client_.Ask<FriendRequest_Server2Client>(request); });
    FriendChat_Client2Server chat;
    chat.mutable_chatinfo()->set_touserid(friend_.player.id());
    chat.mutable_chatinfo()->set_chatcontent("hello");
    // A chat is not repeated. If the cut hits it, the friend may or may not have received it, so
    // its arrival is checked only after a success.
    if (client_.Ask<FriendChat_Server2Client>(chat).commandresult() != records::Success) return;
    EXPECT_TRUE(friend_.WaitFor(EFriendChat_Server2Client));
  }

  template <class Done, class Step>
  void Until(Done isDone, Step step) {
    // The record is checked again after each reconnect, before the step is repeated. If only the
    // response was lost, the record already shows the step and it isn't run twice. One cut spoils
    // at most one try, so three leave room to spare.
    for (int i = 0; i < 3; ++i) {
      Reconnect();
      if (isDone(client_.player)) return;
      step();
    }
    Reconnect();
    EXPECT_TRUE(isDone(client_.player));
  }

  void Buy(int kind, int id) {
    client_.Ask<ConsumeItem_Server2Client>(
        With<ConsumeItem_Client2Server>({{"ConsumeModuleType", kind}, {"AssociatedConfigID", id}}));
  }

  void Race() {
    StartRace_Server2Client run;
    // Makes the loop below run at least once, whatever the default result is.
    run.set_commandresult(records::Error);
    for (int i = 0; i < 3 && run.commandresult() != records::Success; ++i) {
      Reconnect();
      run = client_.Ask<StartRace_Server2Client>(
          With<StartRace_Client2Server>({{"RaceEventID", 11}, {"VehicleID", 1001}}));
    }
    // The only request that the client resends until it gets a response.
    FinishRace_Client2Server result = With<FinishRace_Client2Server>({{"RaceResultRank", 1}});
    // Every try sends the same run ID, so the server can recognize a result that it has already
    // recorded. If it paid again, the final record would differ.
    result.set_sequenceid(run.sequenceid());
    result.set_raceresulttime(4);
    for (int i = 0; i < 3; ++i) {
      Reconnect();
      if (client_.Ask<FinishRace_Server2Client>(result).commandresult() == records::Success) return;
    }
    ADD_FAILURE() << "the result is lost";
  }

  TestServer& server_;
  const std::string name_;
  TestClient client_;
  TestClient friend_;
};

TEST(Disconnect, LosesNothingAndPaysNothingTwice) {
  TestServer server;
  // The races here report a time of only 4. All the players share one address and bring a friend
  // each, so the limits per address have to exceed the number of accounts. The restart applies the
  // settings.
  server.settings.refuseShortRaces = false;
  server.settings.maxGuestsPerAddress = 1000;
  server.settings.maxMailsPerAddress = 1000;
  server.Restart();
  std::string expected;
  {
    RetryingPlayer player(server, "calm", -1);
    player.Play();
    expected = player.Result();
  }
  // In parallel, because password hashing dominates the run time.
  std::atomic<int> disconnectPoints = 0;
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([&] {
      // The threads draw rising numbers from one counter, so no cut point is skipped or tried
      // twice. Each thread stops at its first session that finishes uncut, as higher numbers lie
      // beyond the end too.
      for (bool wasDisconnected = true; wasDisconnected;) {
        const int frameCount = ++disconnectPoints;
        RetryingPlayer player(server, "cut" + std::to_string(frameCount), frameCount);
        wasDisconnected = player.Play();
        // In a lambda a failed ASSERT ends only this thread; the others go on.
        ASSERT_EQ(player.Result(), expected) << "disconnected after frame " << frameCount;
      }
    });
  // Joins the threads, so the count below is final.
  threads.clear();
  // Guards against a test that cuts nothing: each of the four threads would then stop after one
  // player, and the count would be 4.
  EXPECT_GT(disconnectPoints, 50);
}

}  // namespace
}  // namespace server
