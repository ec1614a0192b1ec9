/*
 * Carries a command from loading player records to telling clients what changed. Records are
 * loaded on demand into a cache that holds the bytes as read beside the editable record. Save
 * serializes the records again, writes those that differ in one transaction and only then sends
 * the pushes. If writing throws, no client has been told of a change.
 */
#include "server/CommandContext.hpp"

#include "server/Economy.hpp"

namespace server {

// Only the number of cars is compared, so a change to an owned car doesn't cause a vehicle push.
static int CountCars(const records::PlayerData& player) {
  return player.playervehicledata().ownedvehicleinfomap().infomap_size();
}

// Load already uses `game` and `players_`, so both must stay declared before `own_` in the class.
CommandContext::CommandContext(Game& sharedState, int64_t player)
    : game(sharedState),
      tables(sharedState.tables),
      user(player),
      now(sharedState.Now()),
      session(sharedState.activeSessions.contains(player) ? sharedState.activeSessions.at(player) : nullptr),
      own_(Load(player)) {
  if (!own_) throw DatabaseError("the record of user " + std::to_string(player) + " is missing or damaged");
  const records::PlayerData& data = Player();
  // The values must be in the order of the fields of `before_`: balances, achievements, bag, cars.
  before_ = {data.basicdata().SerializeAsString(), data.achievementdata().SerializeAsString(),
             data.itembagdata().SerializeAsString(), CountCars(data)};
}

// A second call for the same player returns the same copy, with all changes made so far. Pointers
// into a std::map stay valid while further players are added, which `own_` and the callers rely
// on.
CommandContext::LoadedPlayer* CommandContext::Load(int64_t id) {
  const auto found = players_.find(id);
  if (found != players_.end()) return &found->second;
  LoadedPlayer loaded;
  std::optional<StoredPlayer> player = game.store.FindPlayer(id, &loaded.bytes);
  if (!player) return nullptr;
  loaded.record = std::move(*player);
  return &players_.emplace(id, std::move(loaded)).first->second;
}

// Null for the command's own player too; that record comes from Stored and Player.
StoredPlayer* CommandContext::OtherStored(int64_t id) {
  LoadedPlayer* other = id == user ? nullptr : Load(id);
  return other ? &other->record : nullptr;
}

records::PlayerData* CommandContext::OtherPlayer(int64_t id) {
  StoredPlayer* other = OtherStored(id);
  return other ? other->mutable_data() : nullptr;
}

void CommandContext::ShowReward(records::AddPropertyReason reason, const std::vector<records::ItemInfo>& lines) {
  protocol::ShowReward_Server2Client& push = rewards_.emplace_back();
  push.set_reason(reason);
  push.mutable_rewardinfos()->Assign(lines.begin(), lines.end());
  WriteBalances(Player(), *push.mutable_latestpropertyvalue());
  *push.mutable_latestitembagdata() = Player().itembagdata();
}

// Copies the message, because it is sent only after saving, when the caller's may be gone. New
// creates the same concrete type.
void CommandContext::Push(int64_t to, int command, const google::protobuf::Message& message) {
  std::shared_ptr<google::protobuf::Message> copy(message.New());
  copy->CopyFrom(message);
  pushes_.push_back({to, command, std::move(copy)});
}

void CommandContext::Save() {
  // Comes first, so that what it changes is still compared, saved and pushed.
  UpdateAchievements(*this);
  std::vector<std::pair<int64_t, std::string>> changed;
  for (auto& [id, loaded] : players_) {
    std::string bytes = Serialize(loaded.record);
    // Players that were only read cost no write.
    if (bytes != loaded.bytes) changed.emplace_back(id, std::move(bytes));
  }
  if (!changed.empty() || !extraWrites_.empty()) {
    Transaction transaction = game.store.Begin();
    for (const auto& [id, bytes] : changed) game.store.PutPlayer(id, bytes);
    for (const auto& change : extraWrites_) change(game.store);
    transaction.Commit();
  }
  PushChanges();
}

void CommandContext::PushChanges() {
  const records::PlayerData& player = Player();
  if (session) {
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
    // Only the reward push carries the item bag; the client closes one without lines immediately.
    const std::string shown = rewards_.empty() ? before_.bag : rewards_.back().latestitembagdata().SerializeAsString();
    // The bag may have changed after the last reward's snapshot, for example when an item was used
    // up later. A push without lines then brings it up to date. It joins `rewards_`, so this must
    // precede the loop.
    if (player.itembagdata().SerializeAsString() != shown) ShowReward(records::EConsume, {});
    for (const auto& push : rewards_) session->Send(protocol::EShowReward_Server2Client, push);
    if (needsFullSync_) {
      protocol::FetchPlayerData_Server2Client push;
      push.set_userid(user);
      *push.mutable_playerdata() = ClientViewOf(game, player);
      session->Send(protocol::EFetchPlayerData_Server2Client, push);
    }
  }
  // Runs without a session too: receivers can be in the game when the command's own player isn't.
  for (const PendingPush& push : pushes_) {
    const auto receiver = game.activeSessions.find(push.to);
    if (receiver != game.activeSessions.end()) receiver->second->Send(push.command, *push.body);
  }
  // `isRacing_` is empty unless SetRacing was called, so other commands leave the session's state
  // alone. Setting the same state again notifies nobody.
  if (session && isRacing_ && session->isRacing != *isRacing_) {
    session->isRacing = *isRacing_;
    NotifyFriends(game, user, player.friendsdata());
  }
}

}  // namespace server
