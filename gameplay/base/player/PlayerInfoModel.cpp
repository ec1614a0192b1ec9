/*
 * Works out the statistics of a player: mileage, medals, owned cars and play time. The first three
 * read the record passed in, while the play time joins the own record with EnterGameTimestamp.
 * That is set when EnterGameSuccess arrives, so the listener has to be in place before the player
 * enters.
 */
#include "gameplay/base/player/PlayerInfoModel.hpp"

#include <algorithm>

#include "engine/core/Text.hpp"
#include "framework/Settings.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"

namespace gameplay {

void PlayerInfoModel::AddListener() {
  framework::Listen<&PlayerInfoModel::OnEnterGame>(framework::GamePlayMessageID::EnterGameSuccess, this);
}

void PlayerInfoModel::OnEnterGame() {
  EnterGameTimestamp = framework::TimeUtils::GetNowTimestamp();
}

float PlayerInfoModel::GetMileage(const PlayerData& player) {
  const auto& achievements = player.achievementdata().mapachievementinfo().infomap();
  const int type = static_cast<int>(records::AchievementType::TotalMileage);
  return static_cast<float>(records::ValueOf(achievements, type).currentcondition());
}

std::string PlayerInfoModel::GetMileageDisplay(const PlayerData& player) {
  const bool isMetric = framework::CurrentSettings().SpeedUnit() == framework::SpeedUnitType::KPH;
  const float kilometres = GetMileage(player);
  // Kilometres to miles has the same factor as KPH to MPH, so the speed conversion serves for
  // distances too: 100 km are about 62.1 miles.
  const float distance = isMetric ? kilometres : framework::SpeedUnitUtils::GetMPHFromKPH(kilometres);
  return engine::FormatFixed(distance, 1) + (isMetric ? "km" : "miles");
}

int PlayerInfoModel::GetMedalCount(const PlayerData& player, int medal) {
  const auto& bestRuns = player.raceeventdata().raceinfomap().bestlapinfomap();
  return static_cast<int>(
      std::ranges::count_if(bestRuns, [medal](const auto& entry) { return entry.value().bestmedal() == medal; }));
}

int PlayerInfoModel::GetOwnedVehicleCount(const PlayerData& player) {
  return player.playervehicledata().ownedvehicleinfomap().infomap_size();
}

int64_t PlayerInfoModel::GetTotalGamePlayTime() const {
  // Before the first login the record is empty and EnterGameTimestamp is still 0; without this
  // check the result would be the whole current timestamp.
  if (!CurrentPlayer().has_playerinfodata()) return 0;
  const int64_t sinceLogin = framework::TimeUtils::GetNowTimestamp() - EnterGameTimestamp;
  // With 3600 s in the record and an entry 120 s ago, this gives 3720 s.
  return CurrentPlayer().playerinfodata().totalgameplaytime() + sinceLogin;
}

// Answers before it returns and calls at most one of the two callbacks; an empty one is skipped.
// Before the first login there is no own record, so each ID fails. The record given to onSuccess
// is the model's own, so it should be read at once and not kept by reference.
void PlayerInfoModel::GetPlayerDataByUID(uint64_t userID, const std::function<void(const PlayerData&)>& onSuccess,
                                         const framework::Callback& onFailure) {
  const PlayerData* own = PlayerDataModel::Instance().Data();
  const bool isOwn = own && own->id() == userID;
  if (isOwn && onSuccess) onSuccess(*own);
  if (!isOwn && onFailure) onFailure();
}

}  // namespace gameplay
