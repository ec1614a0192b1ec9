#pragma once
#include <atomic>
#include <cstdint>

namespace engine {

/// A calendar day and time of day.
struct DateTime {
  int year = 1970;
  int month = 1;  ///< 1 to 12
  int day = 1;    ///< 1 to 31
  int hour = 0;
  int minute = 0;
  int second = 0;
  int weekday = 4;  ///< Sunday 0 to Saturday 6
};

DateTime ToDateTime(int64_t secondsSince1970);
int64_t ToSeconds(const DateTime& date);  ///< Unix time; ignores the weekday

/// The date and the passing of time: the system's clocks, or a manual clock in tests and headless runs. Thread-safe.
class Clock {
 public:
  int64_t UtcMilliseconds() const;
  int64_t UtcSeconds() const { return UtcMilliseconds() / 1000; }
  /// For measuring how much time passes: setting the system clock doesn't affect it. Starts anywhere.
  int64_t SteadyMilliseconds() const;
  DateTime Local() const { return ToLocal(UtcSeconds()); }
  DateTime ToLocal(int64_t secondsSince1970) const;  ///< in the device's time zone

  /// Switches to a manual clock, which moves only through Advance. Later calls set its date but not its steady time.
  void SetManual(int64_t utcMilliseconds, int utcOffsetSeconds = 0);
  /// Affects the manual clock only.
  void Advance(double seconds) {
    manualMilliseconds_ += seconds * 1000;
    manualSteadyMilliseconds_ += seconds * 1000;
  }
  bool IsManual() const { return manual_; }

 private:
  std::atomic<bool> manual_ = false;
  std::atomic<int> utcOffsetSeconds_ = 0;
  std::atomic<double> manualMilliseconds_ = 0;
  std::atomic<double> manualSteadyMilliseconds_ = 0;
};

}  // namespace engine
