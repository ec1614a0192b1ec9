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

/// What all commands of a server share. They run one after the other on a single thread, so that none ever sees another
/// one's half-changed player; the disk takes one transaction at a time anyway.
struct Game {
  Game(const Settings& chosen, std::shared_ptr<const tables::TableSet> rows, const engine::Clock& time, Hooks outside);

  Settings settings;
  std::shared_ptr<const tables::TableSet> tables;  ///< a reload puts another set here
  const engine::Clock& clock;
  Hooks hooks;
  Store store;
  engine::Random random;
  std::unordered_map<int64_t, Session*> playing;  ///< who is in the game, by user ID
  int64_t maintenanceStart = 0;                   ///< seconds since 1970; 0: none is planned
  KnownPasswords knownPasswords;
  std::unordered_map<std::string, int> wrongPasswords;  ///< in a row, by account
  int port = 0;
  bool isClosing = false;
  int tasksAside = 0;
  asio::thread_pool workers{std::max(2u, std::thread::hardware_concurrency() / 2)};  ///< for passwords, mails

  int64_t Now() const { return clock.UtcSeconds(); }
  records::GameStateType StateOf(int64_t user) const;
};

/// Does slow work on another thread while other commands go on.
template <class Work>
asio::awaitable<std::invoke_result_t<Work>> Aside(Game& game, Work work) {
  using Result = std::invoke_result_t<Work>;
  const auto run = [](Work task) -> asio::awaitable<Result> { co_return task(); };
  struct Counted {
    int& count;
    ~Counted() { --count; }  // also when the work throws
  } counted{++game.tasksAside};
  auto result = co_await asio::co_spawn(game.workers, run(std::move(work)), asio::use_awaitable);
  co_return result;
}

/// Tells the friends who are in the game about a player's new state.
void TellFriends(const Game& game, int64_t user, const records::FriendsData& friends);

/// A player's record as the game may see it: friends with their present states, without what only the server needs, and
/// without offline chat lines, which belong to the enter-game answer alone.
records::PlayerData ForThePlayer(const Game& game, records::PlayerData player);

}  // namespace server
