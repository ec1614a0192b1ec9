#include "gameplay/social/friends/FriendProxy.hpp"

#include "engine/ui/text/Direction.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "records/OrderedMap.hpp"
#include "records/Parse.hpp"

namespace gameplay {

namespace {

using framework::FloatNotificationType;
using framework::ModuleMessageID;
using FriendAnswer = protocol::FriendRequest_Server2Client;

framework::PopupMessageManager& Popups() {
  return framework::PopupMessageManager::Instance();
}

records::FriendInfo GetMeFriendInfo() {
  const records::PlayerData& player = CurrentPlayer();
  const bool isSocialLogin = LoginManager::Instance().CurrentLoginType == records::Facebook;
  records::FriendInfo me;
  me.set_userid(player.id());
  me.set_friendtype(isSocialLogin ? records::FacebookFriend : records::InGameFriend);
  me.set_facebookuserid(player.platformdata().facebookuserid());
  me.set_nickname(player.basicdata().nickname());
  me.set_headiconurl(player.basicdata().headurl());
  return me;
}

protocol::FriendRequest_Client2Server MakeFriendRequest(records::FriendRequestType type, uint64_t toUserID) {
  protocol::FriendRequest_Client2Server request;
  records::FriendRequestInfo& info = *request.mutable_requestinfo();
  info.set_fromuserid(CurrentPlayer().id());
  info.set_touserid(toUserID);
  info.set_requesttype(type);
  if (type != records::DeleteRequest) *info.mutable_fromfriendinfo() = GetMeFriendInfo();
  return request;
}

void ShowAlreadyFriends() {
  framework::LogUtils::Warning("already a friend");
  Popups().ShowDialog("Tips", "Already Your Friend");
}

void AnnounceOwnRequest(const records::FriendRequestInfo& info) {
  if (info.requesttype() == records::DeleteRequest) {
    Popups().ShowTip("Friend Deleted");
    framework::Send(framework::PanelMessageID::PlayerInfoPanel_Close);
  } else if (info.requesttype() == records::ConfirmAddRequest && info.isagree()) {
    Popups().ShowTip(engine::Isolated(info.fromfriendinfo().nickname()) + " Become Your Friend");
  }
}

void AnnounceOthersRequest(const records::FriendRequestInfo& info) {
  const std::string name = engine::Isolated(info.fromfriendinfo().nickname());
  if (info.requesttype() == records::AddRequest) {
    const auto check = [] { framework::Send(framework::PanelMessageID::FriendRequestPanel_Open); };
    Popups().ShowFloatNotification(FloatNotificationType::AddFriendRequest, "New Friend Request",
                                   name + " Want To Be Your Friend", check, "CHECK");
    framework::Send(ModuleMessageID::RefreshRedDot);
  } else if (info.requesttype() == records::ConfirmAddRequest && info.isagree()) {
    Popups().ShowFloatNotification(FloatNotificationType::AddFriendRequest, "New Friend", name + " Become Your Friend");
  }
}

void OnFriendRequest(const FriendAnswer& answer) {
  if (!ServerProxyBase::Succeeded(answer))
    return framework::LogUtils::Warning(answer.commandresult(), answer.errormessage());
  FriendModel::Instance().RefreshFriendList();
  FriendModel::Instance().RefreshRequestList();
  if (!answer.has_requestinfo()) return;
  if (answer.requestinfo().fromuserid() == CurrentPlayer().id())
    AnnounceOwnRequest(answer.requestinfo());
  else
    AnnounceOthersRequest(answer.requestinfo());
}

void OnFriendChat(const protocol::FriendChat_Server2Client& answer) {
  if (!ServerProxyBase::Succeeded(answer)) return;
  const records::ChatInfo& line = answer.chatinfo();
  if (line.fromuserid() == CurrentPlayer().id()) {
    FriendModel::Instance().AppendChatInfo(line.touserid(), line);
  } else {
    framework::Send(ModuleMessageID::RefreshRedDot);
    FriendModel::Instance().AppendChatInfo(line.fromuserid(), line);
    const auto reply = [sender = static_cast<uint64_t>(line.fromuserid())] {
      framework::Send(framework::GamePlayMessageID::OpenChatDetail, sender);
    };
    Popups().ShowFloatNotification(FloatNotificationType::NewChatMesssage, line.nickname(), line.chatcontent(), reply,
                                   "REPLY");
  }
  framework::Send(ModuleMessageID::RefreshChatList);
}

void OnSyncGameState(const protocol::SyncGameState_Server2Client& answer) {
  if (!ServerProxyBase::Succeeded(answer) || !FriendModel::Instance().FindFriend(answer.userid())) return;
  auto& friends = *PlayerDataModel::Instance().Data()->mutable_friendsdata()->mutable_friendmap()->mutable_infomap();
  records::EntryOf(friends, answer.userid()).mutable_value()->set_gamestate(answer.gamestate());
  framework::Send(ModuleMessageID::RefreshFriendGameState);
}

/// This push carries the new friend data in the field that a friend request answer has for it.
void OnInviteSuccess(protocol::InviteSuccess_Server2Client push) {
  push.clear_newplayerinfo();
  FriendAnswer answer;
  records::PlayerData* player = PlayerDataModel::Instance().Data();
  if (!player || !records::Parse(push.SerializeAsString(), answer)) return;
  if (ServerProxyBase::Succeeded(answer) && answer.has_latestfriendsdata())
    *player->mutable_friendsdata() = answer.latestfriendsdata();
}

}  // namespace

void FriendProxy::AddListener() {
  ListenToPush<FriendAnswer>(OnFriendRequest);
  ListenToPush<protocol::FriendChat_Server2Client>(OnFriendChat);
}

void FriendProxy::SendFriendAdd(uint64_t toUserID, const std::string& validateContent) {
  if (FriendModel::Instance().FindFriend(toUserID)) return ShowAlreadyFriends();
  protocol::FriendRequest_Client2Server request = MakeFriendRequest(records::AddRequest, toUserID);
  request.mutable_requestinfo()->set_validatecontent(validateContent);
  Request<FriendAnswer>(request, [](const FriendAnswer& answer) {
    OnFriendRequest(answer);
    Popups().ShowTip(Succeeded(answer) ? "Request Sent" : answer.errormessage());
  });
}

void FriendProxy::SendFriendConfirm(uint64_t toUserID, bool isAgree) {
  if (FriendModel::Instance().FindFriend(toUserID)) return ShowAlreadyFriends();
  protocol::FriendRequest_Client2Server request = MakeFriendRequest(records::ConfirmAddRequest, toUserID);
  request.mutable_requestinfo()->set_isagree(isAgree);
  Request<FriendAnswer>(request, OnFriendRequest);
}

void FriendProxy::SendFriendDelete(uint64_t toUserID) {
  if (!FriendModel::Instance().FindFriend(toUserID)) return Popups().ShowDialog("Oops", "Friend Not Exist");
  Request<FriendAnswer>(MakeFriendRequest(records::DeleteRequest, toUserID), OnFriendRequest);
}

void FriendProxy::SendFriendChat(uint64_t toUserID, const std::string& content, const FailureCallback& onFailure) {
  protocol::FriendChat_Client2Server request;
  records::ChatInfo& line = *request.mutable_chatinfo();
  line.set_nickname(CurrentPlayer().basicdata().nickname());
  line.set_fromuserid(CurrentPlayer().id());
  line.set_touserid(toUserID);
  line.set_chatcontent(content);
  Request<protocol::FriendChat_Server2Client>(request, [onFailure](const protocol::FriendChat_Server2Client& answer) {
    OnFriendChat(answer);
    if (!Succeeded(answer) && onFailure) onFailure(answer.errormessage());
  });
}

void GameStateProxy::AddListener() {
  ListenToPush<protocol::SyncGameState_Server2Client>(OnSyncGameState);
}

void GameStateProxy::SyncGameState(records::GameStateType state) {
  protocol::SyncGameState_Client2Server request;
  request.set_userid(CurrentPlayer().id());
  request.set_gamestate(state);
  Request<protocol::SyncGameState_Server2Client>(request, OnSyncGameState);
}

void InviteProxy::AddListener() {
  ListenToPush<protocol::InviteSuccess_Server2Client>(OnInviteSuccess);
  ListenToPush<protocol::ClaimInviteReward_Server2Client>();
}

void InviteProxy::SendClaimInviteReward(uint64_t newPlayerID, const framework::Callback& finishCallback) {
  if (!records::Find(CurrentPlayer().invitedata().invitesuccessdatalist().infomap(), newPlayerID)) {
    if (finishCallback) finishCallback();
    return ShowAlreadyFriends();
  }
  protocol::ClaimInviteReward_Client2Server request;
  request.set_newplayeruserid(newPlayerID);
  Request<protocol::ClaimInviteReward_Server2Client>(request, {});
}

}  // namespace gameplay
