#include <benchmark/benchmark.h>
#include <unistd.h>

#include <chrono>
#include <deque>
#include <thread>

#include "protocol/AccountNames.hpp"
#include "server/Store.hpp"
#include "server/testing/ServerProcess.hpp"
#include "server/testing/TestClient.hpp"

// tessavin-server over loopback, with its default of syncing to disk before each response.
namespace {

using server::TestClient;
using Clock = std::chrono::steady_clock;

constexpr int kPlayers = 40;  // concurrent
constexpr int kRaces = 20;    // per player

double Seconds(Clock::time_point from) {
  return std::chrono::duration<double>(Clock::now() - from).count();
}

std::filesystem::path DataFolder() {
  return std::filesystem::temp_directory_path() / ("tessavin-crowd-" + std::to_string(getpid()));
}

/// A load test: a server on a temporary database, and clients that all do the same concurrently.
struct Crowd {
  const std::filesystem::path folder = DataFolder();
  server::ServerProcess program{
      folder,
      {"--refuseShortRaces", "false", "--maxSharePerAddress", "100", "--maxRequestsPerAddress", "1000000",
       "--maxGuestsPerAddress", "100000", "--maxLogLinesPerAddress", "1000000"}};
  std::deque<TestClient> players;

  explicit Crowd(int count) {
    for (int i = 0; i < count; ++i) players.emplace_back(program.Port(), std::to_string(i));
  }
  ~Crowd() { std::filesystem::remove_all(folder); }

  /// Returns the seconds until the last client is done.
  template <class Work>
  double All(Work work) {
    std::vector<std::thread> threads;
    const auto start = Clock::now();
    for (int first = 0; first < kPlayers; ++first)
      threads.emplace_back([&, first] {
        for (size_t i = first; i < players.size(); i += kPlayers) work(players[i]);
      });
    for (std::thread& thread : threads) thread.join();
    return Seconds(start);
  }
};

void FinishRaces(benchmark::State& state) {
  Crowd crowd(kPlayers);
  crowd.All([](TestClient& player) { player.Play(); });
  double finishes = 0;
  double commits = 0;
  for (auto _ : state) {
    std::atomic<int> failed = 0;
    crowd.All([](TestClient& player) {
      protocol::StartRace_Client2Server start;
      start.set_raceeventid(101);
      start.set_vehicleid(player.player.playervehicledata().ownedvehicleinfomap().infomap(0).key());
      for (int i = 0; i < kRaces; ++i) player.Ask<protocol::StartRace_Server2Client>(start);
    });
    const double seconds = crowd.All([&](TestClient& player) {
      protocol::FinishRace_Client2Server finish;
      finish.set_raceresulttime(1);
      finish.set_raceresultrank(1);
      for (int i = 0; i < kRaces; ++i) {
        finish.set_sequenceid(state.iterations() * kRaces + i + 1);
        failed += player.Ask<protocol::FinishRace_Server2Client>(finish).commandresult() != records::Success;
      }
    });
    if (failed) return state.SkipWithError("a race couldn't be finished");
    state.SetIterationTime(seconds);
    finishes = kPlayers * kRaces / seconds;

    server::Database bare(crowd.folder / "bare.sqlite");
    bare.Run("PRAGMA synchronous = FULL");
    bare.Run("CREATE TABLE IF NOT EXISTS players (user INTEGER PRIMARY KEY, data BLOB)");
    const std::string record(2000, 'x');  // the size of these players' records
    const auto start = Clock::now();
    for (int64_t i = 0; i < kPlayers * kRaces; ++i)
      bare.Run("INSERT OR REPLACE INTO players VALUES (?, ?)", i % kPlayers, server::Blob{record});
    commits = kPlayers * kRaces / Seconds(start);
  }
  state.counters["finishes_per_second"] = finishes;
  state.counters["bare_commits_per_second"] = commits;
}
BENCHMARK(FinishRaces)->Name("server/800 race finishes")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(3);

/// All clients reconnect and enter the game.
void MeasureLogins(benchmark::State& state, Crowd& crowd) {
  std::atomic<int> failed = 0;
  double seconds = 0;
  for (auto _ : state) {
    seconds = crowd.All([&](TestClient& player) {
      player.Connect(crowd.program.Port());
      failed += !player.Play();
    });
    state.SetIterationTime(seconds);
  }
  if (failed) return state.SkipWithError("a login failed");
  state.counters["logins_per_second"] = static_cast<double>(crowd.players.size()) / seconds;
}

/// First logins, each with a slow password hash; the clients stay connected.
void NewPlayers(benchmark::State& state) {
  constexpr int kThousand = 1000;
  Crowd crowd(kThousand);
  {  // warm-up, so that one-time allocations, such as each hashing thread's 16 MB, are excluded
    std::vector<std::jthread> threads;
    for (int i = 0; i < kPlayers; ++i)
      threads.emplace_back([&, i] { TestClient(crowd.program.Port(), "warm-up" + std::to_string(i)).Play(); });
  }
  const int64_t before = crowd.program.Memory();
  MeasureLogins(state, crowd);
  state.counters["kilobytes_per_player"] = static_cast<double>(crowd.program.Memory() - before) / 1024 / kThousand;
}
BENCHMARK(NewPlayers)->Name("server/1000 new players")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);

/// Reconnects of known players.
void Reconnects(benchmark::State& state) {
  Crowd crowd(kPlayers * 5);
  crowd.All([](TestClient& player) { player.Play(); });
  MeasureLogins(state, crowd);
}
BENCHMARK(Reconnects)->Name("server/200 reconnects")->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(3);

std::string GuestName(int index) {
  return std::to_string(index) + std::string(protocol::kGuestSuffix);
}

/// Creates guests 0 to `count` - 1 as copies of the first, to avoid hashing each one's password.
void CreateGuests(const std::filesystem::path& folder, int count, const std::string& password) {
  {
    const server::ServerProcess program(folder);
    TestClient(program.Port()).Login(records::Guest, GuestName(0), password);
  }
  server::Store store(folder, false);
  server::Account account = store.FindAccount(GuestName(0)).value();
  server::StoredPlayer player = store.FindPlayer(account.user).value();
  for (int i = 1; i < count; ++i) {
    account.name = GuestName(i);
    const int64_t user = store.AddAccount(account, 0);
    player.mutable_data()->set_id(user);
    store.PutPlayer(user, player.SerializeAsString());
  }
}

/// All reconnect at once, each from its own address, while the password cache is empty. Like the game, each tries again
/// after ten seconds without a response.
void Restart(benchmark::State& state) {
  constexpr int kCount = 1000;
  constexpr int kMaxTries = 10;
  const std::string password = "secret";
  CreateGuests(DataFolder(), kCount, password);
  Crowd crowd(0);
  std::atomic<int> rejected = 0;
  std::vector<int> tries(kCount);
  const auto reconnect = [&](int index) {
    while (++tries[index] < kMaxTries) {
      TestClient player(crowd.program.Port(), std::to_string(index), index);
      records::CommandResult result = player.Login(records::Guest, GuestName(index), password);
      if (result == records::Success) result = player.EnterGame();
      if (result == records::GMFailed) continue;  // timed out
      rejected += result != records::Success;
      return;
    }
  };
  for (auto _ : state) {
    const auto start = Clock::now();
    std::vector<std::jthread> threads;
    for (int i = 0; i < kCount; ++i) threads.emplace_back(reconnect, i);
    threads.clear();
    state.SetIterationTime(Seconds(start));
  }
  state.counters["rejected"] = static_cast<double>(rejected);
  state.counters["most_tries"] = std::ranges::max(tries);
}
BENCHMARK(Restart)
    ->Name("server/1000 players after a restart")
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(1);

/// The slowest reconnect of players with cached passwords, while 200 connections keep creating guests.
void GuestFlood(benchmark::State& state) {
  constexpr int kFlooders = 200;
  Crowd crowd(kPlayers);
  crowd.All([](TestClient& player) { player.Play(); });
  std::atomic<int> guests = 0;
  std::vector<std::jthread> flooders;
  for (int host = 1; host <= kFlooders; ++host)
    flooders.emplace_back([&, host](std::stop_token stop) {
      while (!stop.stop_requested())
        TestClient(crowd.program.Port(), "flood" + std::to_string(++guests), host).LoginAsGuest();
    });
  std::this_thread::sleep_for(std::chrono::seconds(1));
  int rejected = 0;
  for (auto _ : state) {
    double slowest = 0;
    for (TestClient& player : crowd.players) {
      const auto start = Clock::now();
      player.Connect(crowd.program.Port());
      rejected += !player.Play();
      slowest = std::max(slowest, Seconds(start));
    }
    state.SetIterationTime(slowest);
  }
  for (std::jthread& flooder : flooders) flooder.request_stop();
  state.counters["rejected"] = rejected;
}
BENCHMARK(GuestFlood)
    ->Name("server/slowest reconnect in a guest flood")
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(1);

}  // namespace
