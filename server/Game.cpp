#include "server/Game.hpp"

#include <random>

namespace server {

Game::Game(const Settings& chosen, std::shared_ptr<const tables::TableSet> rows, const engine::Clock& time,
           Hooks outside)
    : settings(chosen),
      tables(std::move(rows)),
      clock(time),
      hooks(std::move(outside)),
      store(settings.data, settings.durable),
      random(std::random_device()()) {}

records::GameStateType Game::StateOf(int64_t user) const {
  const auto found = playing.find(user);
  if (found == playing.end()) return records::Offline;
  return found->second->isRacing ? records::OnlineRacing : records::OnlineIdle;
}

void TellFriends(const Game& game, int64_t user, const records::FriendsData& friends) {
  protocol::SyncGameState_Server2Client push;
  push.set_userid(user);
  push.set_gamestate(game.StateOf(user));
  for (const auto& card : friends.friendmap().infomap()) {
    const auto online = game.playing.find(card.key());
    if (online != game.playing.end()) online->second->Send(protocol::ESyncGameState_Server2Client, push);
  }
}

records::PlayerData ForThePlayer(const Game& game, records::PlayerData player) {
  for (auto& card : *player.mutable_friendsdata()->mutable_friendmap()->mutable_infomap())
    card.mutable_value()->set_gamestate(game.StateOf(card.key()));
  player.mutable_friendsdata()->mutable_offlinechatinfomap()->clear_infomap();
  player.mutable_raceeventdata()->mutable_raceinfomap()->clear_tempinfomap();
  return player;
}

}  // namespace server
