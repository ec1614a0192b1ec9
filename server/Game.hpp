#pragma once
#include <algorithm>
#include <chrono>
#include <memory>
#include <random>
#include <set>
#include <thread>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/Clock.hpp"
#include "engine/core/Random.hpp"
#include "server/ClientLog.hpp"
#include "server/FriendRequestLimits.hpp"
#include "server/Hooks.hpp"
#include "server/Password.hpp"
#include "server/RateLimiter.hpp"
#include "server/RequestLimits.hpp"
#include "server/Session.hpp"
#include "server/Settings.hpp"
#include "server/Store.hpp"
#include "server/WorkerPool.hpp"
#include "tables/TableSet.hpp"

namespace server {

constexpr int64_t kSecondsPerDay = 86400;
constexpr int64_t kChatBurstLines = 30;
constexpr int64_t kStatePushBurst = 20;
constexpr std::chrono::seconds kRateLimitInterval{1};  // after a burst: one line or state per interval
constexpr int64_t kPasswordBurst = 3;
constexpr std::chrono::seconds kPasswordInterval{2};  // after a burst
constexpr unsigned kHookThreads = 32;                 // they only wait for child processes

/// Times races. Gives Unix time in milliseconds, but runs on steadily if the system clock is set during a race.
class RaceClock {
 public:
  explicit RaceClock(const engine::Clock& clock)
      : id(std::random_device()()), clock_(clock), offset_(clock.UtcMilliseconds() - clock.SteadyMilliseconds()) {}
  int64_t Milliseconds() const { return offset_ + clock_.SteadyMilliseconds(); }

  const uint64_t id;  ///< of this run of the server. The times of different runs can't be compared.

 private:
  const engine::Clock& clock_;
  const int64_t offset_;
};

/// A login that waits for the check of its password. Turns go by the connection's strikes, then by a lot.
using WaitingTry = std::tuple<int, uint32_t, const Session*>;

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
  int64_t announcedMaintenance = 0;                      ///< the latest start that clients were told, planned or not
  PasswordCache passwordCache;
  std::unordered_map<std::string, int> failedLogins;                          ///< consecutive failures, by account name
  RateLimiter<std::string> passwordLimit{kPasswordBurst, kPasswordInterval};  ///< by guesser: see GuesserOf
  std::unordered_map<std::string, std::set<WaitingTry>> waitingTries;         ///< likewise
  ClientLog clientLog{settings, clock};
  RequestLimits requestLimits{settings, clock};
  FriendRequestLimits friendRequestLimits{settings, clock};
  RateLimiter<int64_t> chatLimit{kChatBurstLines, kRateLimitInterval};  ///< by user ID
  RateLimiter<int64_t> statePushLimit{kStatePushBurst, kRateLimitInterval};
  // By client address, except the last:
  RateLimiter<std::string> guestLimit = RateLimiter<std::string>::PerTenMinutes(settings.maxGuestsPerAddress);
  RateLimiter<std::string> mailLimit = RateLimiter<std::string>::PerTenMinutes(settings.maxMailsPerAddress);
  RateLimiter<std::string> mailboxLimit = RateLimiter<std::string>::PerTenMinutes(settings.maxMailsPerMailbox);
  std::unordered_set<int64_t> heldBackStates;  ///< users whose latest state their friends haven't been told
  const RaceClock raceClock{clock};
  int port = 0;
  bool isClosing = false;
  // Separate pools, so that a slow external program stalls only the requests that need it.
  WorkerPool hashPool{std::max(3u, std::thread::hardware_concurrency()) - 1, settings};  // one core is left for I/O
  WorkerPool mailPool{kHookThreads, settings};
  WorkerPool socialPool{kHookThreads, settings};

  int64_t Now() const { return clock.UtcSeconds(); }
  int64_t SteadySeconds() const { return clock.SteadyMilliseconds() / 1000; }  ///< for durations, unlike Now
  records::GameStateType StateOf(int64_t user) const;
};

/// Pushes a player's online state to all friends who are in the game. One request causes up to a hundred pushes, so
/// they are rate-limited: beyond the limit, changes are coalesced until PushHeldBackStates.
void NotifyFriends(Game& game, int64_t user, const records::FriendsData& friends);
void PushHeldBackStates(Game& game);

/// The record as it is sent to the client: with the friends' current states, without server-only fields, and without
/// offline chat lines, which only the enter-game response carries.
records::PlayerData ClientViewOf(const Game& game, records::PlayerData player);

}  // namespace server
