#include "framework/utils/TimeUtils.hpp"

#include <atomic>

#include "engine/core/DateFormat.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework::TimeUtils {

namespace {

constexpr int64_t kDay = 86400;

const engine::Clock deviceClock;
std::atomic<const engine::Clock*> clock_ = &deviceClock;
std::atomic<int64_t> gap = 0;              ///< s
std::atomic<int64_t> gapMilliseconds = 0;  ///< nothing on the wire carries milliseconds yet

}  // namespace

void SetClock(const engine::Clock* clock) {
  clock_ = clock ? clock : &deviceClock;
  gap = 0;
  gapMilliseconds = 0;
}

int64_t GetNowClientTimestampMillisecond() {
  return clock_.load()->UtcMilliseconds();
}

int64_t GetNowClientTimestamp() {
  const int64_t now = GetNowClientTimestampMillisecond();
  const int64_t seconds = now / 1000;
  const int64_t rest = now % 1000;
  return seconds + (rest > 500 || (rest == 500 && seconds % 2 != 0) ? 1 : 0);  // round half to even
}

int64_t GetNowTimestamp() {
  return GetNowClientTimestamp() + gap;
}
int64_t GetNowTimestampMillisecond() {
  return GetNowClientTimestampMillisecond() + gapMilliseconds;
}
int64_t TimeGapWithServer() {
  return gap;
}

void SyncServerTime(int64_t serverTimestamp) {
  LogUtils::Info("serverTimestamp:", serverTimestamp);
  gap = serverTimestamp - GetNowClientTimestamp();
}

void SyncServerTimeMillisecond(int64_t serverTimestamp) {
  LogUtils::Info("serverTimestamp:", serverTimestamp);
  gapMilliseconds = serverTimestamp - GetNowClientTimestampMillisecond();
}

int64_t GetDayQuotient(int64_t timestamp) {
  return timestamp / kDay;
}
bool IsToday(int64_t timestamp) {
  return IsSameday(timestamp, GetNowTimestamp());
}
bool IsSameday(int64_t first, int64_t second) {
  return GetDayQuotient(first) == GetDayQuotient(second);
}
int64_t GetTodayZeroOClockTimestamp() {
  return GetNowTimestamp() / kDay * kDay;
}
int64_t GetTomorrowZeroOClockTimestamp() {
  return GetTodayZeroOClockTimestamp() + kDay;
}

engine::DateTime TimeStampToDateTimeUTC(int64_t timestamp) {
  return engine::ToDateTime(timestamp);
}

engine::DateTime TimeStampToDateTimeLocalZone(int64_t timestamp) {
  return clock_.load()->ToLocal(timestamp);
}

std::string TimestampToStringUTC(int64_t timestamp) {
  return engine::FormatDateTime(TimeStampToDateTimeUTC(timestamp));
}
std::string TimestampToStringLocalZone(int64_t timestamp) {
  return engine::FormatDateTime(TimeStampToDateTimeLocalZone(timestamp));
}
int64_t DateTime2TimestampUTC(const engine::DateTime& date) {
  return engine::ToSeconds(date);
}

int64_t GetTimestampFromFormatedString(const std::string& text) {
  const std::optional<engine::DateTime> date = engine::ParseDateTime(text);
  if (!date) {
    LogUtils::Error("parse error, dateTimeString: ", text);
    return 0;
  }
  const int64_t timestamp = engine::ToSeconds(*date);
  LogUtils::Info("dateTimeString: ", text, ", utcTimestamp: ", timestamp);
  return timestamp;
}

}  // namespace framework::TimeUtils
