/*
 * Drives a running server through client connections to check login, registration, stored records
 * and behaviour under load. LoginTest owns the server and a default client; the other fixtures add
 * blocked hooks, registration helpers or a crowd of guessers. Server time is a manual clock, so
 * backoffs and turn waits end only when a test advances it or runs PassingTime beside its
 * requests. Changed settings and hooks are followed by a Restart, which also drops what the server
 * kept only in memory.
 */
#include <algorithm>
#include <deque>
#include <fstream>
#include <future>
#include <thread>

#include "engine/storage/Files.hpp"
#include "server/Store.hpp"
#include "server/testing/Play.hpp"

namespace server {
namespace {

/// Moves the manual clock while the test waits for an answer.
class PassingTime {
 public:
  // Adds 0.1 s about every 5 ms, so server time runs roughly twenty times as fast as real time:
  // the four-second wait in TakeTurn ends after some 200 ms. The clock must outlive this object.
  explicit PassingTime(engine::Clock& clock)
      : thread_([&clock](const std::stop_token& stop) {
          while (!stop.stop_requested()) {
            clock.Advance(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
          }
        }) {}

 private:
  // Its destructor requests a stop and joins, so the clock stands still again after the scope.
  std::jthread thread_;
};

struct LoginTest : testing::Test {
  TestServer server;
  TestClient client{server.Port()};

  // The restart cuts connections. Only the default client is connected again; a test must
  // reconnect its other clients itself.
  void Restart() {
    server.Restart();
    client.Connect(server.Port());
  }
  /// How many get no check of their password.
  std::ptrdiff_t CountRefused(std::deque<TestClient>& guessers) {
    const PassingTime time(server.clock);
    return std::ranges::count_if(guessers, [](TestClient& guesser) {
      Login_Server2Client response;
      EXPECT_TRUE(guesser.WaitFor(ELogin_Server2Client) && response.ParseFromString(guesser.frame.body));
      return response.errormessage() == ServerBusy().what();
    });
  }
  static records::KickoutReason ReasonOf(const Frame& frame) {
    KickOut_Server2Client push;
    push.ParseFromString(frame.body);
    return push.kickoutreason();
  }
};

TEST_F(LoginTest, SendsTheWholeRecord) {
  ASSERT_TRUE(client.Play());
  const records::PlayerData& player = client.player;
  EXPECT_EQ(player.id(), 1u);
  const google::protobuf::Descriptor& type = *player.GetDescriptor();
  // HasField accepts only singular fields, so a repeated field added directly to PlayerData would
  // need its own check.
  for (int i = 0; i < type.field_count(); ++i)
    EXPECT_TRUE(player.GetReflection()->HasField(player, type.field(i))) << type.field(i)->name();
  EXPECT_EQ(player.basicdata().nickname(), "Player0001");
  EXPECT_EQ(player.basicdata().cash(), server.settings.startCash);
  EXPECT_EQ(player.basicdata().registertimestamp(), TestServer::kStart / 1000);
  EXPECT_EQ(player.playervehicledata().ownedvehicleinfomap().infomap(0).key(), 1001);
  EXPECT_EQ(player.checkindata().continuouscheckingroupid(), 1);
  EXPECT_EQ(player.checkindata().totalcheckingroupid(), 1);
}

TEST_F(LoginTest, ChecksPasswordAndNameForEachLoginType) {
  struct Case {
    records::LoginType kind;
    const char* name;
    const char* password;
    records::CommandResult result;
  };
  // The order matters: the first entry creates the guest account, the second finds it and the
  // third fails on its password. A name that is only the suffix fails IsValidName; the
  // unregistered mail address passes it but has no account.
  const Case kCases[] = {
      {records::Guest, "a@guest.tessavin", "a", records::Success},
      {records::Guest, "a@guest.tessavin", "a", records::Success},
      {records::Guest, "a@guest.tessavin", "b", records::Error},
      {records::Account, "a@guest.tessavin", "a", records::Error},  // a guest's name with another login type
      {records::Guest, "a@tessavin.example", "a", records::Error},
      {records::Guest, "@guest.tessavin", "a", records::Error},
      {records::Account, "a@tessavin.example", "a", records::Error},
      {records::NeverLogin, "a@tessavin.example", "a", records::Error},
      {records::Facebook, "a@social.tessavin", "a", records::Error},
      {records::Guest, "a@social.tessavin", "a", records::Error},
      {records::AppleID, "a", "a", records::Error},
  };
  // The backoff grows per name: the guest's wrong password costs 250 << 1 = 500 ms, and the wrong
  // login type after it, with the same name, 1000 ms.
  const PassingTime time(server.clock);  // for the backoff of the rejections
  for (const Case& testCase : kCases)
    EXPECT_EQ(client.Login(testCase.kind, testCase.name, testCase.password), testCase.result) << testCase.name;
}

TEST_F(LoginTest, GuessingOverManyConnectionsIsNoFaster) {
  ASSERT_TRUE(client.Play());
  Restart();  // forgets which passwords were checked
  Login_Client2Server guess;
  guess.set_logintype(records::Guest);
  guess.set_account("device@guest.tessavin");
  guess.set_passwordmd5(PasswordDigest("guess"));
  std::deque<TestClient> crowd;
  // All 60 come from host 1 with the same name and no device ID, so GuesserOf gives them one
  // shared count of turns.
  for (int i = 0; i < 60; ++i) crowd.emplace_back(server.Port(), "device", 1).Send(guess);

  // The clock stands still here, as PassingTime starts only in CountRefused, so the owner must get
  // a turn at once from the count of its own address.
  EXPECT_TRUE(client.Play());  // from another address
  // At most six get a check. The queue holds 100 tries, so the others are refused because their
  // four seconds run out, not because they are crowded out.
  EXPECT_GE(CountRefused(crowd), 60 - 6);
}

TEST_F(LoginTest, SocialNetworkMustConfirmTheUser) {
  server.hooks.findSocialUser = [](const std::string& token) -> std::optional<std::string> {
    if (token == "token of 123") return "123";
    return {};
  };
  Restart();
  client.platform.set_facebookaccesstoken("token of 123");
  client.platform.set_facebooknickname("Ada \x01 Lovelace, who has a very long name");
  EXPECT_EQ(client.Login(records::Facebook, "456@social.tessavin", "456"), records::Error);
  EXPECT_EQ(client.Login(records::Facebook, "123@social.tessavin", "123"), records::Success);
  ASSERT_EQ(client.EnterGame(), records::Success);
  // The control character is dropped, which leaves two spaces, and the rest is cut to 32
  // characters.
  EXPECT_EQ(client.player.basicdata().nickname(), "Ada  Lovelace, who has a very lo");
  EXPECT_EQ(client.player.platformdata().facebookuserid(), "123");
  EXPECT_EQ(client.player.platformdata().facebookaccesstoken(), "");
  TestClient thief(server.Port(), "thief");
  EXPECT_EQ(thief.Login(records::Facebook, "123@social.tessavin", "123"), records::Error);
}

TEST_F(LoginTest, OldAppsMustUpdate) {
  server.settings.minAndroidVersion = "1.2";
  Restart();
  EXPECT_EQ(client.LoginAsGuest(), records::NeedUpdatePackage);
  Login_Server2Client response;
  response.ParseFromString(client.frame.body);
  // Login fills in the server info before it checks the version, so a refused client learns which
  // one it needs. The user ID is set later and stays 0.
  EXPECT_EQ(response.serverinfo().minloginandroidversion(), "1.2");
  EXPECT_EQ(response.userid(), 0u);
  // The parts compare as numbers, so 1.10 is newer than 1.2. Text that isn't a version parses to
  // nullopt, which compares lowest and so counts as old.
  for (const auto& [version, isOld] :
       {std::pair("1.2", false), {"1.10", false}, {"1.1.9", true}, {"", true}, {"new", true}}) {
    client.platform.set_bundleversion(version);
    EXPECT_EQ(client.LoginAsGuest(), isOld ? records::NeedUpdatePackage : records::Success) << version;
  }
}

TEST_F(LoginTest, OneDeviceAtATime) {
  ASSERT_TRUE(client.Play());
  TestClient again(server.Port());  // the same device, which may run two games
  ASSERT_TRUE(again.Play());
  ASSERT_TRUE(client.WaitFor(EKickOut_Server2Client));
  EXPECT_EQ(ReasonOf(client.frame), records::MultiLogin);
  EXPECT_TRUE(client.IsClosed());

  TestClient phone(server.Port());
  phone.platform.set_deviceid("phone");
  EXPECT_EQ(phone.Login(records::Guest, "device@guest.tessavin", "device"), records::AccountLoginInAtOtherDevice);
  // Login only reports the other device and leaves its game running, so the answer stays the same.
  // The session is logged in despite this result, so EnterGame can take over.
  EXPECT_EQ(phone.Login(records::Guest, "device@guest.tessavin", "device"), records::AccountLoginInAtOtherDevice);
  ASSERT_EQ(phone.EnterGame(), records::Success);
  ASSERT_TRUE(again.WaitFor(EKickOut_Server2Client));
  EXPECT_EQ(ReasonOf(again.frame), records::MultiLogin);
  EXPECT_TRUE(again.IsClosed());
}

TEST_F(LoginTest, EnterGameRequiresTheLoggedInUser) {
  ASSERT_TRUE(client.Play());
  TestClient thief(server.Port(), "thief");
  EnterGame_Client2Server enter;
  enter.set_userid(1);
  EXPECT_EQ(thief.Ask<EnterGame_Server2Client>(enter).commandresult(), records::Error);
  ASSERT_EQ(thief.LoginAsGuest(), records::Success);
  EXPECT_EQ(thief.Ask<EnterGame_Server2Client>(enter).commandresult(), records::Error);
  EXPECT_EQ(thief.Ask<CheckIn_Server2Client>(CheckIn_Client2Server()).commandresult(), records::Error);
  EXPECT_EQ(thief.EnterGame(), records::Success);
  EXPECT_EQ(thief.player.id(), 2u);
}

TEST_F(LoginTest, PlayTimeIsTheSumOfEarlierSessions) {
  ASSERT_TRUE(client.Play());
  server.clock.Advance(100);
  client.Close();
  server.Restart();  // ends the session in any case
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  // LeaveGame stores the 100 seconds as uncounted; the next EnterGame adds them to the total and
  // resets them. The total thus covers finished sessions only, and becomes 100 + 50 = 150 below.
  EXPECT_EQ(client.player.playerinfodata().totalgameplaytime(), 100);
  server.clock.Advance(50);
  PlayTest::ExpectInSync(client);
  Restart();
  ASSERT_TRUE(client.Play());
  EXPECT_EQ(client.player.playerinfodata().totalgameplaytime(), 150);
}

TEST_F(LoginTest, StorageDoesNotRevealAGuestsPassword) {
  const std::string deviceID = "0123456789abcdef";
  TestClient guest(server.Port(), deviceID);
  ASSERT_TRUE(guest.Play());
  const auto user = static_cast<int64_t>(guest.player.id());
  server.server.reset();
  {  // an older server stored the device ID in three places
    Store store(server.settings.data, false);
    StoredPlayer player = store.FindPlayer(user).value();
    player.mutable_data()->mutable_platformdata()->set_deviceid(deviceID);
    store.PutPlayer(user, player.SerializeAsString());
  }
  {
    // Rebuilds the older schema, with plain names, a device column and no salt. The lower
    // user_version marks it as old, so that the next start converts it.
    Database old(server.settings.data + "/players.sqlite");
    old.Run("DROP TABLE guest_salt");
    old.Run("ALTER TABLE accounts ADD COLUMN device TEXT");
    old.Run("UPDATE accounts SET name = ?, device = ? WHERE user = ?", deviceID + "@guest.tessavin", deviceID, user);
    old.Run("PRAGMA user_version = 1");
  }
  const auto isRevealed = [&] {
    std::string all;
    for (const auto& file : std::filesystem::directory_iterator(server.settings.data))
      all += engine::ReadFile(file.path()).value_or("");
    return all.find(deviceID) != all.npos || all.find(PasswordDigest(deviceID)) != all.npos;
  };
  // Shows that the search can find the ID; otherwise the later EXPECT_FALSE would prove nothing.
  EXPECT_TRUE(isRevealed());

  Restart();
  guest.Connect(server.Port());
  ASSERT_TRUE(guest.Play());
  // The same number means that the login found the converted account; a failed lookup would have
  // created a new guest.
  EXPECT_EQ(guest.player.id(), static_cast<uint64_t>(user));
  EXPECT_FALSE(isRevealed());
  DeleteAccount_Client2Server request;
  request.set_account(deviceID + "@guest.tessavin");
  EXPECT_EQ(guest.Ask<DeleteAccount_Server2Client>(request).commandresult(), records::Success);
}

TEST_F(LoginTest, CorruptRecordsAreLeftUntouched) {
  ASSERT_TRUE(client.Play());
  // Empty data is the harder case: it parses as a valid protobuf message with default values, yet
  // must count as damaged.
  for (const std::string damaged : {"\xFF damaged", ""}) {
    server.server.reset();
    Store(server.settings.data, false).PutPlayer(1, damaged);
    Restart();
    EXPECT_EQ(client.LoginAsGuest(), records::Error);
    Login_Server2Client response;
    response.ParseFromString(client.frame.body);
    EXPECT_THAT(response.errormessage(), testing::HasSubstr("damaged"));
    server.server.reset();
    // A marker that differs from both records, so that a FindPlayer that writes nothing is
    // noticed.
    std::string kept = "nothing";
    Store(server.settings.data, false).FindPlayer(1, &kept);
    EXPECT_EQ(kept, damaged);
  }
}

TEST_F(LoginTest, PlatformDataIsTruncated) {
  client.platform.set_devicemodel(std::string(1000, 'x'));
  client.platform.GetReflection()
      ->MutableUnknownFields(&client.platform)
      ->AddLengthDelimited(999, std::string(60'000, 'x'));
  ASSERT_TRUE(client.Play());
  EXPECT_LT(client.player.platformdata().ByteSizeLong(), 200u);
}

TEST_F(LoginTest, NewGuestsNeedAPasswordDigest) {
  Login_Client2Server request;
  request.set_logintype(records::Guest);
  request.set_account("a@guest.tessavin");
  EXPECT_EQ(client.Ask<Login_Server2Client>(request).commandresult(), records::Error);
}

/// A server whose external programs hang until `release` is set.
struct OverloadTest : LoginTest {
  // If an assertion ends a test early, this promise is destroyed before the server in the base
  // class. That makes the future ready with an error, so the blocked hooks return and don't hold
  // up the shutdown.
  std::promise<void> release;
  std::deque<TestClient> crowd;

  void SetUp() override {
    const std::shared_future<void> released = release.get_future();
    server.hooks.findSocialUser = [released](const std::string& token) {
      if (token == "slow") released.wait();
      return "123";
    };
    server.hooks.sendCheckCode = [released](const std::string&, const std::string&) {
      released.wait();
      return true;
    };
    Restart();
    // Creates both accounts before the load begins, so that the queued social logins need no
    // password hashing.
    ASSERT_TRUE(client.Play());
    ASSERT_EQ(SocialLogin(0), records::Success);
  }
  records::CommandResult SocialLogin(int host) {
    return TestClient(server.Port(), "device", host).Login(records::Facebook, "123@social.tessavin", "");
  }
  /// Sends a request from a new connection without waiting for the response.
  void Queue(const google::protobuf::Message& request, int host) {
    crowd.emplace_back(server.Port(), "device", host).Send(request);
    client.Ask<SyncServerTime_Server2Client>(SyncServerTime_Client2Server());  // lets the server catch up
  }
  void QueueSlowLogin(int host) {
    Login_Client2Server request;
    request.set_logintype(records::Facebook);
    request.set_account("123@social.tessavin");
    request.mutable_platformdata()->set_facebookaccesstoken("slow");
    Queue(request, host);
  }
  /// Lets the queued requests finish and returns how many of them were rejected.
  int CountRejections() {
    // A promise can be set only once, so a test may call this method only once.
    release.set_value();
    int rejections = 0;
    for (TestClient& waiting : crowd) {
      // Used for responses of other types too: only commandresult is read, which relies on their
      // sharing that field's number.
      ServerConfigChanged_Server2Client header;
      EXPECT_TRUE(waiting.Receive(60'000) && header.ParseFromString(waiting.frame.body));
      rejections += header.commandresult() != records::Success;
    }
    return rejections;
  }
};

TEST_F(OverloadTest, ACrowdFromManyAddressesIsQueuedAndBlocksNobodyElse) {
  for (int host = 1; host <= 200; ++host) QueueSlowLogin(host);

  // This player's password is cached, and the new guest's must be hashed. Neither waits for the
  // 200 stuck logins, because token checks have their own pool.
  EXPECT_TRUE(TestClient(server.Port()).Play());
  EXPECT_TRUE(TestClient(server.Port(), "new guest").Play());
  EXPECT_EQ(CountRejections(), 0);
}

TEST_F(OverloadTest, OneAddressGetsOnlyItsShareOfTheQueue) {
  for (int i = 0; i < 110; ++i) QueueSlowLogin(0);
  QueueSlowLogin(1);
  EXPECT_TRUE(TestClient(server.Port()).Play());  // a cached password needs no place in a queue
  // An address may have 100 unfinished jobs, so ten of the 110 are rejected. The login from host 1
  // still finds a place.
  EXPECT_EQ(CountRejections(), 110 - 100);
}

TEST_F(OverloadTest, ASlowMailProgramDoesNotStallLogins) {
  Register_Client2Server request;
  request.set_registertype(records::Account);
  request.set_passwordmd5(PasswordDigest("secret"));
  for (int i = 0; i < 12; ++i) {
    request.set_account(std::to_string(i) + "@tessavin.example");
    Queue(request, 0);
  }
  EXPECT_TRUE(TestClient(server.Port(), "new guest").Play());
  // The guest above needs the pool for hashing and this login the pool for tokens, so hanging mail
  // programs must occupy neither.
  EXPECT_EQ(SocialLogin(0), records::Success);
  EXPECT_EQ(CountRejections(), 0);
}

struct RegistrationTest : LoginTest {
  static constexpr const char* kName = "ada@tessavin.example";

  records::CommandResult Register(const std::string& name, const std::string& password = "secret") {
    return client.Register(name, password);
  }
  records::CommandResult Confirm(const std::string& code, const std::string& password = "secret") {
    return client.Confirm(kName, password, code);
  }
  records::CommandResult Resend() {
    ResendCheckCode_Client2Server request;
    request.set_account(kName);
    return client.Ask<ResendCheckCode_Server2Client>(request).commandresult();
  }
};

TEST_F(RegistrationTest, NeedsTheCheckCode) {
  EXPECT_EQ(Resend(), records::Error);
  ASSERT_EQ(Register(kName), records::Success);
  EXPECT_THAT(server.CheckCodeOf(kName), testing::MatchesRegex("[0-9]{6}"));
  EXPECT_EQ(Confirm("none"), records::Error);
  EXPECT_EQ(Confirm(server.CheckCodeOf(kName), "other"), records::Error);
  Restart();  // a pending registration survives a restart
  EXPECT_EQ(Confirm(server.CheckCodeOf(kName)), records::Success);
  EXPECT_EQ(Confirm(server.CheckCodeOf(kName)), records::Error);
  EXPECT_EQ(client.Login(records::Account, kName, "secret"), records::Success);
  EXPECT_EQ(client.EnterGame(), records::Success);
  TestClient late(server.Port());
  client.Connect(server.Port());
  EXPECT_EQ(Register(kName), records::Error);  // taken
}

TEST_F(RegistrationTest, CodesExpireByTimeAndTries) {
  ASSERT_EQ(Register(kName), records::Success);
  const std::string first = server.CheckCodeOf(kName);
  EXPECT_EQ(Resend(), records::Error);  // too soon
  server.clock.Advance(50);
  EXPECT_EQ(Resend(), records::Success);
  // Seven characters can't match, even if the second code happens to equal the first.
  EXPECT_EQ(Confirm(first + "0"), records::Error);
  for (int i = 0; i < 5; ++i) EXPECT_EQ(Confirm("x"), records::Error);
  EXPECT_EQ(Confirm(server.CheckCodeOf(kName)), records::Error);
  server.clock.Advance(50);
  EXPECT_EQ(Resend(), records::Success);
  server.clock.Advance(600);
  EXPECT_EQ(Confirm(server.CheckCodeOf(kName)), records::Error);
  EXPECT_EQ(Register(kName), records::Success);
  EXPECT_EQ(Confirm(server.CheckCodeOf(kName)), records::Success);
}

TEST_F(RegistrationTest, RegisteringAgainDoesNotResetTries) {
  ASSERT_EQ(Register(kName), records::Success);
  Register_Client2Server again;
  again.set_registertype(records::Account);
  again.set_account(kName);
  again.set_passwordmd5(PasswordDigest("secret"));
  TestClient helper(server.Port());
  helper.Send(again);  // the guesses come while its password is hashed
  for (int i = 0; i < 5; ++i) EXPECT_EQ(Confirm("x"), records::Error);
  // The second registration must be finished before the right code is tried, or the test wouldn't
  // show that it leaves the used tries alone.
  ASSERT_TRUE(helper.WaitFor(ERegister_Server2Client));
  EXPECT_EQ(Confirm(server.CheckCodeOf(kName)), records::Error);
}

TEST_F(RegistrationTest, AStrangerCantSpoilAPendingRegistration) {
  ASSERT_EQ(Register(kName), records::Success);
  const std::string code = server.CheckCodeOf(kName);
  Register(kName, "stranger");
  server.clock.Advance(50);
  Register(kName, "stranger");
  server.clock.Advance(50);
  Resend();
  // Only 100 of the code's 600 seconds have passed, and it must still belong to the first
  // password.
  ASSERT_EQ(Confirm(code), records::Success);
  EXPECT_EQ(client.Login(records::Account, kName, "secret"), records::Success);
}

/// A stranger behind the owner's address guesses at the name over many connections.
struct SameTunnelTest : RegistrationTest {
  std::deque<TestClient> crowd;

  void SetUp() override {
    ASSERT_EQ(Register(kName), records::Success);
    ASSERT_EQ(Confirm(server.CheckCodeOf(kName)), records::Success);
    ASSERT_EQ(client.Login(records::Account, kName, "secret"), records::Success);
    // It is EnterGame, not Login, that remembers the device, so without this step the owner's
    // device would be unknown.
    ASSERT_EQ(client.EnterGame(), records::Success);
    Restart();  // forgets which passwords were checked
    Connect(20);
    Guess();
  }
  void Connect(int count) {
    crowd.clear();
    for (int i = 0; i < count; ++i) crowd.emplace_back(server.Port());
  }
  static void SendLogin(TestClient& sender, const std::string& device, const std::string& password) {
    Login_Client2Server login;
    login.set_logintype(records::Account);
    login.set_account(kName);
    login.set_passwordmd5(PasswordDigest(password));
    login.mutable_platformdata()->set_deviceid(device);
    sender.Send(login);
  }
  void Guess() {
    // Each guess names a device unknown to the account, so GuesserOf counts them all under the
    // shared address.
    for (size_t i = 0; i < crowd.size(); ++i) SendLogin(crowd[i], "guess " + std::to_string(i), "guess");
  }
};

TEST_F(SameTunnelTest, TheOwnersKnownDeviceNeedNotWait) {
  // The known device has its own count, so its turn comes at once although the clock stands still
  // and the crowd is waiting.
  EXPECT_EQ(client.Login(records::Account, kName, "secret"), records::Success);
  EXPECT_GT(CountRefused(crowd), 10);
}

TEST_F(SameTunnelTest, TheOwnersNewDeviceGetsATurn) {
  // Guessers that get a check now have a wrong guess on their connection, which puts them behind
  // the owner's fresh one in the next round.
  CountRefused(crowd);
  Guess();
  const PassingTime time(server.clock);
  EXPECT_EQ(TestClient(server.Port(), "new device").Login(records::Account, kName, "secret"), records::Success);
}

/// The stranger connects anew for each guess, and always a moment before the owner. Two turns come while both wait.
TEST_F(SameTunnelTest, TheOwnersNewDeviceGetsATurnAlsoBehindNewConnections) {
  // With two turns for five waiting tries, the owner's chance is about 2/5 per round. All 60
  // rounds fail with a probability of 0.6^60, about 5e-14.
  constexpr int kManyTries = 60;
  const auto pass = [&](double seconds) {
    // The server polls every 20 ms, so it sees the present time before the jump. Without the pause
    // it could miss a step.
    std::this_thread::sleep_for(std::chrono::milliseconds(80));  // in which the server looks at the clock
    server.clock.Advance(seconds);
  };
  Login_Server2Client answer;
  pass(1);
  for (int i = 0; i < kManyTries && answer.userid() == 0; ++i) {
    Connect(4);
    Guess();
    pass(0.5);
    TestClient owner(server.Port());
    SendLogin(owner, "new device", "secret");
    // The steps add up to 5.5 seconds, more than the four for which TakeTurn waits, so the owner
    // gets an answer either way, a login or a refusal.
    for (const double seconds : {0.5, 2.0, 1.0, 0.5, 1.5}) pass(seconds);
    ASSERT_TRUE(owner.WaitFor(ELogin_Server2Client) && answer.ParseFromString(owner.frame.body));
  }
  EXPECT_NE(answer.userid(), 0u);
}

TEST_F(RegistrationTest, OneMailboxAndOneAddressGetOnlyAFewMails) {
  std::atomic<int> mails = 0;
  server.hooks.sendCheckCode = [&](const std::string&, const std::string&) { return ++mails > 0; };
  server.settings.maxMailsPerMailbox = 3;
  server.settings.maxMailsPerAddress = 12;
  Restart();
  const auto registerMany = [&](const std::string& name, const std::string& domain, int host) {
    mails = 0;
    for (int i = 0; i < 10; ++i)  // a connection may ask only a few times
      TestClient(server.Port(), "device", host).Register(name + std::to_string(i) + domain, "secret");
    return mails.load();
  };
  // What follows the plus sign doesn't make a new mailbox, so ten names share the limit of three.
  EXPECT_EQ(registerMany("ada+", "@tessavin.example", 0), 3);
  EXPECT_EQ(registerMany("ADA+x+", "@Tessavin.example", 1), 0);
  // The ten requests for ada, three mailed and seven refused, leave this address 12 - 10 = 2
  // mails.
  EXPECT_EQ(registerMany("eve", "@tessavin.example", 0), 2);  // its refused requests count as well
  EXPECT_EQ(registerMany("bob", "@tessavin.example", 1), 2);
  server.clock.Advance(600);
  EXPECT_EQ(registerMany("ada+", "@tessavin.example", 0), 3);
}

TEST_F(RegistrationTest, MailAddressesAreCaseInsensitive) {
  const std::string shouted = "ADA@TESSAVIN.example";
  ASSERT_EQ(Register(kName), records::Success);
  Register(shouted);
  EXPECT_EQ(server.CheckCodeOf(shouted), "");  // no second mail within the resend interval
  ASSERT_EQ(client.Confirm(shouted, "secret", server.CheckCodeOf(kName)), records::Success);
  ASSERT_EQ(Register("Ada@tessavin.example"), records::Error);
  ASSERT_EQ(client.Login(records::Account, shouted, "secret"), records::Success);
  ASSERT_EQ(client.EnterGame(), records::Success);
  DeleteAccount_Client2Server request;
  request.set_account(shouted);
  EXPECT_EQ(client.Ask<DeleteAccount_Server2Client>(request).commandresult(), records::Success);
}

TEST_F(RegistrationTest, RejectsInvalidNames) {
  // The two suffixes are reserved: IsValidName would refuse such names for an Account login. The
  // line break would end the mail's To line early.
  for (const std::string& name : {std::string(), std::string(65, 'x'), std::string("x@guest.tessavin"),
                                  std::string("x@social.tessavin"), std::string("a\nb")})
    EXPECT_EQ(Register(name), records::Error) << name;
}

TEST_F(RegistrationTest, SendsCodesThroughTheMailProgram) {
  const std::string program = server.settings.data + "/mail.sh";
  // Writes the number of arguments, the first one and the standard input to mail.sh.txt. The
  // temporary stream closes the script at the end of the statement, before the server runs it.
  std::ofstream(program) << "#!/bin/sh\n(echo \"$#: $1\"; cat) >\"$0.txt\"\n";
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  server.settings.mailCommand = program;
  server.hooks = ProgramHooks(server.settings);
  Restart();
  // The account is an argument of the mail program, which could take a leading hyphen for an
  // option and a comma for a separator.
  for (const char* name : {"ada", "-oQ@tessavin.example", "a@b@c", "a@b, c", "a;b@c", "@b", "a@"})
    EXPECT_EQ(Register(name), records::Error) << name;
  ASSERT_EQ(Register(kName), records::Success);
  std::ifstream file(program + ".txt");
  const std::string text(std::istreambuf_iterator<char>(file), {});
  EXPECT_THAT(text, testing::StartsWith("1: ada@tessavin.example\nTo: ada@tessavin.example\n"));
  // Skips the eight characters of the phrase to reach the six digits. The subject says "code for",
  // so it doesn't match.
  const size_t code = text.find("code is ") + 8;
  EXPECT_EQ(Confirm(text.substr(code, 6)), records::Success);

  // Exits with a failure status, which must reach the registration as an empty result of
  // RunProgram.
  server.settings.mailCommand = "/bin/false";
  server.hooks = ProgramHooks(server.settings);
  Restart();
  EXPECT_EQ(Register("eve@tessavin.example"), records::Error);
}

}  // namespace
}  // namespace server
