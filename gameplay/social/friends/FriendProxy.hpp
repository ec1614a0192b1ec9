#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Friend requests and chat. Answers to the player's own requests and pushes of other players' have the same form.
class FriendProxy : public ServerProxy<FriendProxy> {
 public:
  void AddListener() override;
  void SendFriendAdd(uint64_t toUserID, const std::string& validateContent);  ///< shows the outcome as a tip
  void SendFriendConfirm(uint64_t toUserID, bool isAgree);
  void SendFriendDelete(uint64_t toUserID);
  /// The line is stored once the server echoes it.
  void SendFriendChat(uint64_t toUserID, const std::string& content, const FailureCallback& onFailure = {});
};

/// Whether friends are offline, online or racing.
class GameStateProxy : public ServerProxy<GameStateProxy> {
 public:
  void AddListener() override;

  // The game doesn't use this yet.
  void SyncGameState(records::GameStateType state);
};

/// Invited players who have joined.
class InviteProxy : public ServerProxy<InviteProxy> {
 public:
  void AddListener() override;

  // The game doesn't use this yet.

  /// The reward arrives as a push. The callback runs only if the player isn't among the invited ones.
  void SendClaimInviteReward(uint64_t newPlayerID, const framework::Callback& finishCallback);
};

}  // namespace gameplay
