#include "server/Players.hpp"

#include "server/Economy.hpp"

namespace server {

using records::PlayerData;

StoredPlayer NewPlayer(const Game& game, int64_t user, const std::string& name) {
  StoredPlayer stored;
  PlayerData& player = *stored.mutable_data();
  player.set_id(user);
  // Every record is there from the start, and knows whose it is.
  const google::protobuf::Descriptor& type = *PlayerData::descriptor();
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

records::FriendInfo CardOf(Game& game, const PlayerData& player) {
  records::FriendInfo card;
  card.set_userid(player.id());
  card.set_nickname(player.basicdata().nickname());
  card.set_headiconurl(player.basicdata().headurl());
  const std::optional<Account> account = game.store.FindAccount(static_cast<int64_t>(player.id()));
  if (!account || account->kind != records::Facebook) return card;
  card.set_friendtype(records::FacebookFriend);
  card.set_facebookuserid(player.platformdata().facebookuserid());
  return card;
}

records::ChatInfoMap AddOfflineChats(const records::ChatInfoMap& chats, PlayerData& seen) {
  records::ChatInfoMap left;
  records::ChatInfoMap& sent = *seen.mutable_friendsdata()->mutable_offlinechatinfomap();
  sent = chats;
  const auto age = [](const auto& entry) {
    return entry.value().infolist().empty() ? INT64_MAX : entry.value().infolist(0).createtimestamp();
  };
  for (size_t size = seen.ByteSizeLong(); size > kLargestRecord;) {
    auto& entries = *sent.mutable_infomap();
    const auto oldest =
        std::min_element(entries.begin(), entries.end(), [&](const auto& a, const auto& b) { return age(a) < age(b); });
    if (oldest == entries.end() || oldest->value().infolist().empty()) break;
    auto& lines = *oldest->mutable_value()->mutable_infolist();
    size -= lines[0].ByteSizeLong();
    *records::EntryOf(*left.mutable_infomap(), oldest->key()).mutable_value()->add_infolist() = std::move(lines[0]);
    lines.DeleteSubrange(0, 1);
  }
  return left;
}

}  // namespace server
