#pragma once
#include "engine/ui/Text.hpp"
#include "framework/registry/Feature.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// The player's friends.
class FriendModel : public framework::ModelSingleton<FriendModel> {
 public:
  const records::FriendInfo* FindFriend(uint64_t userID) const;
  records::GameStateType GetFriendGameState(uint64_t userID) const;  ///< a stranger counts as online
  void SetGameStateDisplay(engine::Text& label, records::GameStateType state) const;
};

}  // namespace gameplay
