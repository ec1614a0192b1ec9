/*
 * Chooses a row of the login gift table by the weekday on the device's clock and keeps a pointer
 * to it in CurrentConfig.
 */
#include "gameplay/base/items/LoginGiftModel.hpp"

#include <algorithm>

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace gameplay {

void LoginGiftModel::InitCurrentConfig() {
  namespace TimeUtils = framework::TimeUtils;
  constexpr int kSunday = 7;  // the table counts from Monday as 1
  const int daysSinceSunday = TimeUtils::TimeStampToDateTimeLocalZone(TimeUtils::GetNowClientTimestamp()).weekday;
  // Sunday comes as 0 and becomes 7; Monday to Saturday, 1 to 6, already agree with the table.
  const int weekday = daysSinceSunday == 0 ? kSunday : daysSinceSunday;

  const auto& gifts = framework::LoginGiftConfigModel::Instance();
  const auto found = std::ranges::find(gifts.List(), weekday, &records::LoginGiftConfig::alivedaysinweek);
  CurrentConfig = found == gifts.List().end() ? gifts.FirstConfig() : &*found;
}

}  // namespace gameplay
