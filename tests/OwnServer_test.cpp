// The embedded server, seen from a client.
#include "engine/storage/Files.hpp"
#include "framework/net/LocalServer.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "server/testing/TestClient.hpp"
#include "server/testing/TestServer.hpp"
#include "tests/GameRun.hpp"

namespace {

using namespace protocol;
using server::TestClient;

class OwnServer : public tests::GameRun, public framework::MessageTarget {
 protected:
  int Port() { return host->GetWorld().Get<framework::LocalServer>().Port(); }

  /// The text of the warning that another thread has asked for.
  std::string Warning() {
    framework::Listen<&OwnServer::OnWarning>("PopupWarningPanel_Open", this);
    host->GetWorld().Get<engine::MainQueue>().Run();
    return warning_;
  }

 private:
  void OnWarning(const framework::MessageParams& parameters) {
    warning_ = parameters.GetData<std::shared_ptr<const framework::PopupWarningInfo>>(0)->Content;
  }
  std::string warning_;
};

TEST_F(OwnServer, SharesTheGamesClockAndPersistsPlayers) {
  Start();
  TestClient client(Port());
  ASSERT_TRUE(client.Play());
  for (int day = 0; day < 2; ++day) {
    EXPECT_EQ(client.Ask<CheckIn_Server2Client>(CheckIn_Client2Server()).commandresult(), records::Success);
    EXPECT_EQ(client.Ask<CheckIn_Server2Client>(CheckIn_Client2Server()).commandresult(), records::Error);
    const int64_t before = framework::TimeUtils::GetNowTimestamp();
    ASSERT_TRUE(Play("skip days 1"));
    EXPECT_NEAR(framework::TimeUtils::GetNowTimestamp() - before, 86400, 1);
    client.Connect(Port());
    ASSERT_TRUE(client.Play());
  }
  EXPECT_EQ(client.Ask<GM_Server2Client>(GM_Client2Server()).errormessage(), "You aren't a game master.");

  game.reset();
  EXPECT_TRUE(client.IsClosed());
  sent.clear();
  Start();
  client.Connect(Port());
  ASSERT_TRUE(client.Play());
  EXPECT_EQ(client.player.checkindata().totalcheckindays(), 2);
  EXPECT_TRUE(std::filesystem::exists(folder / "server/players.sqlite"));
}

TEST_F(OwnServer, AcceptsTheRaceTimeOfAFastForwardedRun) {
  Start();
  TestClient client(Port());
  ASSERT_TRUE(client.Play());
  StartRace_Client2Server start;
  start.set_raceeventid(101);
  start.set_vehicleid(1001);
  FinishRace_Client2Server finish;
  finish.set_sequenceid(client.Ask<StartRace_Server2Client>(start).sequenceid());
  finish.set_raceresultrank(1);
  finish.set_raceresulttime(120);
  EXPECT_EQ(client.Ask<FinishRace_Server2Client>(finish).errormessage(), "This time isn't possible.");
  ASSERT_TRUE(Play("wait 120"));
  EXPECT_EQ(client.Ask<FinishRace_Server2Client>(finish).commandresult(), records::Success);
}

TEST_F(OwnServer, ShowsTheCheckCode) {
  Start();
  TestClient client(Port());
  ASSERT_EQ(client.Register("ada", "secret"), records::Success);
  const std::string text = Warning();
  ASSERT_THAT(text, testing::MatchesRegex("Your check code is [0-9]{6}\\."));
  EXPECT_EQ(client.Confirm("ada", "secret", text.substr(text.size() - 7, 6)), records::Success);
  EXPECT_EQ(client.Login(records::Account, "ada", "secret"), records::Success);
}

TEST_F(OwnServer, TakesAnotherPortWhenItsOwnIsTaken) {
  const server::TestServer other;
  engine::WriteFile(folder / "server/settings.yaml", "startCash: 7\nport: " + std::to_string(other.Port()));
  Start();
  EXPECT_NE(Port(), other.Port());
  TestClient client(Port());
  ASSERT_TRUE(client.Play());
  EXPECT_EQ(client.player.basicdata().cash(), 7);
}

TEST_F(OwnServer, TellsThePlayerWhenItCantRun) {
  engine::WriteFile(folder / "server/players.sqlite", std::string(5000, 'x'));
  Start();
  EXPECT_EQ(Port(), 0);
  EXPECT_THAT(Warning(), testing::StartsWith("Your saved game can't be opened"));
}

}  // namespace
