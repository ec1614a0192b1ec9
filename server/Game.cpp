/*
 * Sets up the state that the server's commands share and tells players about their friends' online
 * states. A state is worked out from activeSessions when it is needed, so a delayed push still
 * carries the current one. NotifyFriends sends at once while the user's allowance lasts and
 * otherwise marks the user in heldBackStates, which PushHeldBackStates works off later.
 */
#include "server/Game.hpp"

#include <random>

#include "engine/core/Log.hpp"

namespace server {

// `settings` must be initialised before `store` and the limits, which read the member.
Game::Game(const Settings& initialSettings, std::shared_ptr<const tables::TableSet> initialTables,
           const engine::Clock& timeSource, Hooks externalHooks)
    : settings(initialSettings),
      tables(std::move(initialTables)),
      clock(timeSource),
      hooks(std::move(externalHooks)),
      store(settings.data, settings.durable),
      random(std::random_device()()) {}

records::GameStateType Game::StateOf(int64_t user) const {
  const auto found = activeSessions.find(user);
  if (found == activeSessions.end()) return records::Offline;
  return found->second->isRacing ? records::OnlineRacing : records::OnlineIdle;
}

static void PushState(const Game& game, int64_t user, const records::FriendsData& friends) {
  protocol::SyncGameState_Server2Client push;
  push.set_userid(user);
  push.set_gamestate(game.StateOf(user));
  for (const auto& friendInfo : friends.friendmap().infomap()) {
    const auto online = game.activeSessions.find(friendInfo.key());
    if (online != game.activeSessions.end()) online->second->Send(protocol::ESyncGameState_Server2Client, push);
  }
}

void NotifyFriends(Game& game, int64_t user, const records::FriendsData& friends) {
  // A user already marked needs no second entry: the pending push will read the latest state.
  if (friends.friendmap().infomap().empty() || game.heldBackStates.contains(user)) return;
  if (game.statePushLimit.TryTake(user, game.clock.SteadyMilliseconds()))
    PushState(game, user, friends);
  else
    game.heldBackStates.insert(user);
}

void PushHeldBackStates(Game& game) try {
  // Loops over a copy because the body erases from the set, which would invalidate the loop's
  // iterator.
  for (const int64_t user : std::unordered_set(game.heldBackStates)) {
    if (!game.statePushLimit.TryTake(user, game.clock.SteadyMilliseconds())) continue;
    game.heldBackStates.erase(user);
    if (const std::optional<StoredPlayer> player = game.store.FindPlayer(user))
      PushState(game, user, player->data().friendsdata());
  }
} catch (const DatabaseError& error) {
  engine::LogError(error.what());
}

// `player` is a copy, so the stored record keeps the fields cleared here.
records::PlayerData ClientViewOf(const Game& game, records::PlayerData player) {
  for (auto& friendInfo : *player.mutable_friendsdata()->mutable_friendmap()->mutable_infomap())
    friendInfo.mutable_value()->set_gamestate(game.StateOf(friendInfo.key()));
  player.mutable_friendsdata()->mutable_offlinechatinfomap()->clear_infomap();
  player.mutable_raceeventdata()->mutable_raceinfomap()->clear_tempinfomap();
  return player;
}

}  // namespace server
