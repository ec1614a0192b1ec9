#include "server/Turn.hpp"

#include "records/Parse.hpp"
#include "server/Economy.hpp"

namespace server {

Turn::Turn(Game& shared, int64_t player)
    : game(shared),
      tables(shared.tables),
      user(player),
      now(shared.Now()),
      session(shared.playing.contains(player) ? shared.playing.at(player) : nullptr),
      own_(Load(player)) {
  if (!own_) throw DatabaseError("the record of user " + std::to_string(player) + " is missing or damaged");
}

Turn::Touched* Turn::Load(int64_t id) {
  const auto found = players_.find(id);
  if (found != players_.end()) return &found->second;
  std::optional<std::string> bytes = game.store.FindPlayer(id);
  if (!bytes) return nullptr;
  Touched touched;
  touched.bytes = std::move(*bytes);
  if (!records::Parse(touched.bytes, touched.before)) {
    engine::LogError("the record of user " + std::to_string(id) + " is damaged; it stays as it is");
    return nullptr;
  }
  touched.now = touched.before;
  return &players_.emplace(id, std::move(touched)).first->second;
}

records::PlayerData* Turn::Other(int64_t id) {
  Touched* other = id == user ? nullptr : Load(id);
  return other ? other->now.mutable_data() : nullptr;
}

void Turn::Show(records::AddPropertyReason reason, const std::vector<records::ItemInfo>& lines) {
  protocol::ShowReward_Server2Client& push = rewards_.emplace_back();
  push.set_reason(reason);
  push.mutable_rewardinfos()->Assign(lines.begin(), lines.end());
  WriteBalances(Player(), *push.mutable_latestpropertyvalue());
  *push.mutable_latestitembagdata() = Player().itembagdata();
}

void Turn::Push(int64_t to, int command, const google::protobuf::Message& message) {
  std::shared_ptr<google::protobuf::Message> copy(message.New());
  copy->CopyFrom(message);
  pushes_.push_back({to, command, std::move(copy)});
}

void Turn::Save() {
  UpdateAchievements(*this);
  std::vector<std::pair<Touched*, std::string>> changed;
  for (auto& [id, touched] : players_) {
    std::string bytes = touched.now.SerializeAsString();
    if (bytes != touched.bytes) changed.emplace_back(&touched, std::move(bytes));
  }
  if (!changed.empty() || !changes_.empty()) {
    Transaction transaction = game.store.Begin();
    for (const auto& [touched, bytes] : changed) game.store.PutPlayer(touched->now.data().id(), bytes);
    for (const auto& change : changes_) change(game.store);
    transaction.Commit();
  }
  TellWhatIsNew();
  for (auto& [touched, bytes] : changed) {
    touched->bytes = std::move(bytes);
    touched->before = touched->now;
  }
}

static bool Differ(const google::protobuf::Message& a, const google::protobuf::Message& b) {
  return a.SerializeAsString() != b.SerializeAsString();
}

void Turn::TellWhatIsNew() {
  const records::PlayerData& player = Player();
  if (session) {
    if (Differ(player.basicdata(), Before().basicdata()))
      session->Send(protocol::ESyncProperty_Server2Client, BalancesOf(player));
    const auto cars = [](const records::PlayerData& of) { return of.playervehicledata().ownedvehicleinfomap(); };
    if (cars(player).infomap_size() != cars(Before()).infomap_size()) {
      protocol::SyncVehicleData_Server2Client push;
      *push.mutable_latestvehicledata() = player.playervehicledata();
      session->Send(protocol::ESyncVehicleData_Server2Client, push);
    }
    if (Differ(player.achievementdata(), Before().achievementdata())) {
      protocol::SyncAchievementInfo_Server2Client push;
      *push.mutable_latestachievementdata() = player.achievementdata();
      session->Send(protocol::ESyncAchievementInfo_Server2Client, push);
    }
    // Only a reward brings the bag; one without lines closes at once.
    const auto& shown = rewards_.empty() ? Before().itembagdata() : rewards_.back().latestitembagdata();
    if (Differ(player.itembagdata(), shown)) Show(records::EConsume, {});
    for (const auto& push : rewards_) session->Send(protocol::EShowReward_Server2Client, push);
    if (tellsAll_) {
      protocol::FetchPlayerData_Server2Client push;
      push.set_userid(user);
      *push.mutable_playerdata() = ForThePlayer(game, player);
      session->Send(protocol::EFetchPlayerData_Server2Client, push);
    }
  }
  rewards_.clear();
  for (const Message& push : pushes_) {
    const auto receiver = game.playing.find(push.to);
    if (receiver != game.playing.end()) receiver->second->Send(push.command, *push.body);
  }
  pushes_.clear();
  if (session && isRacing_ && session->isRacing != *isRacing_) {
    session->isRacing = *isRacing_;
    TellFriends(game, user, player.friendsdata());
  }
}

}  // namespace server
