/*
 * Asks the server to delete a friend, after checking with FriendModel that the player has that
 * friend. On success it shows a tip and closes the player info panel. The local friend map isn't
 * changed here.
 */
#include "gameplay/friends/FriendProxy.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/friends/FriendModel.hpp"
#include "gameplay/player/PlayerDataModel.hpp"

namespace gameplay {

void FriendProxy::SendFriendDelete(uint64_t toUserID) {
  if (!FriendModel::Instance().FindFriend(toUserID))
    return framework::PopupMessageManager::Instance().ShowDialog("Oops", "Friend Not Exist");
  protocol::FriendRequest_Client2Server request;
  records::FriendRequestInfo& info = *request.mutable_requestinfo();
  info.set_fromuserid(CurrentPlayer().id());
  info.set_touserid(toUserID);
  info.set_requesttype(records::DeleteRequest);
  // Captures nothing, so it doesn't matter what has been closed by the time the reply arrives.
  const auto onDeleted = [] {
    framework::PopupMessageManager::Instance().ShowTip("Friend Deleted");
    framework::Send(framework::PanelMessageID::PlayerInfoPanel_Close);
  };
  Request(request, Outcome<protocol::FriendRequest_Server2Client>(onDeleted, {}));
}

}  // namespace gameplay
