#include "server/testing/Play.hpp"

namespace server {
namespace {

CloudSave_Client2Server Save(const std::string& key, const std::string& value) {
  CloudSave_Client2Server save;
  save.set_key(key);
  save.set_valuetype(records::String);
  save.set_valuestring(value);
  return save;
}

struct RequestLimitsTest : PlayTest {
  static constexpr int kLimit = 60;  // so one a second, after the first ones

  void RestartWith(int Settings::*limit) {
    server.settings.*limit = kLimit;
    server.Restart();
    client.Connect(server.Port());
    ASSERT_TRUE(client.Play());
  }
  /// Sends requests without waiting for answers.
  static void Flood(TestClient& player, int count = 3 * kLimit) {
    for (int i = 0; i < count; ++i) player.Send(Save("Count", std::to_string(i)));
  }
  /// Expects exactly so many answers, while another player is answered at once.
  void ExpectAnswers(TestClient& player, int count) {
    for (int i = 0; i < count; ++i) ASSERT_TRUE(player.WaitFor(ECloudSave_Server2Client)) << i;
    for (int i = 0; i < 10; ++i)
      EXPECT_EQ(client.Ask<CloudSave_Server2Client>(Save("Count", "1")).commandresult(), records::Success);
    constexpr int kSeveralTriesMs = 300;
    EXPECT_FALSE(player.Receive(kSeveralTriesMs));
    EXPECT_TRUE(player.IsConnected());
  }
};

/// Also where several actions a millisecond are allowed.
TEST(RateLimiter, AllowsAsManyActionsAgainAsTimeHasPassed) {
  for (const int64_t limit : {7, 600, 45'000, 600'000}) {
    auto limiter = RateLimiter<int>::PerMinute(limit);
    const auto countAllowed = [&](int64_t nowMs) {
      int64_t count = 0;
      while (count <= limit && limiter.TryTake(0, nowMs)) ++count;
      return count;
    };
    EXPECT_EQ(countAllowed(0), limit);
    EXPECT_NEAR(static_cast<double>(countAllowed(30'000)), limit / 2.0, 1 + 0.01 * limit);
    EXPECT_EQ(countAllowed(120'000), limit);
  }
}

TEST_F(RequestLimitsTest, WhoeverAsksWithoutPauseIsHeldBack) {
  RestartWith(&Settings::maxRequestsPerPlayer);
  TestClient flooder(server.Port(), "flooder");
  ASSERT_TRUE(flooder.Play());
  Flood(flooder, kLimit - 1);  // entering the game was one, too
  ExpectAnswers(flooder, kLimit - 1);
  flooder.Connect(server.Port());  // doesn't help
  ASSERT_EQ(flooder.LoginAsGuest(), records::Success);
  server.clock.Advance(3);
  ASSERT_EQ(flooder.EnterGame(), records::Success);
  Flood(flooder);
  ExpectAnswers(flooder, 2);
  server.clock.Advance(5);
  ExpectAnswers(flooder, 5);
}

TEST_F(RequestLimitsTest, WhoeverLeavesWaitsNoLonger) {
  RestartWith(&Settings::maxRequestsPerPlayer);
  constexpr int kMoreThanAReceiveBuffer = 10'000;
  for (const int count : {2 * kLimit, kMoreThanAReceiveBuffer}) {
    const std::string name = std::to_string(count);
    TestClient flooder(server.Port(), name);
    ASSERT_TRUE(flooder.Play());
    Flood(flooder, count);
    for (int i = 1; i < kLimit && flooder.WaitFor(ECloudSave_Server2Client); ++i) {
    }
    flooder.Close();
    bool hasLeft = false;  // or else another device is told that the account is in the game
    for (int i = 0; i < 100 && !hasLeft; ++i) {
      hasLeft =
          TestClient(server.Port(), "phone").Login(records::Guest, name + "@guest.tessavin", name) == records::Success;
      client.Receive(10);
    }
    EXPECT_TRUE(hasLeft) << count;
  }
}

TEST_F(RequestLimitsTest, TheGuestsOfOneAddressShareItsLimit) {
  RestartWith(&Settings::maxRequestsPerAddress);
  TestClient first(server.Port(), "first", 1);
  TestClient second(server.Port(), "second", 1);
  for (TestClient* guest : {&first, &second}) ASSERT_TRUE(guest->Play());
  Flood(first);
  ExpectAnswers(first, kLimit - 4);
  second.Send(Save("Count", "1"));
  ExpectAnswers(second, 0);
}

TEST_F(RequestLimitsTest, ASmallSaveDoesntRewriteAWholeRecord) {
  constexpr int kSaves = 50;
  constexpr int kPageBytes = 4096;
  server.Restart();  // empties the write-ahead log
  client.Connect(server.Port());
  ASSERT_TRUE(client.Play());
  for (const char* key : {"a", "b", "c"}) client.Ask<CloudSave_Server2Client>(Save(key, std::string(3900, 'x')));
  const auto pagesPerSave = [&](auto value) {
    const std::string log = server.settings.data + "/players.sqlite-wal";
    const auto before = std::filesystem::file_size(log);
    for (int i = 0; i < kSaves; ++i)
      EXPECT_EQ(client.Ask<CloudSave_Server2Client>(Save("Count", value(i))).commandresult(), records::Success);
    return static_cast<double>(std::filesystem::file_size(log) - before) / kPageBytes / kSaves;
  };
  EXPECT_LT(pagesPerSave([](int i) { return std::to_string(100 + i); }), 1.5);
  EXPECT_LT(pagesPerSave([](int i) { return std::string(i % 20, 'x'); }), 2.5);
}

}  // namespace
}  // namespace server
