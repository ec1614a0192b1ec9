/*
 * Converts between Unix seconds and calendar dates, and reads either the system clocks or the
 * manual values. ToLocal adds the zone's offset to the UTC seconds and lets ToDateTime split the
 * sum, so the calendar arithmetic itself knows no time zones.
 */
#include "engine/core/Clock.hpp"

#include <chrono>
#include <ctime>

namespace engine {

DateTime ToDateTime(int64_t seconds) {
  using namespace std::chrono;
  const sys_seconds time{std::chrono::seconds(seconds)};
  // Rounds down before 1970 too: second -1 belongs to day -1, at 23:59:59.
  const sys_days days = floor<std::chrono::days>(time);
  const year_month_day date(days);
  const hh_mm_ss clock(time - days);
  return {static_cast<int>(date.year()),
          static_cast<int>(static_cast<unsigned>(date.month())),
          static_cast<int>(static_cast<unsigned>(date.day())),
          static_cast<int>(clock.hours().count()),
          static_cast<int>(clock.minutes().count()),
          static_cast<int>(clock.seconds().count()),
          static_cast<int>(weekday(days).c_encoding())};
}

int64_t ToSeconds(const DateTime& date) {
  using namespace std::chrono;
  // Days and times beyond their range carry over: 30 February 2026 gives 2 March, and hour 24 the
  // next midnight.
  const sys_days days = year(date.year) / date.month / date.day;
  return duration_cast<seconds>(days.time_since_epoch()).count() + date.hour * 3600 + date.minute * 60 + date.second;
}

int64_t Clock::UtcMilliseconds() const {
  if (manual_) return static_cast<int64_t>(manualMilliseconds_);
  using namespace std::chrono;
  return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

int64_t Clock::SteadyMilliseconds() const {
  if (manual_) return static_cast<int64_t>(manualSteadyMilliseconds_);
  // Unlike std::chrono::steady_clock, this one goes on while the machine sleeps.
  std::timespec time{};
  clock_gettime(CLOCK_BOOTTIME, &time);
  return time.tv_sec * int64_t{1000} + time.tv_nsec / 1'000'000;
}

DateTime Clock::ToLocal(int64_t utc) const {
  if (manual_) return ToDateTime(utc + utcOffsetSeconds_);
  const std::time_t time = utc;
  std::tm local{};
  localtime_r(&time, &local);
  // tm_gmtoff is the offset at that moment, summer time included.
  return ToDateTime(utc + local.tm_gmtoff);
}

void Clock::SetManual(int64_t utcMilliseconds, int utcOffsetSeconds) {
  manualMilliseconds_ = static_cast<double>(utcMilliseconds);
  utcOffsetSeconds_ = utcOffsetSeconds;
  // Set last, so that a reader who sees the flag also finds the date and offset.
  manual_ = true;
}

}  // namespace engine
