/*
 * Creates player records, derives what a friend sees of a player, and handles chats that arrived
 * while a player was offline. AddOfflineChats copies those chats into a view of the player,
 * leaving out the oldest if the record gets too large. EraseSentChats takes delivered ones out of
 * a chat map, finding them by their position from the end.
 */
#include "server/Players.hpp"

#include <span>

#include "server/Economy.hpp"

namespace server {

using records::PlayerData;

StoredPlayer NewPlayer(const Game& game, int64_t user, const std::string& name) {
  StoredPlayer stored;
  PlayerData& player = *stored.mutable_data();
  player.set_id(user);
  // Create every sub-record and set its owner's ID.
  const google::protobuf::Descriptor& type = *PlayerData::descriptor();
  // Goes by the schema, so a newly added sub-record is covered too. Each must be a singular
  // message with a uint64 field named "ID".
  for (int i = 0; i < type.field_count(); ++i) {
    if (!type.field(i)->message_type()) continue;
    google::protobuf::Message& record = *player.GetReflection()->MutableMessage(&player, type.field(i));
    record.GetReflection()->SetUInt64(&record, record.GetDescriptor()->FindFieldByName("ID"), user);
  }
  records::BasicData& basic = *player.mutable_basicdata();
  basic.set_nickname(name);
  basic.set_registertimestamp(game.Now());
  basic.set_cash(game.settings.startCash);
  basic.set_coin(game.settings.startCoin);
  basic.set_spin(game.settings.startSpin);
  basic.set_vehicletuningtoken(game.settings.startVehicleTuningToken);
  for (const int car : game.settings.startCars)
    records::EntryOf(*player.mutable_playervehicledata()->mutable_ownedvehicleinfomap()->mutable_infomap(), car)
        .mutable_value()
        ->set_vehicleid(car);
  return stored;
}

records::FriendInfo FriendInfoOf(Game& game, const PlayerData& player) {
  records::FriendInfo friendInfo;
  friendInfo.set_userid(player.id());
  friendInfo.set_nickname(player.basicdata().nickname());
  friendInfo.set_headiconurl(player.basicdata().headurl());
  const std::optional<Account> account = game.store.FindAccount(static_cast<int64_t>(player.id()));
  // Without a Facebook account, the friend type and Facebook ID keep their defaults.
  if (!account || account->kind != records::Facebook) return friendInfo;
  friendInfo.set_friendtype(records::FacebookFriend);
  friendInfo.set_facebookuserid(player.platformdata().facebookuserid());
  return friendInfo;
}

void AddOfflineChats(const records::ChatInfoMap& chats, PlayerData& view) {
  records::ChatInfoMap& sent = *view.mutable_friendsdata()->mutable_offlinechatinfomap();
  sent = chats;
  const auto oldestTimestamp = [](const auto& entry) {
    // Empty lists sort last, so if the minimum is empty, no chat is left to drop and the loop
    // below gives up.
    return entry.value().infolist().empty() ? INT64_MAX : entry.value().infolist(0).createtimestamp();
  };
  // Subtracts only a line's own bytes, not its framing, so `size` never falls below the real size.
  // If 100 bytes are too many and lines have 60, two go.
  for (size_t size = view.ByteSizeLong(); size > kMaxRecordBytes;) {
    auto& entries = *sent.mutable_infomap();
    const auto oldest = std::min_element(entries.begin(), entries.end(), [&](const auto& a, const auto& b) {
      return oldestTimestamp(a) < oldestTimestamp(b);
    });
    if (oldest == entries.end() || oldest->value().infolist().empty()) break;
    auto& lines = *oldest->mutable_value()->mutable_infolist();
    size -= lines[0].ByteSizeLong();
    lines.DeleteSubrange(0, 1);
  }
}

// Needs `count` to be at most the size of `sent`, and takes a writer's chats in `sent` to be the
// last in that writer's list. With lines x, a, b, c, of which a, b and c are in `sent`, and a
// count of 2, the index is 4 - 3 = 1 and then 3 - 2 = 1, which removes a and b and keeps x and c.
void EraseSentChats(const std::vector<SentChat>& sent, size_t count, records::ChatInfoMap& chats) {
  std::unordered_map<uint64_t, int> countByWriter;
  for (const SentChat& chat : sent) ++countByWriter[chat.writer];
  for (const SentChat& chat : std::span(sent).first(count)) {
    auto& lines = *records::EntryOf(*chats.mutable_infomap(), chat.writer).mutable_value()->mutable_infolist();
    const int index = lines.size() - countByWriter[chat.writer]--;
    if (index >= 0) lines.DeleteSubrange(index, 1);  // otherwise a game master has deleted it
    // Also removes an entry that EntryOf has just created for a writer without any.
    if (lines.empty()) records::Erase(*chats.mutable_infomap(), chat.writer);
  }
}

}  // namespace server
