#pragma once
#include <atomic>
#include <cstdint>

namespace engine {

/// A calendar day and time of day.
struct DateTime {
  int year = 1970, month = 1, day = 1;  ///< month and day from 1
  int hour = 0, minute = 0, second = 0;
  int weekday = 4;  ///< Sunday 0 to Saturday 6
};

DateTime ToDateTime(int64_t secondsSince1970);
int64_t ToSeconds(const DateTime& date);  ///< since 1970; the weekday doesn't matter

/// The time of day of the device, or one set by hand in tests and runs without a window. Any thread may read it.
class Clock {
 public:
  int64_t UtcMilliseconds() const;
  int64_t UtcSeconds() const { return UtcMilliseconds() / 1000; }
  DateTime Local() const { return ToLocal(UtcSeconds()); }
  DateTime ToLocal(int64_t secondsSince1970) const;  ///< by the device's time zone

  /// From now on the clock stands still, but for Advance.
  void SetManual(int64_t utcMilliseconds, int secondsEastOfUtc = 0);
  void Advance(double seconds) { byHandMilliseconds_ += seconds * 1000; }  ///< no effect on the device's time
  bool IsManual() const { return byHand_; }

 private:
  std::atomic<bool> byHand_ = false;
  std::atomic<int> secondsEast_ = 0;
  std::atomic<double> byHandMilliseconds_ = 0;
};

}  // namespace engine
