/*
 * Runs the server as a separate process and checks what a player or an administrator sees of it.
 * Some tests start it through ServerProcess and talk to its port with TestClient; the others hand
 * bash a command line with the packaged program and judge its exit status or output. Servers
 * started one after another in a test share the fixture's folder, so whatever one has stored is
 * there for the next. Several tests depend on the order in which processes, threads and pipe ends
 * go away, so the order of declarations matters.
 */
#include <fcntl.h>

#include <deque>
#include <fstream>
#include <latch>
#include <thread>

#include "engine/core/Random.hpp"
#include "engine/core/RunProgram.hpp"
#include "engine/storage/Files.hpp"
#include "server/testing/Play.hpp"
#include "server/testing/ServerProcess.hpp"
#include "tables/Files.hpp"

// End-to-end tests of tessavin-server with the shipped tables.
namespace server {
namespace {

// The process ID keeps test programs that run at the same time apart, but the tests within one
// program get the same path. The destructor therefore has to empty it, or the next test would find
// old players. It runs after the locals of the test body are gone, so a ServerProcess there has
// already been destroyed.
struct ProgramTest : testing::Test {
  const std::filesystem::path folder = testing::TempDir() + "tessavin-server-" + std::to_string(getpid());
  ~ProgramTest() override { std::filesystem::remove_all(folder); }
};

// Returns the first match in table order, as a reference that mustn't outlive `tables`. Without a
// match it throws, which fails the test at once, so callers needn't check for null.
template <class Row, class Predicate>
const Row& FirstRow(const tables::TableSet& tables, Predicate predicate) {
  for (const Row& row : tables.Of<Row>().List())
    if (predicate(row)) return row;
  throw std::runtime_error("the tables have no such " + Row::descriptor()->name());
}

TEST_F(ProgramTest, PlaysAWholeSession) {
  std::string errorMessage;
  const auto tables = tables::LoadTables(tables::FilesIn(engine::PackagedFolder() / "Data"), errorMessage);
  ASSERT_TRUE(tables) << errorMessage;
  std::filesystem::create_directories(folder);
  const std::filesystem::path program = folder / "mail.sh";
  // Stands in for a mail program: it writes its input to a file beside itself, mail.sh.txt, where
  // the test finds the confirmation code. The temporary stream is closed at the end of the
  // statement, so the script is complete before the server runs it.
  std::ofstream(program) << "#!/bin/sh\ncat >\"$0.txt\"\n";
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  // The large balances keep the purchases below from failing for lack of money. The race is
  // finished right after its start, hence the last option.
  ServerProcess server(folder, {"--mailCommand", program, "--startCash", "5000000", "--startCoin", "100000",
                                "--refuseShortRaces", "false"});
  TestClient ada(server.Port(), "ada");
  TestClient eve(server.Port(), "eve");
  // Checks a response and then that the client's copy of the player agrees with the server's. It
  // returns the response because some steps need a field of it.
  const auto done = [&](TestClient& player, auto response) {
    EXPECT_EQ(response.commandresult(), records::Success) << response.GetTypeName() << ": " << response.errormessage();
    PlayTest::ExpectInSync(player);
    return response;
  };

  const std::string account = "ada@tessavin.example";
  ASSERT_EQ(ada.Register(account, "secret"), records::Success);
  const std::string text = engine::ReadFile(program.string() + ".txt").value_or("");
  // The code is the six characters after "code is ", which is 8 characters long.
  ASSERT_EQ(ada.Confirm(account, "secret", text.substr(text.find("code is ") + 8, 6)), records::Success);
  ASSERT_EQ(ada.Login(records::Account, account, "secret"), records::Success);
  ASSERT_EQ(ada.EnterGame(), records::Success);
  ASSERT_TRUE(eve.Play());

  const int car = ada.player.playervehicledata().ownedvehicleinfomap().infomap(0).key();
  const int carClass = tables->Of<records::VehicleConfig>().GetConfigByID(car)->vehicleclass();
  // The race must be open to a new player with the car they already own. An event without a
  // vehicle ID or class, that is with 0, doesn't restrict it.
  const auto& event = FirstRow<records::RaceEventConfig>(*tables, [&](const auto& row) {
    return row.unlockstage() <= 1 && !row.specificvehicleid() &&
           (!row.vehicleclass() || row.vehicleclass() == carClass);
  });
  StartRace_Client2Server start;
  start.set_raceeventid(event.id());
  start.set_vehicleid(car);
  FinishRace_Client2Server finish;
  // Finishing must name the race that was started, so the sequence ID comes from the answer to the
  // start.
  finish.set_sequenceid(done(ada, ada.Ask<StartRace_Server2Client>(start)).sequenceid());
  finish.set_raceresulttime(4);
  finish.set_raceresultrank(1);
  finish.set_averagespeed(400);
  const int64_t cash = ada.player.basicdata().cash();
  done(ada, ada.Ask<FinishRace_Server2Client>(finish));
  EXPECT_GT(ada.player.basicdata().cash(), cash);

  ConsumeItem_Client2Server purchase;
  purchase.set_consumemoduletype(static_cast<int>(records::ConsumeModuleType::StoreItem));
  purchase.set_associatedconfigid(FirstRow<records::StoreConfig>(*tables, [](const auto& row) {
                                    return row.consumeitemid() == records::Cash || row.consumeitemid() == records::Coin;
                                  }).id());
  done(ada, ada.Ask<ConsumeItem_Server2Client>(purchase));
  // Stock parts and parts for other cars are refused, so the row must be an extra part for the
  // player's own car. It is bought first, since only owned parts can be installed.
  const auto& part = FirstRow<records::VehicleUpgradeConfig>(*tables, [&](const auto& row) {
    return row.vehicleid() == car && !row.isstock() && row.consumeitemid() == records::Cash;
  });
  purchase.set_consumemoduletype(static_cast<int>(records::ConsumeModuleType::VehicleUpgrade));
  purchase.set_associatedconfigid(part.id());
  done(ada, ada.Ask<ConsumeItem_Server2Client>(purchase));
  VehicleUpgrade_Client2Server upgrade;
  upgrade.set_vehicleupgradeconfigid(part.id());
  done(ada, ada.Ask<VehicleUpgrade_Server2Client>(upgrade));

  done(ada, ada.Ask<GetCheckInGroupID_Server2Client>(GetCheckInGroupID_Client2Server()));
  done(ada, ada.Ask<CheckIn_Server2Client>(CheckIn_Client2Server()));
  Spin_Client2Server spin;
  spin.set_groupid(tables->Of<records::SpinConfig>().FirstConfig()->group());
  spin.set_spinbetid(tables->Of<records::SpinBetConfig>().FirstConfig()->id());
  done(ada, ada.Ask<Spin_Server2Client>(spin));

  FriendRequest_Client2Server request;
  request.mutable_requestinfo()->set_touserid(eve.player.id());
  done(ada, ada.Ask<FriendRequest_Server2Client>(request));
  // Eve can only confirm a request that has reached her, and Ada can only chat once the friendship
  // exists. Waiting for each push keeps the two connections in step.
  ASSERT_TRUE(eve.WaitFor(EFriendRequest_Server2Client));
  request.mutable_requestinfo()->set_touserid(ada.player.id());
  request.mutable_requestinfo()->set_requesttype(records::ConfirmAddRequest);
  request.mutable_requestinfo()->set_isagree(true);
  done(eve, eve.Ask<FriendRequest_Server2Client>(request));
  ASSERT_TRUE(ada.WaitFor(EFriendRequest_Server2Client));
  FriendChat_Client2Server chat;
  chat.mutable_chatinfo()->set_touserid(eve.player.id());
  chat.mutable_chatinfo()->set_chatcontent("hello");
  done(ada, ada.Ask<FriendChat_Server2Client>(chat));
  EXPECT_TRUE(eve.WaitFor(EFriendChat_Server2Client));
}

TEST_F(ProgramTest, OutlivesTheReaderOfItsOutput) {
  const std::string program = engine::PackagedFolder().replace_filename("tessavin-server");
  // The pauses give `head` time to exit after the first line, so that later output meets a closed
  // pipe.
  const std::string commands = "(for i in 1 2 3; do echo players; sleep 0.2; done; echo stop)";
  const std::string server = R"("$0" --port 0 --data "$1" 2>&1)";
  // PIPESTATUS[1] is the exit status of the second command, the server. Without it bash would
  // report the status of `head`, and a server killed by SIGPIPE would go unnoticed.
  const std::string pipeline = commands + " | " + server + " | head -n 1; exit ${PIPESTATUS[1]}";
  EXPECT_TRUE(engine::RunProgram({"bash", "-c", pipeline, program, folder}, "", std::chrono::minutes(1)));
}

TEST_F(ProgramTest, ServesPlayersWhileNobodyReadsItsLog) {
  int log[2];
  // Nobody reads from this pipe, yet its reading end stays open until the server has stopped.
  // Closing it earlier would make writes fail instead of filling the pipe, which is a different
  // case.
  ASSERT_EQ(pipe2(log, O_CLOEXEC), 0);
  fcntl(log[1], F_SETPIPE_SZ, getpagesize());  // holds less than a hundred lines
  ServerProcess server(folder, {}, 0, log[1]);
  TestClient player(server.Port());
  EXPECT_TRUE(player.Play());
  for (int i = 0; i < 100 && !HasFailure(); ++i)
    EXPECT_EQ(player.Ask<GetCheckInGroupID_Server2Client>(GetCheckInGroupID_Client2Server()).commandresult(),
              records::Success);
  EXPECT_TRUE(server.Stop());
  for (const int end : log) close(end);
}

TEST_F(ProgramTest, GoesOnInTheBackgroundOfATerminal) {
  std::filesystem::create_directories(folder);
  const std::string program = engine::PackagedFolder().replace_filename("tessavin-server");
  // With `set -m` the background job gets its own process group, so reading from the terminal
  // raises SIGTTIN, which stops a process by default. A stopped server would leave the SIGTERM
  // from `kill` pending and never exit. The second pause gives it time to try reading.
  const std::string commands = R"(set -m
      "$PROGRAM" --port 0 --data "$DATA" >"$DATA/log" 2>&1 &
      until grep -q listening "$DATA/log"; do sleep 0.1; done
      sleep 0.2
      kill $!
      wait $!)";
  // `script` supplies the terminal, and --return passes on the status of the last command, `wait`,
  // which is the server's own. The paths travel as variables because the command is parsed by a
  // second shell.
  const std::string terminal = R"(PROGRAM=$0 DATA=$1 SHELL=/bin/sh script --quiet --return --command "$2" /dev/null)";
  EXPECT_TRUE(engine::RunProgram({"bash", "-c", terminal, program, folder, commands}, "a typed line\n",
                                 std::chrono::seconds(20)));
}

TEST_F(ProgramTest, TellsWhereItStartsWithoutPlayers) {
  std::filesystem::create_directories(folder);
  const std::string program = engine::PackagedFolder().replace_filename("tessavin-server");
  // No --data is given, so the server picks its folder relative to the current directory.
  const std::vector<std::string> start = {"bash", "-c", R"(cd "$1" && echo stop | "$0" --port 0 2>&1)", program,
                                          folder};
  const auto isToldAt = [&](const std::string& data) {
    const std::string output = engine::RunProgram(start, "", std::chrono::minutes(1)).value_or("");
    EXPECT_THAT(output, testing::HasSubstr("listening"));
    return output.find("new database in " + data) != output.npos;
  };
  const std::filesystem::path data = folder / "server-data";
  EXPECT_TRUE(isToldAt(data));
  EXPECT_FALSE(isToldAt(data));
  std::filesystem::rename(data / "players.sqlite", folder / "elsewhere");
  // The target is relative to the link's own folder, so it leads to the database just moved.
  // Behind the link there are still players, so nothing may be reported.
  std::filesystem::create_symlink("../elsewhere", data / "players.sqlite");
  EXPECT_FALSE(isToldAt(data));
  // This empties the file behind the link. A database file that exists but is empty counts as new.
  std::filesystem::resize_file(data / "players.sqlite", 0);
  EXPECT_TRUE(isToldAt(data));
}

TEST_F(ProgramTest, AdmitsNoMoreConnectionsThanItHasFiles) {
  constexpr int kMaxFiles = 300;
  const ServerProcess server(folder, {}, kMaxFiles);
  // A deque can grow without moving its elements, and it holds the idle connections open while one
  // more player joins.
  std::deque<TestClient> idle;
  for (int i = 0; i < kMaxFiles; ++i) idle.emplace_back(server.Port());
  EXPECT_TRUE(TestClient(server.Port(), "player", 1).Play());
}

TEST_F(ProgramTest, RefusesGameMasterCommandsByDefault) {
  for (const bool isAllowed : {false, true}) {
    ServerProcess server(folder,
                         isAllowed ? std::vector<std::string>{"--gameMaster", "true"} : std::vector<std::string>{});
    TestClient player(server.Port());
    ASSERT_TRUE(player.Play());
    const int64_t cash = player.player.basicdata().cash();
    for (int type = records::GMCommandType_MIN; type <= records::GMCommandType_MAX; ++type) {
      // The numbers of an enum may have gaps, which the loop has to skip.
      if (!records::GMCommandType_IsValid(type)) continue;
      GM_Client2Server command;
      command.set_gmcommandtype(static_cast<records::GMCommandType>(type));
      command.add_gmparams("Cash");
      command.add_gmparams("7");
      const auto response = player.Ask<GM_Server2Client>(command);
      // With the option a command may still fail for another reason; only this refusal must be
      // gone.
      EXPECT_EQ(response.errormessage() != "You aren't a game master.", isAllowed) << type;
    }
    EXPECT_EQ(player.player.basicdata().cash(), isAllowed ? 14 : cash);  // set to 7, then raised by 7
  }
}

TEST_F(ProgramTest, AcknowledgedWritesSurviveSigkill) {
  constexpr int kPlayers = 8;
  constexpr int kKills = 6;
  std::vector<int64_t> acknowledged(kPlayers);  // the highest value that the server has confirmed to each
  engine::Random random(1);
  // Each round checks what the previous kill left, so one round more than kKills is needed to
  // check the last of them.
  for (int round = 0; round <= kKills; ++round) {
    ServerProcess server(folder);
    std::latch busy(kPlayers);
    // Each thread touches only its own element of `acknowledged`. The threads are joined at the
    // end of the round, before the latch and the server they use are destroyed.
    std::vector<std::jthread> players;
    for (int i = 0; i < kPlayers; ++i)
      players.emplace_back([&, i] {
        TestClient player(server.Port(), std::to_string(i));
        EXPECT_TRUE(player.Play());
        const int64_t kept = records::ValueOf(player.player.cloudsavedata().infomap().maplong(), "Count");
        // A write may have been stored although the kill swallowed its answer, so the store may be
        // one ahead but never behind. After an acknowledged 41, both 41 and 42 are right, while 40
        // would be a lost write.
        EXPECT_THAT(kept - acknowledged[i], testing::AnyOf(0, 1)) << "player " << i << " after " << round << " kills";
        acknowledged[i] = kept;
        const auto count = [&] {
          CloudSave_Client2Server save;
          save.set_key("Count");
          save.set_valuetype(records::Long);
          save.set_valuelong(acknowledged[i] + 1);
          return player.Ask<CloudSave_Server2Client>(save).commandresult() == records::Success && ++acknowledged[i];
        };
        EXPECT_TRUE(count());
        busy.count_down();
        while (count()) continue;
      });
    // The kill waits until each player has tried a first write, so it hits a server under load.
    // Afterwards requests fail, which ends the players' loops.
    busy.wait();
    std::this_thread::sleep_for(std::chrono::milliseconds(random.Range(0, 200)));
    server.Kill();
  }
}

}  // namespace
}  // namespace server
