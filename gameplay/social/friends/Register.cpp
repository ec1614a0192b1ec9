/*
 * Adds the friend model, three server proxies and three panel modules to the feature list: data
 * and server side first, then the screens.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/friends/FriendPanel.hpp"
#include "gameplay/social/friends/FriendProxy.hpp"
#include "gameplay/social/friends/FriendRequestPanels.hpp"

namespace gameplay {

void RegisterSocialFriends(FeatureList& features) {
  features.Provide<FriendModel, FriendProxy, GameStateProxy, InviteProxy>();
  features.Provide<FriendModule, FriendRequestModule, FriendRequestDialogModule>();
}

}  // namespace gameplay
