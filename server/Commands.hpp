#pragma once
#include "server/CommandContext.hpp"

/// The in-game command handlers (an X macro), named after their messages. A handler validates the request, changes the
/// player through the context and fills in the response; the dispatcher adds the response's sub-record.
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

#define SERVER_COMMAND(Name)                                                   \
  Outcome Name([[maybe_unused]] CommandContext& context,                       \
               [[maybe_unused]] const protocol::Name##_Client2Server& request, \
               [[maybe_unused]] protocol::Name##_Server2Client& response)

namespace server {

#define DECLARE(Name) SERVER_COMMAND(Name);
SERVER_COMMANDS(DECLARE)
#undef DECLARE

}  // namespace server
