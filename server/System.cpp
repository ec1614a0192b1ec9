#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Economy.hpp"
#include "server/Players.hpp"
#include "server/Texts.hpp"

namespace server {
namespace {

using records::PlayerData;

/// "Cash", "5000"
Outcome ChangeBalance(Turn& turn, const google::protobuf::RepeatedPtrField<std::string>& words, bool add) {
  if (words.size() != 2) return Refuse("Expected the name of a balance and a whole number.");
  return CorrectBalance(turn, words[0], words[1], add);
}

Outcome SetCheckIn(Turn& turn, const google::protobuf::RepeatedPtrField<std::string>& words) {
  int days = 0, group = 0, grade = 0;
  int64_t latest = 0;
  if (words.size() != 4 || !ReadWhole(words[0], days) || !ReadWhole(words[1], group) || !ReadWhole(words[2], latest) ||
      !ReadWhole(words[3], grade))
    return Refuse("Expected days, group, time and grade.");
  records::CheckInData& checkIn = *turn.Player().mutable_checkindata();
  checkIn.set_continuouscheckindays(days);
  checkIn.set_continuouscheckingroupid(group);
  checkIn.set_latestcheckintimestamp(latest);
  checkIn.set_continuouscheckingrade(grade);
  return {};
}

/// Puts one record back to what a new player has.
Outcome Reset(Turn& turn, int field) {
  PlayerData fresh = std::move(*NewPlayer(turn.game, turn.user, "").mutable_data());
  // Two runs must never have the same number.
  fresh.mutable_raceeventdata()->set_racesequenceid(turn.Player().raceeventdata().racesequenceid());
  PlayerData& player = turn.Player();
  player.GetReflection()->SwapFields(&player, &fresh, {PlayerData::descriptor()->FindFieldByNumber(field)});
  AssignCheckInGroups(turn);
  return {};
}

Outcome FinishAllRaces(Turn& turn) {
  auto& best = *turn.Player().mutable_raceeventdata()->mutable_raceinfomap()->mutable_bestlapinfomap();
  for (const records::RaceEventConfig& event : turn.Table<records::RaceEventConfig>().List()) {
    records::RaceEventInfo& run = *records::EntryOf(best, event.id()).mutable_value();
    run.set_raceeventid(event.id());
    run.set_raceeventstate(records::FinishRace);
    run.set_raceresultrank(1);
    run.set_bestmedal(1);
    run.set_raceresulttime(event.goldmedaltime());
    run.set_averagespeed(event.goldmedalspeed());
    run.set_finishlinespeed(event.goldmedalspeed());
    run.set_finishtimestampmillisecond(turn.game.clock.UtcMilliseconds());
  }
  return {};
}

Outcome RunTool(Turn& turn, const protocol::GM_Client2Server& request) {
  switch (request.gmcommandtype()) {
    case records::SetProperty: return ChangeBalance(turn, request.gmparams(), false);
    case records::ChangeProperty: return ChangeBalance(turn, request.gmparams(), true);
    case records::SetCheckInData: return SetCheckIn(turn, request.gmparams());
    case records::FinishAllRaceEvent: return FinishAllRaces(turn);
    case records::ResetFriendData: LeaveFriends(turn); return Reset(turn, PlayerData::kFriendsDataFieldNumber);
    case records::ResetCheckInData: return Reset(turn, PlayerData::kCheckInDataFieldNumber);
    case records::ResetCloudSaveData: return Reset(turn, PlayerData::kCloudSaveDataFieldNumber);
    case records::ResetAchievementData: return Reset(turn, PlayerData::kAchievementDataFieldNumber);
    case records::ResetShareData: return Reset(turn, PlayerData::kShareDataFieldNumber);
    case records::ResetNoticeData: return Reset(turn, PlayerData::kNoticeDataFieldNumber);
    case records::ResetPlayerVehicleData: return Reset(turn, PlayerData::kPlayerVehicleDataFieldNumber);
    case records::ResetInviteData: return Reset(turn, PlayerData::kInviteDataFieldNumber);
    case records::ResetRaceEventData: return Reset(turn, PlayerData::kRaceEventDataFieldNumber);
    case records::ResetAdsData: return Reset(turn, PlayerData::kAdsDataFieldNumber);
    default: return Refuse("This server doesn't offer that.");
  }
}

}  // namespace

SERVER_COMMAND(GM) {
  answer.set_userid(turn.user);
  answer.set_gmcommandtype(request.gmcommandtype());
  if (!turn.game.settings.gameMaster) return Refuse("You aren't a game master.");
  Outcome outcome = RunTool(turn, request);
  const bool isBalance =
      request.gmcommandtype() == records::SetProperty || request.gmcommandtype() == records::ChangeProperty;
  if (!isBalance) turn.TellAll();
  return outcome;
}

SERVER_COMMAND(SyncServerTime) {
  answer.set_servertimestamp(std::max<int64_t>(1, turn.now));  // the game takes 0 for an error
  return {};
}

SERVER_COMMAND(FetchPlayerData) {
  answer.set_userid(turn.user);
  *answer.mutable_playerdata() = ForThePlayer(turn.game, turn.Player());
  return {};
}

SERVER_COMMAND(SyncGameState) {
  if (request.gamestate() != records::OnlineIdle && request.gamestate() != records::OnlineRacing)
    return Refuse("That isn't a state of a player in the game.");
  turn.SetRacing(request.gamestate() == records::OnlineRacing);
  answer.set_userid(turn.user);
  answer.set_gamestate(request.gamestate());
  return {};
}

SERVER_COMMAND(CloudSave) {
  const std::string& key = request.key();
  records::CloudSaveInfoMap& values = *turn.Player().mutable_cloudsavedata()->mutable_infomap();
  constexpr size_t kLongestKey = 64, kLongestText = 4096;
  if (key.empty() || key.size() > kLongestKey || request.valuestring().size() > kLongestText)
    return Refuse("This is too long to be kept.");
  answer.set_userid(turn.user);
  answer.set_key(key);
  answer.set_valuetype(request.valuetype());
#define STORE(map, value)                                                    \
  records::EntryOf(*values.mutable_##map(), key).set_value(request.value()); \
  answer.set_##value(request.value());                                       \
  break
  switch (request.valuetype()) {
    case records::Bool: STORE(mapbool, valuebool);
    case records::Int: STORE(mapint, valueint);
    case records::Long: STORE(maplong, valuelong);
    case records::Float: STORE(mapfloat, valuefloat);
    case records::String: STORE(mapstring, valuestring);
    default: return Refuse("There is no such kind of value.");
  }
#undef STORE
  if (values.ByteSizeLong() > kLargestCloudSave) return Refuse("There is no more room for this.");
  return {};
}

}  // namespace server
