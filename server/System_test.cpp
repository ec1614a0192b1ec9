/*
 * Plays against a running server from two sides: as a client that sends requests and receives
 * pushes, and as the operator who types console commands. Most tests check both the answer and the
 * client's copy of the player, which shows whether the change arrived. Changed settings take
 * effect only after a restart, after which the client has to connect and play again. Time moves by
 * advancing the server's clock, so no test waits for minutes to pass.
 */
#include <fstream>
#include <future>
#include <set>

#include "engine/storage/Files.hpp"
#include "protocol/Commands.hpp"
#include "server/Dispatch.hpp"
#include "server/Store.hpp"
#include "server/testing/Play.hpp"

namespace server {
namespace {

struct SystemTest : PlayTest {
  // Builds the one request that reads, claims or deletes a mail, depending on the state.
  Mail_Client2Server OnMail(uint64_t id, records::MailState state) {
    Mail_Client2Server request;
    request.set_mailid(id);
    request.set_state(state);
    return request;
  }

  // The order of these two matters, because `mail` is built from `file`. The path is quoted for
  // the console, and tests append the receiver.
  const std::string file = server.settings.data + "/mail.yaml";
  const std::string mail = "mail \"" + file + '"';  // the console's command
};

// Compares the protocol's table of commands with the registered handlers, so a new request without
// a handler fails here by name.
TEST(Dispatch, HandlesEveryRequestThatTheGameSends) {
  // Requests listed here may lack a handler. One that the game starts to send has to leave this
  // set, or its missing handler goes unnoticed.
  const std::set<int> neverSent{protocol::EHeart_Client2Server,
                                protocol::EKickOut_Client2Server,
                                protocol::ELeaderboard_Gate2Game,
                                protocol::EInvite_Client2Server,
                                protocol::EClaimInviteReward_Client2Server,
                                protocol::EAskReward_Client2Server,
                                protocol::ESyncFacebookFriend_Client2Server};
  for (const protocol::Command& command : protocol::Commands()) {
    // A command without a request has nothing to handle.
    if (!command.request || neverSent.contains(command.request)) continue;
    EXPECT_TRUE(HasHandler(command.request))
        << protocol::CommandName(command.request) << " needs its place in SERVER_COMMANDS, in server/Commands.hpp";
  }
}

// Covers the separate maps first, then each limit from just beyond it.
TEST_F(SystemTest, CloudSaveKeepsEachTypeApart) {
  CloudSave_Client2Server save;
  save.set_key("Popups");
  save.set_valuetype(records::Int);
  save.set_valueint(7);
  EXPECT_EQ(Succeeds<CloudSave_Server2Client>(save).valueint(), 7);
  save.set_valuetype(records::String);
  save.set_valuestring("{}");
  Succeeds<CloudSave_Server2Client>(save);
  const records::CloudSaveInfoMap& values = client.player.cloudsavedata().infomap();
  // The second save used the same key, yet the number is still there.
  EXPECT_EQ(records::ValueOf(values.mapint(), "Popups"), 7);
  EXPECT_EQ(records::ValueOf(values.mapstring(), "Popups"), "{}");

  // No case of the handler's switch matches this value.
  save.set_valuetype(static_cast<records::CloudSaveValueType>(5));
  Rejected<CloudSave_Server2Client>(save);
  save.set_valuetype(records::String);
  // One byte over the limit for strings; the 4096 below are just allowed.
  save.set_valuestring(std::string(4097, 'x'));
  Rejected<CloudSave_Server2Client>(save);
  save.set_valuestring(std::string(4096, 'x'));
  // Two strings of this size fit beside the small values, about 8 KB together, but a third
  // doesn't.
  for (const char* key : {"a", "b"}) {
    save.set_key(key);
    Succeeds<CloudSave_Server2Client>(save);
  }
  save.set_key("c");  // the store is full
  Rejected<CloudSave_Server2Client>(save);
  // With an empty string, only the key of 65 bytes can be the reason for the rejection.
  save.set_valuestring("");
  save.set_key(std::string(65, 'k'));
  Rejected<CloudSave_Server2Client>(save);
}

TEST_F(SystemTest, NoticesAreReadClaimedAndDeleted) {
  // Looks the notice up anew on each call, so it reflects the latest response.
  const auto notice = [&] { return records::ValueOf(client.player.noticedata().mapnoticeinfo().infomap(), 1); };
  ReadNotice_Client2Server read;
  ClaimNoticeReward_Client2Server claim;
  DeleteNotice_Client2Server remove;
  for (const int id : {2, 3, 4}) {  // over, for somebody else, unknown
    read.set_noticeid(id);
    Rejected<ReadNotice_Server2Client>(read);
  }
  // The three request types have no common setter for the ID, so reflection fills in the first
  // declared field of each. That field must be an int32, or SetInt32 aborts.
  for (google::protobuf::Message* request : std::initializer_list<google::protobuf::Message*>{&read, &claim, &remove})
    request->GetReflection()->SetInt32(request, request->GetDescriptor()->field(0), 1);
  Succeeds<ReadNotice_Server2Client>(read);
  EXPECT_EQ(notice().noticestate(), records::ReadNotce);
  Succeeds<ClaimNoticeReward_Server2Client>(claim);
  EXPECT_EQ(Coin(), 58);
  // The reward is paid only once.
  Rejected<ClaimNoticeReward_Server2Client>(claim);
  Succeeds<DeleteNotice_Server2Client>(remove);
  // Reading a deleted notice succeeds but doesn't bring it back: it stays deleted, and its reward
  // stays claimed.
  Succeeds<ReadNotice_Server2Client>(read);
  EXPECT_EQ(notice().noticestate(), records::DeletedNotice);
  EXPECT_TRUE(notice().isrewardclaimed());
}

// Follows mail from the operator's file to the player's inbox, then through reading, claiming and
// deleting.
TEST_F(SystemTest, MailsComeFromTheOperator) {
  std::ofstream(file) << "title: Sorry\ncontent: We were away.\nrewards: {101: 500, 109: 1}\n";
  // Of these four commands only the first two deliver, which makes mails 1 and 2.
  EXPECT_EQ(server.server->RunConsoleCommand(mail + " 1"), "delivered to 1 of 1 players");
  EXPECT_EQ(server.server->RunConsoleCommand(mail + " all"), "delivered to 1 of 1 players");
  EXPECT_EQ(server.server->RunConsoleCommand(mail + " 9"), "there is no player 9");
  EXPECT_THAT(server.server->RunConsoleCommand("mail nowhere all"), testing::HasSubstr("can't read"));
  // One wait for each delivered mail, so that both are in before the comparison.
  ASSERT_TRUE(client.WaitFor(EMail_Server2Client));
  ASSERT_TRUE(client.WaitFor(EMail_Server2Client));
  ExpectInSync(client);
  EXPECT_EQ(client.player.maildata().mailmap().infomap_size(), 2);

  EXPECT_EQ(Succeeds<Mail_Server2Client>(OnMail(1, records::Read)).mailinfo().state(), records::Read);
  Succeeds<Mail_Server2Client>(OnMail(1, records::ClaimReward));
  // Item 101 is paid out as cash: 10000 + 500 = 10500. Item 109 lands in the bag.
  EXPECT_EQ(Cash(), 10500);
  EXPECT_EQ(ItemCount(109), 1);
  // Marking a claimed mail as read is accepted, but it doesn't make the reward claimable again.
  Succeeds<Mail_Server2Client>(OnMail(1, records::Read));
  Rejected<Mail_Server2Client>(OnMail(1, records::ClaimReward));
  EXPECT_EQ(Succeeds<Mail_Server2Client>(OnMail(1, records::Delete)).mailinfo().state(), records::Delete);
  EXPECT_EQ(client.player.maildata().mailmap().infomap_size(), 1);
  // A deleted mail is gone, so it can't be deleted twice. Mail 2 still exists, but a client can't
  // turn it back into a new one.
  Rejected<Mail_Server2Client>(OnMail(1, records::Delete));
  Rejected<Mail_Server2Client>(OnMail(2, records::New));
}

// One mistake in the file must stop the whole mail, including the rewards that are valid.
TEST_F(SystemTest, AWrongMailReachesNobody) {
  // Each case pairs the text of a mail file with a part of the expected complaint.
  const std::pair<const char*, const char*> kCases[] = {
      {"We are back!\n", "title"},
      {"", "title"},
      {"title: ' '\ncontent: We are back!\n", "title"},
      {"titel: Sorry\n", "titel"},
      {"title: Sorry\nrewards: 500\n", "rewards"},
      {"title: Sorry\nrewards: {Cash: 500}\n", "reward"},
      {"title: Sorry\nrewards: {101: 500, 999: 1}\n", "no item 999"},
      {"title: Sorry\nrewards: {666: 1}\n", "no item 666"},  // watching a video
  };
  for (const auto& [text, reason] : kCases) {
    std::ofstream(file) << text;
    // Without a receiver the command only checks the file; the other two would deliver it. All
    // three must report the same mistake.
    for (const char* receiver : {"", " 1", " all"})
      EXPECT_THAT(server.server->RunConsoleCommand(mail + receiver), testing::HasSubstr(reason)) << text;
  }
  // A correct file without a receiver yields a preview and sends nothing.
  std::ofstream(file) << "title: Sorry\nrewards: {101: 500, 202: 1, 2002: 1}\n";
  EXPECT_THAT(server.server->RunConsoleCommand(mail), testing::HasSubstr("'Sorry' to all 1 players"));
  // A round trip: a mail pushed earlier would have arrived before this answer, so an empty list
  // proves that none was sent.
  client.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
  EXPECT_THAT(client.pushes, testing::IsEmpty());
}

// Shows that the server answers a client while a mail to all players is still being delivered.
TEST_F(SystemTest, MailToEverybodyDoesNotBlockOtherCommands) {
  // Enough players to keep the delivery busy for longer than one round trip.
  constexpr int kPlayers = 5000;
  // The server must let go of the data folder before the test opens the store itself. The block
  // below closes the store again before the restart.
  server.server.reset();
  {
    Store store(server.settings.data, false);
    // Player 1's record serves as the template; only the ID differs in the copies.
    StoredPlayer stored = store.FindPlayer(1).value();
    for (int user = 2; user <= kPlayers; ++user) {
      stored.mutable_data()->set_id(user);
      store.PutPlayer(user, stored.SerializeAsString());
    }
  }
  server.Restart();
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  std::ofstream(file) << "title: Hello\n";
  bool wasServedMeanwhile = false;
  for (int i = 0; i < 5 && !wasServedMeanwhile; ++i) {  // on a loaded machine the client may miss a round
    // The console command blocks until it's done, so it runs on a thread of its own.
    auto output = std::async(std::launch::async, [&] { return server.server->RunConsoleCommand(mail + " all"); });
    // The client's own mail tells that the delivery has begun.
    ASSERT_TRUE(client.WaitFor(EMail_Server2Client));
    client.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
    // A timeout means that the command was still running after the client had its answer. One such
    // round is enough.
    wasServedMeanwhile = output.wait_for(std::chrono::milliseconds(5)) == std::future_status::timeout;
    EXPECT_EQ(output.get(), "delivered to 5000 of 5000 players");
  }
  EXPECT_TRUE(wasServedMeanwhile);
}

TEST_F(SystemTest, TheOperatorCorrectsBalancesAndReloadsTheTables) {
  EXPECT_EQ(server.server->RunConsoleCommand("set 9 Cash 5"), "there is no player 9");
  EXPECT_THAT(server.server->RunConsoleCommand("set 1 Cash -5"), testing::HasSubstr("below 0"));
  EXPECT_EQ(server.server->RunConsoleCommand("set 1 Cash 5"), "corrected");
  EXPECT_EQ(server.server->RunConsoleCommand("get 1 Cash"), "5");
  // A correction by the operator sends the whole player to a client that is connected.
  ASSERT_TRUE(client.WaitFor(EFetchPlayerData_Server2Client));
  EXPECT_EQ(Cash(), 5);

  // A reload that fails leaves the tables in use untouched.
  EXPECT_THAT(server.server->RunConsoleCommand("reload"), testing::HasSubstr("keeping the old tables"));
  // The reload reads from this folder, and the restart makes the server take over the setting. The
  // small tables stay in use until the command below.
  server.settings.tables = engine::PackagedFolder() / "Data";
  server.Restart();
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  server.server->RunConsoleCommand("reload");
  ASSERT_TRUE(client.WaitFor(EServerConfigChanged_Server2Client));
  StartRace_Client2Server start;
  start.set_raceeventid(12);  // only the small tables know it
  start.set_vehicleid(1001);
  Rejected<StartRace_Server2Client>(start);
}

// Each case gives one bad option and a part of the message it must cause. The fixture's server
// keeps running, because two cases need its port and its data folder to be taken.
TEST_F(SystemTest, StartReportsInvalidSettings) {
  const std::string elsewhere = server.settings.data + "/second";
  const std::string port = std::to_string(server.Port());
  const std::pair<std::vector<std::string>, std::string> kCases[] = {
      {{"--port", port}, "can't listen on 127.0.0.1:" + port},
      {{"--port", "70000"}, "0 to 65535"},
      {{"--address", "nowhere"}, "can't listen on nowhere"},
      {{"--data", server.settings.data}, "another program"},
      {{"--startCars", "[1001, 7]"}, "no car 7"},
      {{"--startCars", "[]"}, "nobody could play"},
      {{"--startCash", "-1"}, "below 0"},
      {{"--minIosVersion", "new"}, "no version"},
      {{"--maxConnections", "-1"}, "nobody could play"},
      {{"--maxRequestsPerPlayer", "0"}, "nobody could play"},
      {{"--colour", "red"}, "no option '--colour'"},
      {{"--port", "80x"}, "80x"},
  };
  for (auto [words, reason] : kCases) {
    // Valid defaults go in front, so that a case's own option comes later and wins. Port 0 lets
    // the system pick a free one. The words are a copy, so the table stays as it is.
    words.insert(words.begin(), {"--port", "0", "--data", elsewhere});
    engine::Report report;
    const Settings settings = ReadSettings(words, report);
    std::string errorMessage = report.Ok() ? "" : report.lines.front();
    // Some mistakes are found while the settings are read, others only at the start. Either way
    // the first message ends up in the same string.
    if (report.Ok()) Server::Start(settings, server.tables, server.clock, {}, errorMessage);
    EXPECT_THAT(errorMessage, testing::HasSubstr(reason));
  }
}

TEST_F(SystemTest, GameMasterCommandsNeedTheSetting) {
  GM_Client2Server tool;
  // Refills the shared request and returns a copy. Assign replaces the parameters of the previous
  // call.
  const auto set = [&](records::GMCommandType type, std::vector<std::string> words) {
    tool.set_gmcommandtype(type);
    tool.mutable_gmparams()->Assign(words.begin(), words.end());
    return tool;
  };
  // The same command succeeds below, so only the setting can be the reason for this rejection.
  Rejected<GM_Server2Client>(set(records::SetProperty, {"Cash", "10000000000"}));

  server.settings.gameMaster = true;
  server.Restart();
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  Succeeds<GM_Server2Client>(set(records::SetProperty, {"Cash", "10000000000"}));
  EXPECT_EQ(Cash(), 10'000'000'000);
  // A difference may be negative: 10000000000 - 9999999999 = 1. Both numbers exceed 32 bits.
  Succeeds<GM_Server2Client>(set(records::ChangeProperty, {"Cash", "-9999999999"}));
  EXPECT_EQ(Cash(), 1);
  // The sum stops at the largest 64-bit number instead of wrapping around.
  Succeeds<GM_Server2Client>(set(records::ChangeProperty, {"Coin", "9223372036854775807"}));
  EXPECT_EQ(Coin(), INT64_MAX);
  // A missing, empty, malformed or negative amount, then two names that aren't balances.
  for (const auto& words : std::vector<std::vector<std::string>>{
           {"Cash"}, {"Cash", ""}, {"Cash", "5x"}, {"Cash", "-5"}, {"None", "5"}, {"Gold", "5"}})
    Rejected<GM_Server2Client>(set(records::SetProperty, words));
  Rejected<GM_Server2Client>(set(records::ClearRedis, {}));

  Succeeds<GM_Server2Client>(set(records::SetCheckInData, {"2", "5", "1767355200", "0"}));
  EXPECT_EQ(client.player.checkindata().continuouscheckingroupid(), 5);
  Succeeds<GM_Server2Client>(set(records::FinishAllRaceEvent, {}));
  // The test's tables have five events, and each gets a result.
  EXPECT_EQ(client.player.raceeventdata().raceinfomap().bestlapinfomap_size(), 5);
  for (const auto type :
       {records::ResetCheckInData, records::ResetCloudSaveData, records::ResetAchievementData, records::ResetFriendData,
        records::ResetShareData, records::ResetNoticeData, records::ResetPlayerVehicleData, records::ResetInviteData,
        records::ResetRaceEventData, records::ResetAdsData})
    Succeeds<GM_Server2Client>(set(type, {}));
  // The resets are checked by two samples: no results are left, and the check-in group is 1 again
  // instead of 5.
  EXPECT_EQ(client.player.raceeventdata().raceinfomap().bestlapinfomap_size(), 0);
  EXPECT_EQ(client.player.checkindata().continuouscheckingroupid(), 1);
}

// Runs through a whole maintenance: announcement, kick, closed doors and reopening.
TEST_F(SystemTest, MaintenanceIsAnnouncedAndEndsTheGame) {
  EXPECT_EQ(server.server->RunConsoleCommand("maintenance 10"), "notified 1 players");
  ASSERT_TRUE(client.WaitFor(EServerMaintenanceNotify_Server2Client));
  ServerMaintenanceNotify_Server2Client notice;
  notice.ParseFromString(client.frame.body);
  // Ten minutes are 600 seconds on the server's clock, which stands still meanwhile.
  EXPECT_EQ(notice.servermaintenancestarttime(), server.clock.UtcSeconds() + 600);
  // Whoever joins after the announcement gets it too.
  TestClient late(server.Port(), "late");
  ASSERT_TRUE(late.Play());
  ASSERT_TRUE(late.WaitFor(EServerMaintenanceNotify_Server2Client));

  server.clock.Advance(600);
  ASSERT_TRUE(client.WaitFor(EKickOut_Server2Client));
  KickOut_Server2Client push;
  push.ParseFromString(client.frame.body);
  EXPECT_EQ(push.kickoutreason(), records::ServerMaintenance);
  EXPECT_TRUE(client.IsClosed());
  // Logins fail until the operator ends the maintenance, not just at the moment of the kick.
  EXPECT_EQ(TestClient(server.Port()).LoginAsGuest(), records::Error);
  server.server->RunConsoleCommand("maintenance over");
  EXPECT_EQ(TestClient(server.Port()).LoginAsGuest(), records::Success);
}

TEST_F(SystemTest, CancelledMaintenanceEndsTheCountdown) {
  // Waits for the next notice and returns the seconds from now to the announced start.
  const auto secondsLeft = [&](TestClient& player) {
    ServerMaintenanceNotify_Server2Client notice;
    EXPECT_TRUE(player.WaitFor(EServerMaintenanceNotify_Server2Client) && notice.ParseFromString(player.frame.body));
    return notice.servermaintenancestarttime() - server.clock.UtcSeconds();
  };
  // A cancellation is sent as a notice with a start further away than this, which makes the client
  // hide its countdown.
  constexpr int64_t kHiddenAbove = 300;  // the client's countdown
  server.server->RunConsoleCommand("maintenance 5");
  EXPECT_EQ(secondsLeft(client), 300);
  client.Close();  // misses the good news
  TestClient present(server.Port(), "present");
  ASSERT_TRUE(present.Play());
  EXPECT_EQ(secondsLeft(present), 300);
  server.server->RunConsoleCommand("maintenance over");
  EXPECT_GT(secondsLeft(present), kHiddenAbove);
  // The player who was away during the cancellation learns of it after reconnecting.
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  EXPECT_GT(secondsLeft(client), kHiddenAbove);

  // The announced start was 300 seconds away, so after 301 it has passed and newcomers get no
  // notice.
  server.clock.Advance(301);  // now there is no countdown left to end
  TestClient late(server.Port(), "late");
  ASSERT_TRUE(late.Play());
  late.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());
  EXPECT_THAT(late.pushes, testing::IsEmpty());
}

}  // namespace
}  // namespace server
