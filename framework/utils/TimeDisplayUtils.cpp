/*
 * Formats durations, race times and dates for display. A count of seconds is split once into days,
 * hours, minutes and seconds, and the formatters join the parts they need, several of them by
 * cutting down the hh:mm:ss text. Negative durations are answered before the split, because the
 * division would make the parts negative.
 */
#include "framework/utils/TimeDisplayUtils.hpp"

#include <cmath>
#include <string_view>

#include "framework/utils/TimeUtils.hpp"

namespace framework::TimeDisplayUtils {

namespace {

constexpr int64_t kSecondsPerDay = 86400;

struct Duration {
  int64_t days;
  int64_t hours;
  int64_t minutes;
  int64_t seconds;
  // Each part wraps at the next larger one, so together they make up the whole: 93784 is 1 day, 2
  // hours, 3 minutes and 4 seconds.
  explicit Duration(int64_t all)
      : days(all / kSecondsPerDay), hours(all / 3600 % 24), minutes(all / 60 % 60), seconds(all % 60) {}
};

constexpr std::string_view kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                        "July",    "August",   "September", "October", "November", "December"};

std::string Date(std::string_view month, const engine::DateTime& date) {
  return std::string(month) + " " + IfNumLessThan10AddZero(date.day) + ", " + std::to_string(date.year);
}

std::string Join(const std::string& separator, int64_t a, int64_t b, int64_t c) {
  return IfNumLessThan10AddZero(a) + separator + IfNumLessThan10AddZero(b) + separator + IfNumLessThan10AddZero(c);
}

}  // namespace

std::string IfNumLessThan10AddZero(int64_t number) {
  return (number <= 9 ? "0" : "") + std::to_string(number);
}

std::string GetTimeDiffShowAll(int64_t seconds, const std::string& separator) {
  if (seconds < 0) return std::to_string(seconds);
  const Duration time(seconds);
  // From a day on, the seconds are left out to keep three fields: 93784 gives "1:02:03" with a
  // colon and "1d02h03m" with no separator. Without a separator, leading units that are zero
  // vanish too: 3605 gives "01h00m05s", 5 gives "05s" and 0 gives "0".
  if (!separator.empty())
    return time.days >= 1 ? std::to_string(time.days) + separator + IfNumLessThan10AddZero(time.hours) + separator +
                                IfNumLessThan10AddZero(time.minutes)
                          : Join(separator, time.hours, time.minutes, time.seconds);
  const std::string minutes = IfNumLessThan10AddZero(time.minutes) + "m";
  const std::string rest = IfNumLessThan10AddZero(time.seconds) + "s";
  if (time.days >= 1) return std::to_string(time.days) + "d" + IfNumLessThan10AddZero(time.hours) + "h" + minutes;
  if (time.hours >= 1) return IfNumLessThan10AddZero(time.hours) + "h" + minutes + rest;
  if (time.minutes >= 1) return minutes + rest;
  return time.seconds >= 1 ? rest : "0";
}

std::string GetTimeGaphhmmss(int64_t seconds) {
  if (seconds < 0) return "00:00:00";
  const Duration time(seconds);
  // Whole days are dropped, so 90000 gives "01:00:00". A caller that can reach a day has to show
  // the days itself, as GetActivityEndDisplay does.
  return Join(":", time.hours, time.minutes, time.seconds);
}

std::string GetTimeDiff(int32_t seconds) {
  return seconds < 0 ? "0" : GetTimeGaphhmmss(seconds);
}

std::string GetTimeGapmmss(int64_t seconds) {
  // Cuts off the hours and their colon: 3725 is "01:02:05" and becomes "02:05".
  return seconds < 0 ? "00:00" : GetTimeGaphhmmss(seconds).substr(3);
}

std::string GetActivityEndDisplay(int64_t seconds) {
  if (seconds < kSecondsPerDay) return GetTimeGaphhmmss(seconds);
  // Days are rounded down, so 172799 is still "1 Day" and 172800 is "2 Days".
  return std::to_string(seconds / kSecondsPerDay) + (seconds < 2 * kSecondsPerDay ? " Day" : " Days");
}

std::string GetMillionSecond(float number) {
  const double fraction = static_cast<double>(number) - std::trunc(static_cast<double>(number));
  // The remainder catches a fraction that rounds up to a full second: 1.9996 gives 1000
  // thousandths, which become "00" instead of a third digit.
  const auto thousandths = static_cast<int64_t>(std::llround(std::abs(fraction) * 1000)) % 1000;
  return IfNumLessThan10AddZero(thousandths / 10);
}

std::string GetRaceTimeDisplay(float seconds) {
  if (std::floor(seconds) < 0) return "0";
  // Round the whole time once, or 65.9996 s would show the next second's hundredths with the previous second.
  const int64_t milliseconds = std::llround(static_cast<double>(seconds) * 1000);
  const Duration time(milliseconds / 1000);
  // Hundredths are cut, not rounded: 65.239 s is 65239 ms and shows as "01:05:23". Whole hours are
  // dropped.
  return Join(":", time.minutes, time.seconds, milliseconds % 1000 / 10);
}

std::string GetHHmmssUTC(int64_t timestamp) {
  return TimeUtils::TimestampToStringUTC(timestamp).substr(11);
}

std::string GetShorthandDateString(const engine::DateTime& date) {
  // Maps months 1 to 12 to indices 0 to 11: 1 + 11 leaves 0, 12 + 11 leaves 11. A month of 0 lands
  // on the last entry and stays within the array.
  return Date(kMonths[(date.month + 11) % 12].substr(0, 3), date);
}

std::string GetFullDateString(const engine::DateTime& date) {
  return Date(kMonths[(date.month + 11) % 12], date);
}

int GetDayOffset(const engine::DateTime& older, const engine::DateTime& newer) {
  // Counts full spans of 24 hours, not midnights: 23:00 to 01:00 the next day is 0. The result is
  // negative if the second date is a day or more earlier.
  return static_cast<int>((engine::ToSeconds(newer) - engine::ToSeconds(older)) / kSecondsPerDay);
}

std::string GetOClockDisplay(int hour) {
  // Noon and midnight both leave 0 and show as 12: 0 gives "12:00 AM", 12 gives "12:00 PM", and 24
  // starts over at "12:00 AM".
  return std::to_string(hour % 12 == 0 ? 12 : hour % 12) + (hour % 24 >= 12 ? ":00 PM" : ":00 AM");
}

}  // namespace framework::TimeDisplayUtils
