#include "server/Commands.hpp"
#include "server/Players.hpp"
#include "server/Texts.hpp"

namespace server {
namespace {

using records::FriendRequestInfo;
using records::PlayerData;

constexpr size_t kLongestChat = 500;           // letters
constexpr size_t kMostOfflineChats = 200'000;  // bytes that wait for one player

auto& FriendsOf(PlayerData& player) {
  return *player.mutable_friendsdata()->mutable_friendmap()->mutable_infomap();
}

auto& RequestsOf(PlayerData& player) {
  return *player.mutable_friendsdata()->mutable_friendaddrequestlist()->mutable_infolist();
}

/// False when that player hasn't asked.
bool DropRequest(PlayerData& player, uint64_t from) {
  auto& requests = RequestsOf(player);
  for (int i = 0; i < requests.size(); ++i) {
    if (requests[i].fromuserid() != from) continue;
    requests.DeleteSubrange(i, 1);
    return true;
  }
  return false;
}

void Befriend(Turn& turn, PlayerData& player, const records::FriendInfo& card) {
  records::FriendInfo& added = *records::EntryOf(FriendsOf(player), card.userid()).mutable_value();
  added = card;
  added.set_friendaddtime(turn.now);
}

/// Tells a player what another one has asked or answered.
void Tell(Turn& turn, const PlayerData& receiver, const FriendRequestInfo& info) {
  protocol::FriendRequest_Server2Client push;
  *push.mutable_requestinfo() = info;
  *push.mutable_latestfriendsdata() = ForThePlayer(turn.game, receiver).friendsdata();
  turn.Push(static_cast<int64_t>(receiver.id()), protocol::EFriendRequest_Server2Client, push);
}

Outcome Ask(Turn& turn, PlayerData* other, const FriendRequestInfo& info) {
  if (!other) return Refuse("There is no such player.");
  if (records::Find(FriendsOf(turn.Player()), other->id())) return Refuse("You are friends already.");
  if (FriendsOf(turn.Player()).size() >= kMostFriends) return Refuse("You have no room for more friends.");
  if (FriendsOf(*other).size() >= kMostFriends) return Refuse("This player has no room for more friends.");
  for (const FriendRequestInfo& waiting : RequestsOf(*other))
    if (waiting.fromuserid() == info.fromuserid()) return {};
  if (RequestsOf(*other).size() >= kMostRequests) return Refuse("Too many players ask this one. Try again later.");
  *RequestsOf(*other).Add() = info;
  Tell(turn, *other, info);
  return {};
}

Outcome Answer(Turn& turn, PlayerData* other, FriendRequestInfo& info) {
  if (!DropRequest(turn.Player(), info.touserid())) return Refuse("This player hasn't asked you.");
  if (!other) {  // the account was deleted in between
    info.set_isagree(false);
    return {};
  }
  if (info.isagree()) {
    if (FriendsOf(turn.Player()).size() >= kMostFriends || FriendsOf(*other).size() >= kMostFriends)
      return Refuse("There is no room for more friends.");
    DropRequest(*other, info.fromuserid());
    Befriend(turn, turn.Player(), CardOf(turn.game, *other));
    Befriend(turn, *other, info.fromfriendinfo());
  }
  Tell(turn, *other, info);
  *info.mutable_fromfriendinfo() = CardOf(turn.game, *other);  // the game names the new friend by it
  return {};
}

Outcome Drop(Turn& turn, PlayerData* other, FriendRequestInfo& info) {
  if (!records::Erase(FriendsOf(turn.Player()), info.touserid())) return Refuse("You aren't friends.");
  info.clear_fromfriendinfo();
  if (!other) return {};
  records::Erase(FriendsOf(*other), info.fromuserid());
  Tell(turn, *other, info);
  return {};
}

}  // namespace

SERVER_COMMAND(FriendRequest) {
  const FriendRequestInfo& asked = request.requestinfo();
  if (asked.touserid() == static_cast<uint64_t>(turn.user)) return Refuse("That is you.");
  PlayerData* other = turn.Other(static_cast<int64_t>(asked.touserid()));
  FriendRequestInfo& info = *answer.mutable_requestinfo();
  info.set_fromuserid(turn.user);
  info.set_touserid(asked.touserid());
  info.set_requesttype(asked.requesttype());
  info.set_isagree(asked.requesttype() == records::ConfirmAddRequest && asked.isagree());
  info.set_requesttimestamp(turn.now);
  *info.mutable_fromfriendinfo() = CardOf(turn.game, turn.Player());
  switch (asked.requesttype()) {
    case records::AddRequest:
      info.set_validatecontent(Cut(asked.validatecontent(), kLongestGreeting));
      return Ask(turn, other, info);
    case records::ConfirmAddRequest: return Answer(turn, other, info);
    case records::DeleteRequest: return Drop(turn, other, info);
    default: return Refuse("Friends can be asked, answered and dropped.");
  }
}

SERVER_COMMAND(FriendChat) {
  const std::string& text = request.chatinfo().chatcontent();
  const auto to = static_cast<int64_t>(request.chatinfo().touserid());
  if (!records::Find(FriendsOf(turn.Player()), request.chatinfo().touserid())) return Refuse("You aren't friends.");
  if (text.empty() || CountLetters(text) > kLongestChat) return Refuse("A message has 1 to 500 letters.");
  records::ChatInfo& line = *answer.mutable_chatinfo();
  line.set_fromuserid(turn.user);
  line.set_touserid(to);
  line.set_nickname(turn.Player().basicdata().nickname());
  line.set_headurl(turn.Player().basicdata().headurl());
  line.set_chatcontent(text);
  line.set_createtimestamp(turn.now);
  if (turn.game.playing.contains(to)) {
    turn.Push(to, protocol::EFriendChat_Server2Client, answer);
    return {};
  }
  PlayerData* other = turn.Other(to);
  if (!other) return Refuse("There is no such player.");
  records::ChatInfoMap& chats = *other->mutable_friendsdata()->mutable_offlinechatinfomap();
  if (chats.ByteSizeLong() > kMostOfflineChats) return Refuse("Too many messages wait for this player.");
  *records::EntryOf(*chats.mutable_infomap(), static_cast<uint64_t>(turn.user)).mutable_value()->add_infolist() = line;
  return {};
}

void LeaveFriends(Turn& turn) {
  FriendRequestInfo info;
  info.set_fromuserid(turn.user);
  info.set_requesttype(records::DeleteRequest);
  for (const auto& card : FriendsOf(turn.Player())) {
    PlayerData* other = turn.Other(static_cast<int64_t>(card.key()));
    if (!other) continue;
    info.set_touserid(card.key());
    records::Erase(FriendsOf(*other), static_cast<uint64_t>(turn.user));
    Tell(turn, *other, info);
  }
  FriendsOf(turn.Player()).Clear();
}

}  // namespace server
