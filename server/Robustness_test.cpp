#include <deque>
#include <mutex>
#include <random>
#include <set>

#include "engine/core/Log.hpp"
#include "engine/core/Random.hpp"
#include "engine/storage/Files.hpp"
#include "server/Players.hpp"
#include "server/Session.hpp"
#include "server/testing/Play.hpp"
#include "tables/Files.hpp"

namespace server {
namespace {

/// Captures log lines during its lifetime.
class LogCapture {
 public:
  LogCapture() {
    before_ = engine::SetLogSink([this](engine::LogLevel, std::string_view line) {
      const std::lock_guard lock(mutex_);
      lines_.emplace_back(line);
    });
  }
  ~LogCapture() {
    engine::SetLogSink(before_);
    Take();
  }
  std::vector<std::string> Take() {
    const std::lock_guard lock(mutex_);
    return std::exchange(lines_, {});
  }

 private:
  engine::LogSink before_;
  std::mutex mutex_;
  std::vector<std::string> lines_;
};

using RobustnessTest = PlayTest;

TEST_F(RobustnessTest, InvalidFramesAreRejectedAndLoggedOnce) {
  const std::string secret = "\xFF secret";
  struct Case {
    int command;
    std::string body;
    int answer;  ///< 0: none
  };
  const Case kCases[] = {
      {ECheckIn_Client2Server, secret, ECheckIn_Server2Client},
      {ELogin_Client2Server, "", ELogin_Server2Client},  // not while in the game
      {ELeaderboard_Gate2Game, "", ELeaderboard_Game2Gate},
      {EAskReward_Client2Server, "", EAskReward_Server2Client},
      {EInvite_Client2Server, "", EInvite_Server2Client},
      {ESyncFacebookFriend_Client2Server, "", ESyncFacebookFriend_Server2Client},
      {EKickOut_Client2Server, "", 0},  // the response would look like a real kick-out
      {EKickOut_Server2Client, "", 0},  // no request at all
      {EStartCommandID, secret, 0},
      {54321, secret, 0},
  };
  LogCapture log;
  for (const Case& testCase : kCases) {
    client.Send(WriteFrame(testCase.command, 7, testCase.body));
    if (testCase.answer) {
      ASSERT_TRUE(client.Receive()) << testCase.command;
      EXPECT_EQ(client.frame.command, testCase.answer);
      EXPECT_EQ(client.frame.sequence, 7);
      ServerConfigChanged_Server2Client header;
      header.ParseFromString(client.frame.body);
      EXPECT_EQ(header.commandresult(), records::Error);
      EXPECT_NE(header.errormessage(), "");
    }
    client.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
    const std::vector<std::string> lines = log.Take();
    ASSERT_EQ(lines.size(), 2u) << testCase.command;  // the second line is the time request's
    EXPECT_THAT(lines[0], testing::Not(testing::HasSubstr("secret")));
  }
  for (int i = 0; i < 20; ++i) client.Send(WriteFrame(54321, 0, ""));
  EXPECT_TRUE(client.IsClosed());
}

TEST_F(RobustnessTest, RejectionsCarryTheRecordsThatTheClientStores) {
  const auto reject = [&](int command, auto response) {
    client.Send(WriteFrame(command, 1, "\xFF"));
    EXPECT_TRUE(client.WaitFor(command + 1) && response.ParseFromString(client.frame.body));
    return response;
  };
  EXPECT_TRUE(reject(ECheckIn_Client2Server, CheckIn_Server2Client()).has_latestcheckindata());
  EXPECT_TRUE(reject(EFinishRace_Client2Server, FinishRace_Server2Client()).has_latestraceeventdata());
  EXPECT_TRUE(reject(ELogin_Client2Server, Login_Server2Client()).has_serverinfo());
}

TEST_F(RobustnessTest, TruncatedFrameIsLoggedOnce) {
  LogCapture log;
  TestClient truncating(server.Port());
  truncating.Send(WriteFrame(ELogin_Client2Server, 1, std::string(100, 'x')).substr(0, 50));
  truncating.Close();
  std::vector<std::string> lines;
  for (int i = 0; i < 1000 && lines.empty(); ++i, lines = log.Take()) client.Receive(10);
  EXPECT_THAT(lines, testing::ElementsAre(testing::HasSubstr("inside a frame")));
  ExpectInSync(client);
}

TEST_F(RobustnessTest, IdleConnectionsAreEvicted) {
  server.settings.maxConnections = 500;
  server.settings.maxSharePerAddress = 100;
  server.settings.maxLogLinesPerAddress = 10'000;
  server.Restart();
  LogCapture log;
  std::vector<std::unique_ptr<TestClient>> idle;
  for (int i = 0; i < 550; ++i) {
    idle.push_back(std::make_unique<TestClient>(server.Port()));
    if (i % 2) idle.back()->Send(WriteFrame(ELogin_Client2Server, 1, std::string(100, 'x')).substr(0, 50));
  }
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  server.clock.Advance(31);
  EXPECT_TRUE(idle[250]->IsClosed());
  EXPECT_TRUE(idle[549]->IsClosed());
  server.clock.Advance(14 * 60);  // the player's phone sleeps
  EXPECT_EQ(client.Ask<CheckIn_Server2Client>(CheckIn_Client2Server()).commandresult(), records::Success);
  server.clock.Advance(15 * 60 + 1);
  EXPECT_TRUE(client.IsClosed());
  EXPECT_THAT(log.Take(), testing::Contains(testing::StartsWith("closed")).Times(551));
}

TEST_F(RobustnessTest, HeartbeatsWithoutALoginDontHoldAConnectionSlot) {
  server.settings.maxConnections = 3;
  server.settings.maxSharePerAddress = 100;
  server.Restart();
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  TestClient older(server.Port());
  TestClient newer(server.Port());
  for (TestClient* stranger : {&newer, &older}) {
    server.clock.Advance(1);
    stranger->Send(WriteFrame(EHeart_Client2Server, 0, ""));
    stranger->Ask<ResendCheckCode_Server2Client>(ResendCheckCode_Client2Server());
  }
  TestClient second(server.Port(), "second");
  ASSERT_TRUE(second.Play());
  EXPECT_TRUE(newer.IsClosed());  // silent for the longest time
  TestClient third(server.Port(), "third");
  ASSERT_TRUE(third.Play());

  LogCapture log;
  EXPECT_TRUE(TestClient(server.Port()).IsClosed());  // players are never evicted
  EXPECT_THAT(log.Take(), testing::Contains(testing::HasSubstr("the server is full")));
  ExpectInSync(client);
}

TEST_F(RobustnessTest, OnlyPlayersMaySendManyHeartbeats) {
  TestClient stranger(server.Port());
  for (TestClient* sender : {&stranger, &client})
    for (int i = 0; i < 100; ++i) sender->Send(WriteFrame(EHeart_Client2Server, 0, ""));
  EXPECT_TRUE(stranger.IsClosed());
  ExpectInSync(client);
}

TEST_F(RobustnessTest, WhoeverIsLoggedInButNotInTheGameMakesRoom) {
  server.settings.maxConnections = 4;
  server.settings.maxSharePerAddress = 100;
  server.Restart();
  std::deque<TestClient> lurkers;
  for (int i = 0; i < 4; ++i) {
    ASSERT_EQ(lurkers.emplace_back(server.Port(), "lurker").LoginAsGuest(), records::Success);
    server.clock.Advance(1);
  }
  lurkers[0].Send(WriteFrame(EHeart_Client2Server, 0, ""));
  lurkers[0].Ask<ResendCheckCode_Server2Client>(ResendCheckCode_Client2Server());
  EXPECT_TRUE(TestClient(server.Port(), "player", 1).Play());
  EXPECT_TRUE(lurkers[1].IsClosed());
}

TEST_F(RobustnessTest, OneAddressGetsOnlyItsShareOfThePlaces) {
  server.settings.maxConnections = 8;  // of which one address gets two
  server.Restart();
  std::deque<TestClient> crowd;
  for (int i = 0; i < 2; ++i) ASSERT_TRUE(crowd.emplace_back(server.Port(), std::to_string(i)).Play());
  EXPECT_TRUE(TestClient(server.Port(), "one too many").IsClosed());
  EXPECT_TRUE(TestClient(server.Port(), "elsewhere", 1).Play());
  crowd.pop_back();
  bool hasRoom = false;  // once the server has noticed
  for (int i = 0; i < 100 && !hasRoom; ++i) hasRoom = TestClient(server.Port(), "next").Play();
  EXPECT_TRUE(hasRoom);
  ExpectInSync(crowd[0]);
}

TEST_F(RobustnessTest, OneAddressGetsOnlyAFewNewGuests) {
  server.settings.maxGuestsPerAddress = 3;
  server.Restart();
  const auto isAdmitted = [&](const std::string& guest, int host = 0) {
    return TestClient(server.Port(), guest, host).LoginAsGuest() == records::Success;
  };
  for (const char* guest : {"a", "b", "c"}) EXPECT_TRUE(isAdmitted(guest));
  EXPECT_FALSE(isAdmitted("d"));
  EXPECT_TRUE(isAdmitted("a"));
  EXPECT_TRUE(isAdmitted("d", 1));
  server.clock.Advance(200);
  EXPECT_TRUE(isAdmitted("e"));
  EXPECT_FALSE(isAdmitted("f"));
}

TEST(NetworkOf, IsWhatOneStrangerCanChooseFrom) {
  const std::pair<const char*, const char*> kCases[] = {
      {"10.1.2.3", "10.1.2.3"},
      {"::ffff:10.1.2.3", "10.1.2.3"},
      {"2001:db8:1:2:3:4:5:6", "2001:db8:1:2::"},
      {"2001:db8:1:2::9", "2001:db8:1:2::"},
      {"2001:db8:1:3::9", "2001:db8:1:3::"},
  };
  for (const auto& [address, network] : kCases) EXPECT_EQ(NetworkOf(asio::ip::make_address(address)), network);
}

TEST_F(RobustnessTest, LoginsCantFillTheLog) {
  server.settings.maxLogLinesPerAddress = 50;
  server.Restart();
  LogCapture log;
  TestClient eager(server.Port());
  for (int i = 0; i < 100; ++i) eager.LoginAsGuest();
  EXPECT_FALSE(eager.IsConnected());
  for (int i = 0; i < 100; ++i) TestClient(server.Port()).Login(records::Facebook, "1@social.tessavin", "");
  std::vector<std::string> lines = log.Take();
  EXPECT_GT(lines.size(), 45u);
  EXPECT_LE(lines.size(), 50u);
  TestClient(server.Port(), "other", 1).LoginAsGuest();
  EXPECT_EQ(log.Take().size(), 1u);
  server.clock.Advance(600);
  TestClient(server.Port()).LoginAsGuest();
  lines = log.Take();
  EXPECT_THAT(lines, testing::Contains(testing::HasSubstr("lines of this address were left out")));
}

TEST_F(RobustnessTest, RequestsWithoutALoginCantFillTheLog) {
  LogCapture log;
  TestClient stranger(server.Port());
  for (int i = 0; i < 100; ++i) stranger.Ask<ResendCheckCode_Server2Client>(ResendCheckCode_Client2Server());
  EXPECT_FALSE(stranger.IsConnected());
  EXPECT_LT(log.Take().size(), 25u);
}

TEST_F(RobustnessTest, APlayersRequestsCantFillTheLog) {
  server.settings.maxLogLinesPerAddress = 300;
  server.Restart();
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  LogCapture log;
  for (int i = 0; i < 1000; ++i) client.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
  EXPECT_TRUE(client.IsConnected());
  const size_t lines = log.Take().size();
  EXPECT_GT(lines, 100u);
  EXPECT_LT(lines, 400u);
}

TEST_F(RobustnessTest, ClientThatNeverReadsIsClosed) {
  TestClient nonReader(server.Port(), "deaf");
  ASSERT_TRUE(nonReader.Play());
  std::thread flood([&] {
    const FetchPlayerData_Client2Server request;
    while (nonReader.IsConnected()) nonReader.Send(request);
  });
  for (int i = 0; i < 50; ++i)
    ASSERT_NE(client.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server()).servertimestamp(), 0);
  flood.join();
}

/// Randomly flips, inserts, truncates or duplicates bytes.
std::string Mutate(std::string bytes, engine::Random& random) {
  for (int i = random.Range(0, 5); i > 0; --i) {
    const int at = random.Range(0, static_cast<int>(bytes.size()) + 1);
    const char byte = static_cast<char>(random.Next());
    switch (random.Range(0, 4)) {
      case 0: bytes.resize(at); break;
      case 1: bytes.insert(at, 1, byte); break;
      case 2: bytes += bytes.substr(at); break;
      default:
        if (at < static_cast<int>(bytes.size())) bytes[at] = byte;
    }
  }
  return bytes;
}

TEST_F(RobustnessTest, SurvivesFuzzedFrames) {
  const uint64_t seed = std::random_device()();
  SCOPED_TRACE("seed " + std::to_string(seed));
  engine::Random random(seed);
  LogCapture log;
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(3);
  for (int player = 0; std::chrono::steady_clock::now() < end; ++player) {
    TestClient fuzzer(server.Port(), "wild" + std::to_string(player % 5));
    if (player % 3) fuzzer.Play();
    for (int i = 0; i < 40 && fuzzer.IsConnected(); ++i) {
      const Command& command = Commands()[random.Range(0, static_cast<int>(Commands().size()))];
      std::string body;
      if (command.requestType) {  // small numbers, which may be valid IDs
        const std::unique_ptr<google::protobuf::Message> request(command.requestType->New());
        for (int n = 0; n < request->GetDescriptor()->field_count(); ++n) {
          const auto* field = request->GetDescriptor()->field(n);
          if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_INT32)
            request->GetReflection()->SetInt32(request.get(), field, random.Range(0, 15) + 1000 * random.Range(0, 5));
        }
        body = request->SerializeAsString();
      }
      const std::string frame = WriteFrame(command.request, static_cast<uint16_t>(i), Mutate(body, random));
      fuzzer.Send(random.Range(0, 20) ? frame : Mutate(frame, random));
      while (fuzzer.Receive(0)) {
      }
    }
  }
  ExpectInSync(client);
}

constexpr int kLines = 200;  // of chat

/// Gives a player everything there is, with the longest texts.
void FillToTheLimits(records::PlayerData& player, const tables::TableSet& tables) {
  const auto text = [](size_t size) { return std::string(size, 'x'); };
  constexpr int64_t kTime = 1'800'000'000;
  constexpr int64_t kMany = 1'000'000'000;
  records::FriendInfo friendInfo;
  friendInfo.set_nickname(text(kMaxNickNameBytes));
  friendInfo.set_facebookuserid(text(17));
  friendInfo.set_friendtype(1);
  friendInfo.set_friendaddtime(kTime);
  records::FriendsData& friends = *player.mutable_friendsdata();
  for (int i = 0; i < kMaxFriends; ++i) {
    friendInfo.set_userid(kMany + i);
    *records::EntryOf(*friends.mutable_friendmap()->mutable_infomap(), friendInfo.userid()).mutable_value() =
        friendInfo;
  }
  for (int i = 0; i < kMaxFriendRequests; ++i) {
    records::FriendRequestInfo& request = *friends.mutable_friendaddrequestlist()->add_infolist();
    request.set_fromuserid(kMany + i);
    request.set_touserid(kMany);
    request.set_requesttimestamp(kTime);
    request.set_validatecontent(text(kMaxGreetingBytes));
    *request.mutable_fromfriendinfo() = friendInfo;
  }
  for (int i = 0; i < kLines; ++i) {
    records::ChatInfoMap& chats = *friends.mutable_offlinechatinfomap();
    records::ChatInfo& line =
        *records::EntryOf(*chats.mutable_infomap(), uint64_t(kMany + i % 7)).mutable_value()->add_infolist();
    line.set_chatcontent(std::to_string(i) + text(500));
    line.set_createtimestamp(kTime + i);
  }
  for (uint64_t i = 1; player.maildata().ByteSizeLong() < kMaxMailboxBytes - 500; ++i) {
    records::MailInfo& mail =
        *records::EntryOf(*player.mutable_maildata()->mutable_mailmap()->mutable_infomap(), i).mutable_value();
    mail.set_title(text(kMaxMailTitleBytes));
    mail.set_content(text(kMaxMailTextBytes));
  }
  auto& saved = *player.mutable_cloudsavedata()->mutable_infomap()->mutable_mapstring();
  for (const char* key : {"a", "b", "c"}) records::EntryOf(saved, key).set_value(text(kMaxCloudSaveBytes / 3 - 10));
  for (const auto& event : tables.Of<records::RaceEventConfig>().List()) {
    auto& best = *player.mutable_raceeventdata()->mutable_raceinfomap()->mutable_bestlapinfomap();
    records::RaceEventInfo& run = *records::EntryOf(best, event.id()).mutable_value();
    for (int i = 0; i < run.GetDescriptor()->field_count(); ++i) {
      const auto* field = run.GetDescriptor()->field(i);
      const google::protobuf::Reflection& reflection = *run.GetReflection();
      if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_INT64)
        reflection.SetInt64(&run, field, kTime * 1000);
      if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_INT32) reflection.SetInt32(&run, field, 999);
      if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_FLOAT)
        reflection.SetFloat(&run, field, 99.9f);
    }
    run.set_sequenceid(100'000);
    run.set_isquickrace(true);
  }
  for (const auto& car : tables.Of<records::VehicleConfig>().List()) {
    auto& cars = *player.mutable_playervehicledata()->mutable_ownedvehicleinfomap()->mutable_infomap();
    records::VehicleInfo& own = *records::EntryOf(cars, car.id()).mutable_value();
    own.set_vehicleid(car.id());
    for (int i = 1; i < own.GetDescriptor()->field_count(); ++i) {
      const auto* field = own.GetDescriptor()->field(i);
      if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_FLOAT)
        own.GetReflection()->SetFloat(&own, field, 0.3f);
      else
        own.GetReflection()->SetInt32(&own, field, 9'999'999);
    }
  }
  for (const auto& part : tables.Of<records::VehicleUpgradeConfig>().List()) {
    auto& bag = *player.mutable_itembagdata()->mutable_mapiteminfo()->mutable_infomap();
    records::ItemInfo& item = *records::EntryOf(bag, part.id()).mutable_value();
    item.set_itemid(part.id());
    item.set_amount(1);
    item.set_firstgettimestamp(kTime);
  }
}

TEST(FullRecord, FitsIntoItsFrame) {
  TestServer server;
  std::string errorMessage;
  auto real = tables::LoadTables(tables::FilesIn(engine::PackagedFolder() / "Data"), errorMessage);
  ASSERT_TRUE(real) << errorMessage;
  server.tables = std::make_shared<const tables::TableSet>(std::move(*real));
  server.Restart();
  TestClient client(server.Port());
  ASSERT_TRUE(client.Play());
  server.server.reset();
  {
    Store store(server.settings.data, false);
    StoredPlayer stored = store.FindPlayer(1).value();
    FillToTheLimits(*stored.mutable_data(), *server.tables);
    store.PutPlayer(1, stored.SerializeAsString());
  }
  server.Restart();
  std::vector<std::string> lines;
  for (int login = 0; login < 30 && lines.size() < kLines; ++login) {
    client.Connect(server.Port());
    ASSERT_TRUE(client.Play());
    EXPECT_LT(client.frame.body.size(), kMaxBodySize);
    EXPECT_EQ(client.player.friendsdata().friendmap().infomap_size(), kMaxFriends);
    for (const auto& chat : client.player.friendsdata().offlinechatinfomap().infomap())
      for (const records::ChatInfo& line : chat.value().infolist()) lines.push_back(line.chatcontent());
    server.clock.Advance(121);
    client.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());  // acknowledges the lines
  }
  // What didn't fit came with the next logins, the newest first.
  ASSERT_EQ(lines.size(), size_t{kLines});
  EXPECT_THAT(lines.back(), testing::Not(testing::StartsWith("199")));
  EXPECT_EQ(std::set<std::string>(lines.begin(), lines.end()).size(), size_t{kLines});
}

}  // namespace
}  // namespace server
