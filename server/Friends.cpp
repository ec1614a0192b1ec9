#include "server/Commands.hpp"
#include "server/Players.hpp"
#include "server/TextUtils.hpp"

// Friend requests, the friend list and chat.
namespace server {
namespace {

using records::FriendRequestInfo;
using records::PlayerData;

constexpr size_t kMaxChatLength = 500;            // code points
constexpr size_t kMaxOfflineChatBytes = 200'000;  // per receiver
constexpr size_t kMaxOfflineChatBytesPerWriter = kMaxOfflineChatBytes / 10;

auto& FriendsOf(PlayerData& player) {
  return *player.mutable_friendsdata()->mutable_friendmap()->mutable_infomap();
}

auto& RequestsOf(PlayerData& player) {
  return *player.mutable_friendsdata()->mutable_friendaddrequestlist()->mutable_infolist();
}

/// Returns false if there is no request from that player.
bool EraseRequest(PlayerData& player, uint64_t from) {
  auto& requests = RequestsOf(player);
  for (int i = 0; i < requests.size(); ++i) {
    if (requests[i].fromuserid() != from) continue;
    requests.DeleteSubrange(i, 1);
    return true;
  }
  return false;
}

void Befriend(CommandContext& context, PlayerData& player, const records::FriendInfo& friendInfo) {
  records::FriendInfo& added = *records::EntryOf(FriendsOf(player), friendInfo.userid()).mutable_value();
  added = friendInfo;
  added.set_friendaddtime(context.now);
}

/// Pushes another player's request, confirmation or removal, with the receiver's updated friend data.
void PushFriendRequest(CommandContext& context, const PlayerData& receiver, const FriendRequestInfo& info) {
  protocol::FriendRequest_Server2Client push;
  *push.mutable_requestinfo() = info;
  *push.mutable_latestfriendsdata() = ClientViewOf(context.game, receiver).friendsdata();
  context.Push(static_cast<int64_t>(receiver.id()), protocol::EFriendRequest_Server2Client, push);
}

Outcome RequestFriendship(CommandContext& context, PlayerData* other, const FriendRequestInfo& info) {
  if (!other) return Reject("There is no such player.");
  if (records::Find(FriendsOf(context.Player()), other->id())) return Reject("You are friends already.");
  if (FriendsOf(context.Player()).size() >= kMaxFriends) return Reject("You have no room for more friends.");
  if (FriendsOf(*other).size() >= kMaxFriends) return Reject("This player has no room for more friends.");
  for (const FriendRequestInfo& pending : RequestsOf(*other))
    if (pending.fromuserid() == info.fromuserid()) return {};
  EraseRequestsOfDeletedAccounts(context.game, *other);
  const std::string network = context.session ? context.session->Network() : "";
  FriendRequestLimits& limits = context.game.friendRequestLimits;
  if (!limits.Add(info, context.game.store.Hash(network), *context.OtherStored(info.touserid())))
    return Reject("Too many players ask this one. Try again later.");
  if (!limits.TryTake(info, network)) return Reject("There are too many friend requests. Try again later.");
  PushFriendRequest(context, *other, info);
  return {};
}

Outcome ConfirmFriendship(CommandContext& context, PlayerData* other, FriendRequestInfo& info) {
  if (!EraseRequest(context.Player(), info.touserid())) return Reject("This player hasn't asked you.");
  if (!other) {  // the account has been deleted since
    info.set_isagree(false);
    return {};
  }
  if (info.isagree()) {
    if (FriendsOf(context.Player()).size() >= kMaxFriends || FriendsOf(*other).size() >= kMaxFriends)
      return Reject("There is no room for more friends.");
    EraseRequest(*other, info.fromuserid());
    Befriend(context, context.Player(), FriendInfoOf(context.game, *other));
    Befriend(context, *other, info.fromfriendinfo());
  }
  PushFriendRequest(context, *other, info);
  *info.mutable_fromfriendinfo() =
      FriendInfoOf(context.game, *other);  // the client shows the new friend's name from this
  return {};
}

Outcome EndFriendship(CommandContext& context, PlayerData* other, FriendRequestInfo& info) {
  if (!records::Erase(FriendsOf(context.Player()), info.touserid())) return Reject("You aren't friends.");
  info.clear_fromfriendinfo();
  if (!other) return {};
  records::Erase(FriendsOf(*other), info.fromuserid());
  PushFriendRequest(context, *other, info);
  return {};
}

}  // namespace

SERVER_COMMAND(FriendRequest) {
  const FriendRequestInfo& requested = request.requestinfo();
  if (requested.touserid() == static_cast<uint64_t>(context.user)) return Reject("That is you.");
  PlayerData* other = context.OtherPlayer(static_cast<int64_t>(requested.touserid()));
  FriendRequestInfo& info = *response.mutable_requestinfo();
  info.set_fromuserid(context.user);
  info.set_touserid(requested.touserid());
  info.set_requesttype(requested.requesttype());
  info.set_isagree(requested.requesttype() == records::ConfirmAddRequest && requested.isagree());
  info.set_requesttimestamp(context.now);
  *info.mutable_fromfriendinfo() = FriendInfoOf(context.game, context.Player());
  switch (requested.requesttype()) {
    case records::AddRequest:
      info.set_validatecontent(std::string(
          TakeCodePoints(SanitizeText(requested.validatecontent(), kMaxGreetingBytes), kMaxGreetingLength)));
      return RequestFriendship(context, other, info);
    case records::ConfirmAddRequest: return ConfirmFriendship(context, other, info);
    case records::DeleteRequest: return EndFriendship(context, other, info);
    default: return Reject("Friends can be asked, answered and dropped.");
  }
}

SERVER_COMMAND(FriendChat) {
  const std::string& text = request.chatinfo().chatcontent();
  const auto to = static_cast<int64_t>(request.chatinfo().touserid());
  if (!records::Find(FriendsOf(context.Player()), request.chatinfo().touserid())) return Reject("You aren't friends.");
  if (text.empty() || CountCodePoints(text) > kMaxChatLength) return Reject("A message has 1 to 500 letters.");
  if (!context.game.chatLimit.TryTake(context.user, context.game.clock.SteadyMilliseconds()))
    return Reject("You are writing too fast.");
  records::ChatInfo& line = *response.mutable_chatinfo();
  line.set_fromuserid(context.user);
  line.set_touserid(to);
  line.set_nickname(context.Player().basicdata().nickname());
  line.set_headurl(context.Player().basicdata().headurl());
  line.set_chatcontent(text);
  line.set_createtimestamp(context.now);
  PlayerData* other = context.OtherPlayer(to);
  if (!other) return Reject("There is no such player.");
  records::ChatInfoMap& chats = *other->mutable_friendsdata()->mutable_offlinechatinfomap();
  const auto writer = static_cast<uint64_t>(context.user);
  if (chats.ByteSizeLong() > kMaxOfflineChatBytes ||
      records::ValueOf(chats.infomap(), writer).ByteSizeLong() > kMaxOfflineChatBytesPerWriter)
    return Reject("Too many messages wait for this player.");
  // A dead connection goes unnoticed for minutes, so a pushed line is stored too, until it has arrived for sure.
  *records::EntryOf(*chats.mutable_infomap(), writer).mutable_value()->add_infolist() = line;
  context.Push(to, protocol::EFriendChat_Server2Client, response);
  context.afterResponse = [&game = context.game, to, writer] {
    const auto online = game.activeSessions.find(to);
    if (online != game.activeSessions.end()) online->second->sentChats.push_back({writer, game.SteadySeconds()});
  };
  return {};
}

void EraseRequestsOfDeletedAccounts(Game& game, PlayerData& player) {
  auto& requests = RequestsOf(player);
  for (int i = requests.size() - 1; i >= 0; --i)
    if (!game.store.FindAccount(static_cast<int64_t>(requests[i].fromuserid()))) requests.DeleteSubrange(i, 1);
}

void RemoveAllFriends(CommandContext& context) {
  FriendRequestInfo info;
  info.set_fromuserid(context.user);
  info.set_requesttype(records::DeleteRequest);
  for (const auto& friendInfo : FriendsOf(context.Player())) {
    PlayerData* other = context.OtherPlayer(static_cast<int64_t>(friendInfo.key()));
    if (!other) continue;
    info.set_touserid(friendInfo.key());
    records::Erase(FriendsOf(*other), static_cast<uint64_t>(context.user));
    PushFriendRequest(context, *other, info);
  }
  FriendsOf(context.Player()).Clear();
}

}  // namespace server
