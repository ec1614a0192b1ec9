#pragma once
#include "server/Turn.hpp"

/// What players may ask for while they are in the game: one function a command, named as its messages. Each checks the
/// request, changes the turn, and fills the answer; whole records in answers are filled by whoever calls.
// clang-format off
#define SERVER_COMMANDS(DO)                                                                                  \
  /* Races.cpp     */ DO(StartRace) DO(FinishRace) DO(AchievementConditionFeed) DO(ClaimChapterReward)       \
  /* Garage.cpp    */ DO(VehicleUpgrade) DO(VehicleCustom) DO(VehiclePainting)                               \
  /* Purchases.cpp */ DO(ConsumeItem) DO(AddAdsWatchCount)                                                   \
  /* Daily.cpp     */ DO(GetCheckInGroupID) DO(CheckIn) DO(ClaimAchievementReward) DO(Spin) DO(Share)        \
  /* Messages.cpp  */ DO(Mail) DO(ReadNotice) DO(DeleteNotice) DO(ClaimNoticeReward)                         \
  /* Friends.cpp   */ DO(FriendRequest) DO(FriendChat)                                                       \
  /* Login.cpp     */ DO(DeleteAccount) DO(Logout)                                                           \
  /* System.cpp    */ DO(GM) DO(SyncServerTime) DO(FetchPlayerData) DO(SyncGameState) DO(CloudSave)
// clang-format on

#define SERVER_COMMAND(Name)                                                                                \
  Outcome Name([[maybe_unused]] Turn& turn, [[maybe_unused]] const protocol::Name##_Client2Server& request, \
               [[maybe_unused]] protocol::Name##_Server2Client& answer)

namespace server {

#define DECLARE(Name) SERVER_COMMAND(Name);
SERVER_COMMANDS(DECLARE)
#undef DECLARE

}  // namespace server
