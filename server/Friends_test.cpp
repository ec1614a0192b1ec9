/*
 * Checks friend requests, online states, friend chat and account deletion through connections to a
 * running test server. A player sends a request with Ask, the other one picks up the resulting
 * push with WaitFor, and the test then looks at the reply, the pushed frame or the client's copy
 * of its player record. Pushes are read in order, so a step that skips one changes what the next
 * step sees. Tests move server.clock forward themselves to refill rate limits and to let
 * acknowledgements count, without really waiting.
 */
#include "server/Store.hpp"
#include "server/testing/Play.hpp"

namespace server {
namespace {

// `client` comes from the base fixture, whose SetUp runs before `other` enters the game. That
// order gives them the user IDs 1 and 2, which the tests hard-code.
struct FriendsTest : PlayTest {
  TestClient other{server.Port(), "other"};

  void SetUp() override {
    PlayTest::SetUp();
    ASSERT_TRUE(other.Play());
  }
  // Takes a string rather than a char because a letter can have several bytes in UTF-8: 61 times
  // "ä" is 61 letters but 122 bytes.
  static std::string Repeat(const char* letter, int count) {
    std::string text;
    for (int i = 0; i < count; ++i) text += letter;
    return text;
  }
  // `to` is the other party in each kind of request: for ConfirmAddRequest it is the player who
  // asked, and `agree` accepts or declines. The validation text is one letter over the 60 that the
  // server keeps.
  static FriendRequest_Client2Server Request(records::FriendRequestType type, uint64_t to, bool agree = false) {
    FriendRequest_Client2Server request;
    request.mutable_requestinfo()->set_fromuserid(77);  // spoofed; the server must ignore it
    request.mutable_requestinfo()->mutable_fromfriendinfo()->set_nickname("Nobody");
    request.mutable_requestinfo()->set_requesttype(type);
    request.mutable_requestinfo()->set_touserid(to);
    request.mutable_requestinfo()->set_isagree(agree);
    request.mutable_requestinfo()->set_validatecontent(Repeat("ä", 61));
    return request;
  }
  static FriendRequest_Server2Client Read(const Frame& frame) {
    FriendRequest_Server2Client message;
    message.ParseFromString(frame.body);
    return message;
  }
  // Makes users 1 and 2 friends and reads the push on both sides. Otherwise a later WaitFor for
  // the same command could stop at one of these frames instead of the one it means.
  void Befriend() {
    Succeeds<FriendRequest_Server2Client>(Request(records::AddRequest, 2));
    ASSERT_TRUE(other.WaitFor(EFriendRequest_Server2Client));
    EXPECT_EQ(other.Ask<FriendRequest_Server2Client>(Request(records::ConfirmAddRequest, 1, true)).commandresult(),
              records::Success);
    ASSERT_TRUE(client.WaitFor(EFriendRequest_Server2Client));
  }
  // Returns a reference into the client's own copy of its record, not a snapshot, so it shows
  // whatever that client has received so far.
  static const auto& FriendsOf(const TestClient& player) { return player.player.friendsdata().friendmap().infomap(); }
  static FriendChat_Client2Server Chat(uint64_t to, const std::string& text) {
    FriendChat_Client2Server chat;
    chat.mutable_chatinfo()->set_fromuserid(77);
    chat.mutable_chatinfo()->set_touserid(to);
    chat.mutable_chatinfo()->set_chatcontent(text);
    return chat;
  }
  static constexpr int kLongestDelay = 121;  // seconds for which a frame may be under way
  static constexpr int kFloodLines = 120;
  /// Sends many lines to user 2, `interval` seconds apart.
  int CountAcceptedLines(TestClient& writer, const std::string& text, double interval) {
    int accepted = 0;
    for (int i = 0; i < kFloodLines; ++i) {
      // The clock moves before each line. With an interval of 0 only the saved-up burst gets
      // through; with 1 second, one line's worth of allowance returns each time.
      server.clock.Advance(interval);
      accepted += writer.Ask<FriendChat_Server2Client>(Chat(2, text)).commandresult() == records::Success;
    }
    return accepted;
  }
};

TEST_F(FriendsTest, RequestConfirmAndRemove) {
  const auto asked = Succeeds<FriendRequest_Server2Client>(Request(records::AddRequest, 2));
  EXPECT_EQ(asked.requestinfo().fromuserid(), 1u);
  ASSERT_TRUE(other.WaitFor(EFriendRequest_Server2Client));
  const auto pushed = Read(other.frame).requestinfo();
  EXPECT_EQ(pushed.fromuserid(), 1u);
  EXPECT_EQ(pushed.fromfriendinfo().nickname(), "Player0001");
  EXPECT_EQ(pushed.validatecontent(), Repeat("ä", 60));                    // letters are counted, not bytes
  // Both requests succeed, yet the list below still has one entry, so asking again is harmless.
  Succeeds<FriendRequest_Server2Client>(Request(records::AddRequest, 2));  // a duplicate is stored once
  EXPECT_EQ(other.player.friendsdata().friendaddrequestlist().infolist_size(), 1);
  ExpectInSync(other);

  const auto confirmed = other.Ask<FriendRequest_Server2Client>(Request(records::ConfirmAddRequest, 1, true));
  // Each side receives the card of the other: the confirming player gets Player0001 in the reply,
  // the asking player gets Player0002 in the push.
  EXPECT_EQ(confirmed.requestinfo().fromfriendinfo().nickname(), "Player0001");
  ASSERT_TRUE(client.WaitFor(EFriendRequest_Server2Client));
  EXPECT_EQ(Read(client.frame).requestinfo().fromfriendinfo().nickname(), "Player0002");
  for (const TestClient* player : {&client, &other}) {
    ASSERT_EQ(FriendsOf(*player).size(), 1);
    EXPECT_EQ(FriendsOf(*player)[0].value().gamestate(), records::OnlineIdle);
    EXPECT_EQ(player->player.friendsdata().friendaddrequestlist().infolist_size(), 0);
  }
  // Both are refused now: user 2 is already a friend, and user 2 has never asked user 1, so there
  // is nothing to confirm.
  Rejected<FriendRequest_Server2Client>(Request(records::AddRequest, 2));
  Rejected<FriendRequest_Server2Client>(Request(records::ConfirmAddRequest, 2, true));

  Succeeds<FriendRequest_Server2Client>(Request(records::DeleteRequest, 2));
  ASSERT_TRUE(other.WaitFor(EFriendRequest_Server2Client));
  EXPECT_FALSE(Read(other.frame).requestinfo().has_fromfriendinfo());
  EXPECT_TRUE(FriendsOf(other).empty());
  ExpectInSync(other);
  // Three targets that must fail: user 2 is no longer a friend, user 1 is the sender itself, and
  // 99 has no account.
  Rejected<FriendRequest_Server2Client>(Request(records::DeleteRequest, 2));
  Rejected<FriendRequest_Server2Client>(Request(records::AddRequest, 1));
  Rejected<FriendRequest_Server2Client>(Request(records::AddRequest, 99));
}

// Declining still sends the asking player a push, with isagree false. It removes the pending
// request without making anyone a friend.
TEST_F(FriendsTest, DeclinedRequestIsGone) {
  Succeeds<FriendRequest_Server2Client>(Request(records::AddRequest, 2));
  other.Ask<FriendRequest_Server2Client>(Request(records::ConfirmAddRequest, 1, false));
  ASSERT_TRUE(client.WaitFor(EFriendRequest_Server2Client));
  EXPECT_FALSE(Read(client.frame).requestinfo().isagree());
  EXPECT_TRUE(FriendsOf(client).empty());
  EXPECT_TRUE(FriendsOf(other).empty());
  EXPECT_EQ(other.player.friendsdata().friendaddrequestlist().infolist_size(), 0);
}

TEST_F(FriendsTest, SeeEachOthersState) {
  Befriend();
  // Each call uses up the next state push about user 1, so calls must follow the requests one for
  // one; an extra or missing push would shift all later expectations.
  const auto state = [&] {
    EXPECT_TRUE(other.WaitFor(ESyncGameState_Server2Client));
    SyncGameState_Server2Client push;
    push.ParseFromString(other.frame.body);
    EXPECT_EQ(push.userid(), 1u);
    return push.gamestate();
  };
  StartRace_Client2Server start;
  start.set_raceeventid(12);
  start.set_vehicleid(1001);
  client.Ask<StartRace_Server2Client>(start);
  EXPECT_EQ(state(), records::OnlineRacing);
  CloudSave_Client2Server save;  // doesn't end the race
  save.set_key("RaceCamera");
  client.Ask<CloudSave_Server2Client>(save);
  client.Ask<GetCheckInGroupID_Server2Client>(GetCheckInGroupID_Client2Server());  // the player has left it
  EXPECT_EQ(state(), records::OnlineIdle);
  client.Ask<StartRace_Server2Client>(start);
  EXPECT_EQ(state(), records::OnlineRacing);
  client.Ask<ConsumeItem_Server2Client>(ConsumeItem_Client2Server());  // a rejected request also ends the race
  EXPECT_EQ(state(), records::OnlineIdle);
  client.Close();
  EXPECT_EQ(state(), records::Offline);
  TestClient back(server.Port());
  ASSERT_TRUE(back.Play());
  EXPECT_EQ(state(), records::OnlineIdle);
}

TEST_F(FriendsTest, AFloodOfStatesIsCoalescedAndTheLastOneArrives) {
  Befriend();
  SyncGameState_Client2Server request;
  for (int i = 0; i < kFloodLines; ++i) {
    request.set_gamestate(i % 2 ? records::OnlineIdle : records::OnlineRacing);
    Succeeds<SyncGameState_Server2Client>(request);
  }
  // Chat isn't held back like states, so this line marks the end of the flood: the loop below
  // counts state pushes until the first frame of another kind.
  Succeeds<FriendChat_Server2Client>(Chat(2, "the end of the flood"));
  int pushes = 0;
  while (other.Receive() && other.frame.command == ESyncGameState_Server2Client) ++pushes;
  // The clock stands still during the flood, so no more than the burst of 20 pushes can go out for
  // 120 changes, which is below 120 / 4 = 30.
  EXPECT_LT(pushes, kFloodLines / 4);

  client.Close();
  SyncGameState_Server2Client push;
  // The allowance is used up, so the last state has to wait for the clock. A held-back push
  // carries the state at the time of sending; if the server hasn't noticed the closed connection
  // by then, OnlineIdle comes first and another second is needed.
  do {
    server.clock.Advance(1);
    ASSERT_TRUE(other.WaitFor(ESyncGameState_Server2Client));
    push.ParseFromString(other.frame.body);
  } while (push.gamestate() != records::Offline);
}

TEST_F(FriendsTest, ChatReachesFriendsOnly) {
  Rejected<FriendChat_Server2Client>(Chat(2, "hello"));
  Befriend();
  const auto echo = Succeeds<FriendChat_Server2Client>(Chat(2, "hello"));
  EXPECT_EQ(echo.chatinfo().fromuserid(), 1u);
  EXPECT_EQ(echo.chatinfo().nickname(), "Player0001");
  ASSERT_TRUE(other.WaitFor(EFriendChat_Server2Client));
  FriendChat_Server2Client push;
  push.ParseFromString(other.frame.body);
  // The friend must get exactly what the sender was echoed, including the sender ID and nickname
  // that the server filled in.
  EXPECT_EQ(push.chatinfo().SerializeAsString(), echo.chatinfo().SerializeAsString());
  Rejected<FriendChat_Server2Client>(Chat(2, ""));
  std::string longest;
  // One three-byte character per step: 500 characters, or 1500 bytes, are accepted, and a single
  // further character is refused.
  for (int i = 0; i < 500; ++i) longest += "\xE2\x82\xAC";
  Succeeds<FriendChat_Server2Client>(Chat(2, longest));
  Rejected<FriendChat_Server2Client>(Chat(2, longest + "!"));
}

TEST_F(FriendsTest, OfflineLinesAreResentUntilAcknowledged) {
  Befriend();
  other.Close();
  // Waits until the server has noticed that user 2 is gone, so that the two lines are certain to
  // be stored as offline lines.
  ASSERT_TRUE(client.WaitFor(ESyncGameState_Server2Client));
  for (const char* text : {"one", "two"}) Succeeds<FriendChat_Server2Client>(Chat(2, text));
  // Offline lines are grouped by sender, so the only key allowed here is user 1; an empty map
  // counts as 0 lines.
  const auto lines = [](const TestClient& player) {
    const auto& chats = player.player.friendsdata().offlinechatinfomap().infomap();
    EXPECT_TRUE(chats.empty() || chats[0].key() == 1);
    return chats.empty() ? 0 : chats[0].value().infolist_size();
  };
  for (int i = 0; i < 2; ++i) {  // no frame has acknowledged the response yet
    TestClient back(server.Port(), "other");
    ASSERT_TRUE(back.Play());
    EXPECT_EQ(lines(back), 2);
  }
  TestClient back(server.Port(), "other");
  ASSERT_TRUE(back.Play());
  // A request acknowledges lines only if they were sent so long ago that it can't have been under
  // way already. After 121 seconds the next request does, and the login after it finds no lines.
  server.clock.Advance(kLongestDelay);
  back.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
  TestClient again(server.Port(), "other");
  ASSERT_TRUE(again.Play());
  EXPECT_EQ(lines(again), 0);
}

// "seen" is sent at second 0 and "missed" at second 121. The request that follows is late enough
// to acknowledge the first but not the second, so the next login delivers "missed" alone.
TEST_F(FriendsTest, LinesToADeadConnectionArriveAfterTheNextLogin) {
  Befriend();
  Succeeds<FriendChat_Server2Client>(Chat(2, "seen"));
  server.clock.Advance(kLongestDelay);
  Succeeds<FriendChat_Server2Client>(Chat(2, "missed"));
  // This request was under way when the link broke, so it acknowledges only the first line.
  other.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
  TestClient back(server.Port(), "other");
  ASSERT_TRUE(back.Play());
  const auto& lines = records::ValueOf(back.player.friendsdata().offlinechatinfomap().infomap(), 1u).infolist();
  ASSERT_EQ(lines.size(), 1);
  EXPECT_EQ(lines[0].chatcontent(), "missed");
}

TEST_F(FriendsTest, SentLinesMayBeDeletedBeforeTheyAreAcknowledged) {
  server.settings.gameMaster = true;
  // The restart applies the changed setting but also cuts the connections, so both players have to
  // connect and enter the game again.
  server.Restart();
  for (TestClient* player : {&client, &other}) {
    player->Connect(server.Port());
    ASSERT_TRUE(player->Play());
  }
  Befriend();
  Succeeds<FriendChat_Server2Client>(Chat(2, "hello"));
  // The reset removes the line from the record while its acknowledgement is still pending. The
  // acknowledgement that comes due after the delay must cope with a line that no longer exists.
  GM_Client2Server reset;
  reset.set_gmcommandtype(records::ResetFriendData);
  EXPECT_EQ(other.Ask<GM_Server2Client>(reset).commandresult(), records::Success);
  server.clock.Advance(kLongestDelay);
  ExpectInSync(other);
}

// The limit belongs to the user, not the connection: 30 of 120 lines pass at once, then none from
// a second login of the same player. At one line per second all 120 pass.
TEST_F(FriendsTest, ChatIsRateLimitedAcrossConnections) {
  Befriend();
  EXPECT_EQ(CountAcceptedLines(client, "hi", 0), 30);
  TestClient again(server.Port());
  ASSERT_TRUE(again.Play());
  EXPECT_EQ(CountAcceptedLines(again, "hi", 0), 0);
  EXPECT_EQ(CountAcceptedLines(again, "hi", 1), kFloodLines);
}

TEST_F(FriendsTest, OneWriterCantFillTheOfflineStore) {
  Befriend();
  TestClient third(server.Port(), "third");
  ASSERT_TRUE(third.Play());
  third.Ask<FriendRequest_Server2Client>(Request(records::AddRequest, 2));
  other.Ask<FriendRequest_Server2Client>(Request(records::ConfirmAddRequest, 3, true));
  // Waiting for the logout reply makes sure that user 2 is out of the game, so that the following
  // lines go into the offline store.
  other.Ask<Logout_Server2Client>(Logout_Client2Server());
  std::string longest;
  // Each line has 500 four-byte characters, 2000 bytes. At one line per second the rate limit lets
  // all of them pass, so a refusal must come from the writer's share of the store, and the third
  // player can still write.
  for (int i = 0; i < 500; ++i) longest += "\xF0\x9F\x8F\x81";
  EXPECT_LT(CountAcceptedLines(client, longest, 1), kFloodLines);
  EXPECT_EQ(third.Ask<FriendChat_Server2Client>(Chat(2, "hi")).commandresult(), records::Success);
}

// Uses many short-lived guests on chosen client addresses, since these limits count by address and
// by player.
struct FriendRequestLimitsTest : FriendsTest {
  /// A guest at one of several client addresses asks a player, by default the second one.
  bool IsAccepted(const std::string& guest, int host, uint64_t to = 2) {
    // The connection ends with the call. The same guest name returns as the same player, while a
    // new name makes a new account.
    TestClient asking(server.Port(), guest, host);
    EXPECT_TRUE(asking.Play());
    return asking.Ask<FriendRequest_Server2Client>(Request(records::AddRequest, to)).commandresult() ==
           records::Success;
  }
  /// Adds players 3 to `last` while the server is down, and lets each one ask the second, as an older server stored it.
  void AddPlayersUpTo(int64_t last) {
    // The server must let go of the database before the test opens it, and the inner block closes
    // the test's store before the restart.
    server.server.reset();
    {
      Store store(server.settings.data, false);
      StoredPlayer asked = store.FindPlayer(2).value();
      // Player 1's record serves as the template for the new ones, with only the ID changed.
      StoredPlayer added = store.FindPlayer(1).value();
      for (int64_t user = 3; user <= last; ++user) {
        ASSERT_EQ(store.AddAccount({.name = std::to_string(user), .password = ""}, 0), user);
        added.mutable_data()->set_id(user);
        store.PutPlayer(user, added.SerializeAsString());
        // Written straight into the record, so no request limit applies. The entries are in order
        // of user ID, which makes user 3 the oldest.
        asked.mutable_data()->mutable_friendsdata()->mutable_friendaddrequestlist()->add_infolist()->set_fromuserid(
            user);
      }
      store.PutPlayer(2, asked.SerializeAsString());
    }
    server.Restart();
  }
};

TEST_F(FriendRequestLimitsTest, OneAddressCantFillTheListOfAPlayer) {
  constexpr int kShare = 5;
  for (int i = 0; i < kShare; ++i) EXPECT_TRUE(IsAccepted("flood" + std::to_string(i), 1));
  EXPECT_FALSE(IsAccepted("flood", 1));
  EXPECT_TRUE(IsAccepted("friend", 2));

  other.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
  // A copy, because each reply in the loop below changes the list in the client's record. Request
  // leaves isagree false, so all are declined.
  const auto requests = other.player.friendsdata().friendaddrequestlist().infolist();
  EXPECT_EQ(requests.size(), kShare + 1);
  for (const auto& request : requests)
    other.Ask<FriendRequest_Server2Client>(Request(records::ConfirmAddRequest, request.fromuserid()));
  EXPECT_FALSE(IsAccepted("flood", 1));  // a cleared list doesn't fill at once
  server.clock.Advance(600);
  for (int i = 0; i < kShare; ++i) EXPECT_TRUE(IsAccepted("flood" + std::to_string(i), 1));

  // The long wait and the restart clear what was counted in memory, so the refusal comes from the
  // five requests from this address that are still stored in the list.
  server.clock.Advance(600);
  server.Restart();
  EXPECT_FALSE(IsAccepted("flood", 1));
  EXPECT_TRUE(IsAccepted("friend", 2));
}

TEST_F(FriendRequestLimitsTest, AFriendGetsIntoAListThatAnOlderServerLetFill) {
  // Users 3 to 52 fill the list with 50 requests. The guest becomes user 53, its request pushes
  // out that of user 3, and the size stays at 50.
  AddPlayersUpTo(52);
  EXPECT_TRUE(IsAccepted("friend", 1));
  other.Connect(server.Port());
  ASSERT_TRUE(other.Play());
  const auto& requests = other.player.friendsdata().friendaddrequestlist().infolist();
  ASSERT_EQ(requests.size(), 50);
  EXPECT_EQ(requests[0].fromuserid(), 4u);  // the oldest has made room
}

TEST_F(FriendRequestLimitsTest, EachPlayerAndEachAddressCanAskOnlyAFewOthers) {
  // Must be set before AddPlayersUpTo, whose restart applies it. Of 50 possible targets the first
  // guest reaches its own limit of 30; the second gets the 10 left of the address's 40; another
  // address starts afresh.
  server.settings.maxFriendRequestsPerAddress = 40;
  AddPlayersUpTo(52);
  const auto countAccepted = [&](const std::string& guest, int host) {
    int accepted = 0;
    for (uint64_t to = 3; to <= 52; ++to) accepted += IsAccepted(guest, host, to);
    return accepted;
  };
  EXPECT_EQ(countAccepted("first", 1), 30);
  EXPECT_EQ(countAccepted("second", 1), 10);
  EXPECT_EQ(countAccepted("elsewhere", 2), 30);
}

// A request from a deleted account disappears in two situations: when somebody else asks the same
// player, and when that player next enters the game.
TEST_F(FriendsTest, RequestsOfDeletedAccountsAreDropped) {
  Succeeds<FriendRequest_Server2Client>(Request(records::AddRequest, 2));
  client.Ask<DeleteAccount_Server2Client>(DeleteAccount_Client2Server());
  TestClient third(server.Port(), "third");
  ASSERT_TRUE(third.Play());
  third.Ask<FriendRequest_Server2Client>(Request(records::AddRequest, 2));
  other.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
  EXPECT_EQ(other.player.friendsdata().friendaddrequestlist().infolist_size(), 1);

  third.Ask<DeleteAccount_Server2Client>(DeleteAccount_Client2Server());
  other.Connect(server.Port());
  ASSERT_TRUE(other.Play());
  EXPECT_EQ(other.player.friendsdata().friendaddrequestlist().infolist_size(), 0);
}

TEST_F(FriendsTest, DeletedAccountLeavesItsFriends) {
  Befriend();
  DeleteAccount_Client2Server request;
  request.set_account("somebody@else.example");
  Rejected<DeleteAccount_Server2Client>(request);
  // The account named must be the player's own; the foreign one above is refused and deletes
  // nothing.
  request.set_account("device@guest.tessavin");
  EXPECT_EQ(client.Ask<DeleteAccount_Server2Client>(request).commandresult(), records::Success);
  ASSERT_TRUE(client.Receive());
  KickOut_Server2Client push;
  push.ParseFromString(client.frame.body);
  EXPECT_EQ(client.frame.command, EKickOut_Server2Client);
  EXPECT_EQ(push.kickoutreason(), records::UserDeleteSelf);
  EXPECT_TRUE(client.IsClosed());
  ASSERT_TRUE(other.WaitFor(EFriendRequest_Server2Client));
  EXPECT_TRUE(FriendsOf(other).empty());

  TestClient again(server.Port());  // the name is free, the player a new one
  ASSERT_TRUE(again.Play());
  // The IDs 1 and 2 have been given out, and 1 isn't used again after its account is deleted.
  EXPECT_EQ(again.player.id(), 3u);
}

}  // namespace
}  // namespace server
