/*
 * Collects what one player's request changes and releases it in Save. Records are loaded on first
 * use and edited in memory, while rewards and pushes wait in lists. Save writes the changed
 * records in one transaction and only then tells the clients, so nobody hears of a change that
 * failed to be stored.
 */
#include "server/Turn.hpp"

#include "server/Economy.hpp"

namespace server {

static int CountCars(const records::PlayerData& player) {
  return player.playervehicledata().ownedvehicleinfomap().infomap_size();
}

Turn::Turn(Game& shared, int64_t player)
    : game(shared),
      tables(shared.tables),
      user(player),
      now(shared.Now()),
      session(shared.playing.contains(player) ? shared.playing.at(player) : nullptr),
      own_(Load(player)) {
  // Everything else relies on the player's own record being there, so a turn without one can't be
  // constructed.
  if (!own_) throw DatabaseError("the record of user " + std::to_string(player) + " is missing or damaged");
  const records::PlayerData& data = Player();
  // The state before the request; TellWhatIsNew compares with it to find out what to send.
  before_ = {data.basicdata().SerializeAsString(), data.achievementdata().SerializeAsString(),
             data.itembagdata().SerializeAsString(), CountCars(data)};
}

// Returns the same copy for the same ID throughout the turn, so edits add up. `bytes` keeps the
// record as it was read, for the comparison in Save.
Turn::Touched* Turn::Load(int64_t id) {
  const auto found = players_.find(id);
  if (found != players_.end()) return &found->second;
  Touched touched;
  std::optional<StoredPlayer> player = game.store.FindPlayer(id, &touched.bytes);
  if (!player) return nullptr;
  touched.now = std::move(*player);
  return &players_.emplace(id, std::move(touched)).first->second;
}

// Null also for the turn's own player, who is reached through Player().
records::PlayerData* Turn::Other(int64_t id) {
  Touched* other = id == user ? nullptr : Load(id);
  return other ? other->now.mutable_data() : nullptr;
}

// Balances and bag are captured now, not when the push is sent, so each reward shows the state at
// its own moment.
void Turn::Show(records::AddPropertyReason reason, const std::vector<records::ItemInfo>& lines) {
  protocol::ShowReward_Server2Client& push = rewards_.emplace_back();
  push.set_reason(reason);
  push.mutable_rewardinfos()->Assign(lines.begin(), lines.end());
  WriteBalances(Player(), *push.mutable_latestpropertyvalue());
  *push.mutable_latestitembagdata() = Player().itembagdata();
}

// Keeps a copy, because the message is sent only after saving.
void Turn::Push(int64_t to, int command, const google::protobuf::Message& message) {
  std::shared_ptr<google::protobuf::Message> copy(message.New());
  copy->CopyFrom(message);
  pushes_.push_back({to, command, std::move(copy)});
}

void Turn::Save() {
  // This may change the record, so it has to come before the comparison.
  UpdateAchievements(*this);
  std::vector<std::pair<int64_t, std::string>> changed;
  for (auto& [id, touched] : players_) {
    std::string bytes = touched.now.SerializeAsString();
    // Records that were only read are not written again.
    if (bytes != touched.bytes) changed.emplace_back(id, std::move(bytes));
  }
  if (!changed.empty() || !changes_.empty()) {
    Transaction transaction = game.store.Begin();
    for (const auto& [id, bytes] : changed) game.store.PutPlayer(id, bytes);
    for (const auto& change : changes_) change(game.store);
    transaction.Commit();
  }
  TellWhatIsNew();
}

void Turn::TellWhatIsNew() {
  const records::PlayerData& player = Player();
  if (session) {
    // Each part is sent only if it differs from the state before.
    if (player.basicdata().SerializeAsString() != before_.balances)
      session->Send(protocol::ESyncProperty_Server2Client, BalancesOf(player));
    if (CountCars(player) != before_.cars) {
      protocol::SyncVehicleData_Server2Client push;
      *push.mutable_latestvehicledata() = player.playervehicledata();
      session->Send(protocol::ESyncVehicleData_Server2Client, push);
    }
    if (player.achievementdata().SerializeAsString() != before_.achievements) {
      protocol::SyncAchievementInfo_Server2Client push;
      *push.mutable_latestachievementdata() = player.achievementdata();
      session->Send(protocol::ESyncAchievementInfo_Server2Client, push);
    }
    // Only a reward brings the bag; one without lines closes at once.
    const std::string shown = rewards_.empty() ? before_.bag : rewards_.back().latestitembagdata().SerializeAsString();
    // If the bag changed after the last reward was captured, an empty one is added to bring it.
    // This must precede the loop that sends them.
    if (player.itembagdata().SerializeAsString() != shown) Show(records::EConsume, {});
    for (const auto& push : rewards_) session->Send(protocol::EShowReward_Server2Client, push);
    if (tellsAll_) {
      protocol::FetchPlayerData_Server2Client push;
      push.set_userid(user);
      *push.mutable_playerdata() = ForThePlayer(game, player);
      session->Send(protocol::EFetchPlayerData_Server2Client, push);
    }
  }
  for (const Message& push : pushes_) {
    const auto receiver = game.playing.find(push.to);
    // A push to somebody who isn't playing is dropped.
    if (receiver != game.playing.end()) receiver->second->Send(push.command, *push.body);
  }
  // Friends hear of it only when the state really changes.
  if (session && isRacing_ && session->isRacing != *isRacing_) {
    session->isRacing = *isRacing_;
    TellFriends(game, user, player.friendsdata());
  }
}

}  // namespace server
