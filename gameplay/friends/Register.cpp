/*
 * Adds the friends feature to the list in two calls, first its model and proxies, then the modules
 * of its panels.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/friends/FriendModel.hpp"
#include "gameplay/friends/FriendPanel.hpp"
#include "gameplay/friends/FriendProxy.hpp"
#include "gameplay/friends/FriendRequestPanels.hpp"

namespace gameplay {

void RegisterFriends(FeatureList& features) {
  features.Provide<FriendModel, FriendProxy, GameStateProxy, InviteProxy>();
  features.Provide<FriendModule, FriendRequestModule, FriendRequestDialogModule>();
}

}  // namespace gameplay
