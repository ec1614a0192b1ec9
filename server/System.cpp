/*
 * Answers requests by editing the player's record through the CommandContext and filling in the
 * response; Reject builds the Outcome of a refusal, and an empty Outcome means success.
 * Game-master requests pass the check of the setting, then a switch that picks the helper for the
 * command. Most of those helpers change the record directly, so the handler asks for a full sync
 * afterwards, except for the two balance commands. The other handlers stand alone and need no
 * particular order.
 */
#include "engine/core/Text.hpp"
#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Economy.hpp"
#include "server/Players.hpp"

// Game-master commands, time and state synchronisation, and cloud saves.
namespace server {
namespace {

using records::PlayerData;

/// The parameters are a currency and an amount: "Cash", "5000".
Outcome ChangeBalance(CommandContext& context, const google::protobuf::RepeatedPtrField<std::string>& params,
                      bool add) {
  // Only the count is checked here; AdjustBalance gets both as text. With `add` the amount is a
  // difference, otherwise it's the new balance.
  if (params.size() != 2) return Reject("Expected the name of a balance and a whole number.");
  return AdjustBalance(context, params[0], params[1], add);
}

// Takes days, group, time and grade in this order, such as "2", "5", "1767355200", "0". All four
// are parsed before the record is touched, so one bad number changes nothing.
Outcome SetCheckIn(CommandContext& context, const google::protobuf::RepeatedPtrField<std::string>& params) {
  constexpr const char* kExpected = "Expected days, group, time and grade.";
  if (params.size() != 4) return Reject(kExpected);
  const std::optional<int> days = engine::ParseNumber<int>(params[0]);
  const std::optional<int> group = engine::ParseNumber<int>(params[1]);
  const std::optional<int64_t> latest = engine::ParseNumber<int64_t>(params[2]);
  const std::optional<int> grade = engine::ParseNumber<int>(params[3]);
  if (!days || !group || !latest || !grade) return Reject(kExpected);
  // The ended streak is kept outside the check-in data, so overwriting that data wouldn't remove
  // it.
  context.Stored().clear_endedstreak();
  records::CheckInData& checkIn = *context.Player().mutable_checkindata();
  checkIn.set_continuouscheckindays(*days);
  checkIn.set_continuouscheckingroupid(*group);
  checkIn.set_latestcheckintimestamp(*latest);
  checkIn.set_continuouscheckingrade(*grade);
  return {};
}

/// Resets one sub-record to a new player's.
Outcome ResetSubRecord(CommandContext& context, int field) {
  // A complete new player is built, but only the one field is taken from it.
  PlayerData fresh = std::move(*NewPlayer(context.game, context.user, "").mutable_data());
  // Run IDs must never be reused.
  fresh.mutable_raceeventdata()->set_racesequenceid(context.Player().raceeventdata().racesequenceid());
  PlayerData& player = context.Player();
  // The swap moves the fresh sub-record in and the old one out; the old one vanishes with `fresh`
  // when the function returns.
  player.GetReflection()->SwapFields(&player, &fresh, {PlayerData::descriptor()->FindFieldByNumber(field)});
  context.Stored().clear_endedstreak();
  // This must follow the swap, because fresh check-in data has yet to get its groups.
  AssignCheckInGroups(context);
  return {};
}

// Gives each event in the table a first place with exactly the time and speed of its gold medal.
// Earlier results are overwritten, even better ones.
Outcome FinishAllRaces(CommandContext& context) {
  auto& best = *context.Player().mutable_raceeventdata()->mutable_raceinfomap()->mutable_bestlapinfomap();
  for (const records::RaceEventConfig& event : context.Table<records::RaceEventConfig>().List()) {
    records::RaceEventInfo& run = *records::EntryOf(best, event.id()).mutable_value();
    run.set_raceeventid(event.id());
    run.set_raceeventstate(records::FinishRace);
    run.set_raceresultrank(1);
    run.set_bestmedal(1);
    run.set_raceresulttime(event.goldmedaltime());
    run.set_averagespeed(event.goldmedalspeed());
    run.set_finishlinespeed(event.goldmedalspeed());
    run.set_finishtimestampmillisecond(context.game.clock.UtcMilliseconds());
  }
  return {};
}

// Most resets differ only in the field number that they pass on. A command type without a case is
// rejected and changes nothing.
Outcome RunGameMasterCommand(CommandContext& context, const protocol::GM_Client2Server& request) {
  switch (request.gmcommandtype()) {
    case records::SetProperty: return ChangeBalance(context, request.gmparams(), false);
    case records::ChangeProperty: return ChangeBalance(context, request.gmparams(), true);
    case records::SetCheckInData: return SetCheckIn(context, request.gmparams());
    case records::FinishAllRaceEvent: return FinishAllRaces(context);
    case records::ResetFriendData:
      // Friends are removed while the list still names them; the reset then empties it.
      RemoveAllFriends(context);
      return ResetSubRecord(context, PlayerData::kFriendsDataFieldNumber);
    case records::ResetCheckInData: return ResetSubRecord(context, PlayerData::kCheckInDataFieldNumber);
    case records::ResetCloudSaveData: return ResetSubRecord(context, PlayerData::kCloudSaveDataFieldNumber);
    case records::ResetAchievementData: return ResetSubRecord(context, PlayerData::kAchievementDataFieldNumber);
    case records::ResetShareData: return ResetSubRecord(context, PlayerData::kShareDataFieldNumber);
    case records::ResetNoticeData: return ResetSubRecord(context, PlayerData::kNoticeDataFieldNumber);
    case records::ResetPlayerVehicleData: return ResetSubRecord(context, PlayerData::kPlayerVehicleDataFieldNumber);
    case records::ResetInviteData: return ResetSubRecord(context, PlayerData::kInviteDataFieldNumber);
    case records::ResetRaceEventData: return ResetSubRecord(context, PlayerData::kRaceEventDataFieldNumber);
    case records::ResetAdsData: return ResetSubRecord(context, PlayerData::kAdsDataFieldNumber);
    default: return Reject("This server doesn't offer that.");
  }
}

}  // namespace

SERVER_COMMAND(GM) {
  // These are set before the first check, so that they're filled in on a rejection too.
  response.set_userid(context.user);
  response.set_gmcommandtype(request.gmcommandtype());
  if (!context.game.settings.gameMaster) return Reject("You aren't a game master.");
  Outcome outcome = RunGameMasterCommand(context, request);
  const bool isBalance =
      request.gmcommandtype() == records::SetProperty || request.gmcommandtype() == records::ChangeProperty;
  if (!isBalance) context.RequestFullSync();
  return outcome;
}

// Leaves the player's record alone. A clock at or before the epoch is answered with 1.
SERVER_COMMAND(SyncServerTime) {
  response.set_servertimestamp(std::max<int64_t>(1, context.now));  // the client treats 0 as an error
  return {};
}

// Sends the view made for the client, not the record as it is stored.
SERVER_COMMAND(FetchPlayerData) {
  response.set_userid(context.user);
  *response.mutable_playerdata() = ClientViewOf(context.game, context.Player());
  return {};
}

// Any state but these two is rejected before the racing flag is set.
SERVER_COMMAND(SyncGameState) {
  if (request.gamestate() != records::OnlineIdle && request.gamestate() != records::OnlineRacing)
    return Reject("That isn't a state of a player in the game.");
  context.SetRacing(request.gamestate() == records::OnlineRacing);
  response.set_userid(context.user);
  response.set_gamestate(request.gamestate());
  return {};
}

// Each value type has its own map, so one key can hold an Int and a String side by side.
SERVER_COMMAND(CloudSave) {
  const std::string& key = request.key();
  records::CloudSaveInfoMap& values = *context.Player().mutable_cloudsavedata()->mutable_infomap();
  constexpr size_t kMaxKeyBytes = 64;
  constexpr size_t kMaxStringBytes = 4096;
  // Limits are in bytes and inclusive: a key of 64 passes, one of 65 doesn't. The string is
  // measured whatever the value type is.
  if (key.empty() || key.size() > kMaxKeyBytes || request.valuestring().size() > kMaxStringBytes)
    return Reject("This is too long to be kept.");
  response.set_userid(context.user);
  response.set_key(key);
  response.set_valuetype(request.valuetype());
// Stores the value, echoes it in the response and leaves the switch. The `break` is part of the
// macro, so the cases below don't fall through.
#define STORE(map, value)                                                    \
  records::EntryOf(*values.mutable_##map(), key).set_value(request.value()); \
  response.set_##value(request.value());                                     \
  break
  switch (request.valuetype()) {
    case records::Bool: STORE(mapbool, valuebool);
    case records::Int: STORE(mapint, valueint);
    case records::Long: STORE(maplong, valuelong);
    case records::Float: STORE(mapfloat, valuefloat);
    case records::String: STORE(mapstring, valuestring);
    default: return Reject("There is no such kind of value.");
  }
#undef STORE
  // Measured with the new value in place, so replacing a value counts only its new size.
  if (values.ByteSizeLong() > kMaxCloudSaveBytes) return Reject("There is no more room for this.");
  return {};
}

}  // namespace server
