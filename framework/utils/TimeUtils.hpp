#pragma once
#include <cstdint>
#include <string>

#include "engine/core/Clock.hpp"

/// Days, timers and offers follow the server's clock. Timestamps are Unix seconds unless the name says milliseconds;
/// days change at 00:00 UTC.
namespace framework::TimeUtils {

/// The device's clock that all times are read from. Each game sets it before start-up, which also forgets the
/// offset to the previous game's server.
void SetClock(const engine::Clock* clock);

int64_t GetNowClientTimestamp();
int64_t GetNowClientTimestampMillisecond();
int64_t GetNowTimestamp();    ///< corrected by the server's time
int64_t TimeGapWithServer();  ///< s
void SyncServerTime(int64_t serverTimestamp);

int64_t GetDayQuotient(int64_t timestamp);  ///< days since the epoch
bool IsToday(int64_t timestamp);
bool IsSameday(int64_t first, int64_t second);
int64_t GetTodayZeroOClockTimestamp();
int64_t GetTomorrowZeroOClockTimestamp();

engine::DateTime TimeStampToDateTimeUTC(int64_t timestamp);
engine::DateTime TimeStampToDateTimeLocalZone(int64_t timestamp);
std::string TimestampToStringUTC(int64_t timestamp);  ///< yyyy-MM-dd HH:mm:ss
std::string TimestampToStringLocalZone(int64_t timestamp);
int64_t GetTimestampFromFormatedString(const std::string& text);  ///< the same format; 0 if invalid

// The game doesn't use these yet.
int64_t GetNowTimestampMillisecond();
void SyncServerTimeMillisecond(int64_t serverTimestamp);
int64_t DateTime2TimestampUTC(const engine::DateTime& date);

}  // namespace framework::TimeUtils

namespace framework {

/// Durations of UI animations, in seconds.
struct TimeConst {
  static constexpr float PanelSlideOutDuraion = 0.333f;
  static constexpr float PopupTipFadeDuration = 0.333f;
  static constexpr float PanelZoomOutDuration = 0.333f;  ///< the game doesn't use it yet
};

}  // namespace framework
