// Our server has no invitations, so the relay plays its part.
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/friends/FriendProxy.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "records/OrderedMap.hpp"

namespace gameplay {
namespace {

// Logs a guest in before each test and, after it, also fails the test if `errors` has collected
// anything.
class Invitations : public OnlineGame {
 protected:
  void SetUp() override { EnterAsGuest(); }
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  /// `newFriend` 0: the push carries no friend data.
  void PushInviteSuccess(records::CommandResult result, uint64_t newFriend) {
    // Two serialized protobuf messages joined end to end parse as one merged message, so the
    // friend data rides in the same push as the invitation's own fields. With `newFriend` 0
    // nothing is set in the extension, and it adds no bytes.
    protocol::InviteSuccess_Server2Client push;
    push.set_commandresult(result);
    push.mutable_newplayerinfo()->set_newplayerheadurl("not a friend request");
    protocol::FriendRequest_Server2Client extension;
    if (newFriend != 0)
      records::EntryOf(*extension.mutable_latestfriendsdata()->mutable_friendmap()->mutable_infomap(), newFriend);
    relay->Push(protocol::EInviteSuccess_Server2Client, push.SerializeAsString() + extension.SerializeAsString());
  }
  // Static, so the lambda without captures that goes to UntilTrue can call it.
  static bool IsFriend(uint64_t user) { return FriendModel::Instance().FindFriend(user) != nullptr; }
};

TEST_F(Invitations, OnlyASuccessWithFriendDataReplacesTheFriends) {
  PushInviteSuccess(records::Success, 7);
  UntilTrue([] { return IsFriend(7); });
  // Neither push may change the list: the first carries friend 8 but failed, the second succeeded
  // without friend data and must not wipe out friend 7.
  PushInviteSuccess(records::Error, 8);
  PushInviteSuccess(records::Success, 0);
  GameStateProxy::Instance().SyncGameState(records::OnlineIdle);  // its answer comes after the pushes
  Settle();
  EXPECT_TRUE(IsFriend(7));
  EXPECT_FALSE(IsFriend(8));
}

TEST_F(Invitations, ARewardIsClaimedOnlyForAnInvitedPlayer) {
  constexpr uint64_t kInvited = 7;
  // Written straight into the client's player data: 7 is in the invitation list, 8 is not.
  records::InviteData& invitations = *PlayerDataModel::Instance().Data()->mutable_invitedata();
  records::EntryOf(*invitations.mutable_invitesuccessdatalist()->mutable_infomap(), kInvited);
  std::vector<uint64_t> refused;
  for (const uint64_t player : {kInvited, kInvited + 1})
    InviteProxy::Instance().SendClaimInviteReward(player, [&refused, player] { refused.push_back(player); });
  Settle();
  // Of the two calls, the one for 7 sends the single request, and the one for 8 runs its callback.
  // One dialog opens in all.
  EXPECT_THAT(refused, testing::ElementsAre(kInvited + 1));
  EXPECT_EQ(relay->Count(protocol::EClaimInviteReward_Client2Server), 1);
  EXPECT_EQ(Sent(framework::PanelMessageID::PopupDialogPanel_Open), 1);
}

}  // namespace
}  // namespace gameplay
