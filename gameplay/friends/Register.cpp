#include "gameplay/FeatureList.hpp"
#include "gameplay/friends/FriendModel.hpp"
#include "gameplay/friends/FriendProxy.hpp"

namespace gameplay {

void RegisterFriends(FeatureList& features) {
  features.Provide<FriendModel, FriendProxy>();
}

}  // namespace gameplay
