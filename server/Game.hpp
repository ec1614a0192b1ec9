#pragma once
#include <algorithm>
#include <memory>
#include <thread>
#include <unordered_map>

#include "engine/core/Clock.hpp"
#include "engine/core/Random.hpp"
#include "server/Hooks.hpp"
#include "server/Password.hpp"
#include "server/Session.hpp"
#include "server/Settings.hpp"
#include "server/Store.hpp"
#include "tables/TableSet.hpp"

namespace server {

constexpr int64_t kSecondsPerDay = 86400;

/// The state shared by all commands of one server. Commands run sequentially on the I/O thread, so they need no locks
/// and never see a half-updated player; SQLite serialises transactions anyway.
struct Game {
  Game(const Settings& initialSettings, std::shared_ptr<const tables::TableSet> initialTables,
       const engine::Clock& timeSource, Hooks externalHooks);

  Settings settings;
  std::shared_ptr<const tables::TableSet> tables;  ///< replaced on reload
  const engine::Clock& clock;
  Hooks hooks;
  Store store;
  engine::Random random;
  std::unordered_map<int64_t, Session*> activeSessions;  ///< players in the game, by user ID
  int64_t maintenanceStart = 0;                          ///< Unix time; 0 if none is planned
  PasswordCache passwordCache;
  std::unordered_map<std::string, int> failedLogins;  ///< consecutive failures, by account name
  int port = 0;
  bool isClosing = false;
  int pendingJobs = 0;
  asio::thread_pool workers{std::max(2u, std::thread::hardware_concurrency() / 2)};  ///< password hashing and hooks

  int64_t Now() const { return clock.UtcSeconds(); }
  records::GameStateType StateOf(int64_t user) const;
};

/// Runs blocking work on the worker pool and resumes on the I/O thread.
template <class Work>
asio::awaitable<std::invoke_result_t<Work>> RunOnWorker(Game& game, Work work) {
  using Result = std::invoke_result_t<Work>;
  const auto run = [](Work task) -> asio::awaitable<Result> { co_return task(); };
  struct PendingJob {
    int& count;
    ~PendingJob() { --count; }  // also when the work throws
  } pendingJob{++game.pendingJobs};
  auto result = co_await asio::co_spawn(game.workers, run(std::move(work)), asio::use_awaitable);
  co_return result;
}

/// Pushes a player's online state to all friends who are in the game.
void NotifyFriends(const Game& game, int64_t user, const records::FriendsData& friends);

/// The record as it is sent to the client: with the friends' current states, without server-only fields, and without
/// offline chat lines, which only the enter-game response carries.
records::PlayerData ClientViewOf(const Game& game, records::PlayerData player);

}  // namespace server
