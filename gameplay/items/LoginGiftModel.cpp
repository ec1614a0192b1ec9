/*
 * Picks the login gift for the player's current weekday and leaves it in CurrentConfig, falling
 * back to the table's first entry.
 */
#include "gameplay/items/LoginGiftModel.hpp"

#include <algorithm>
#include <chrono>

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace gameplay {

void LoginGiftModel::InitCurrentConfig() {
  namespace TimeUtils = framework::TimeUtils;
  const engine::DateTime local = TimeUtils::TimeStampToDateTimeLocalZone(TimeUtils::GetNowClientTimestamp());
  // Reading the local clock time as if it were UTC makes the day change at local midnight.
  const std::chrono::days day(TimeUtils::GetDayQuotient(TimeUtils::DateTime2TimestampUTC(local)));
  // ISO numbering runs from Monday as 1 to Sunday as 7.
  const auto weekday = static_cast<int>(std::chrono::weekday(std::chrono::sys_days(day)).iso_encoding());

  const auto& gifts = framework::LoginGiftConfigModel::Instance();
  const auto found = std::ranges::find(gifts.List(), weekday, &records::LoginGiftConfig::alivedaysinweek);
  CurrentConfig = found == gifts.List().end() ? gifts.FirstConfig() : &*found;
}

}  // namespace gameplay
