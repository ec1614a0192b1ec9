#pragma once
#include <functional>
#include <optional>
#include <vector>

namespace engine {

/// Shows each frame for the same number of the screen's refreshes, or motion would stutter. That number is the largest
/// that still gives the wanted frame rate: 60 frames a second become 75 on a screen of 75 Hz, and 72 on one of 144 Hz.
///
/// Usually the driver keeps the time, by the swap interval: the number of refreshes that it waits for. A timer does
/// where vertical sync is off or refused, or no interval above 1 works, as on Wayland and with a variable refresh rate.
///
/// All times are in seconds on one clock.
class RefreshSync {
 public:
  struct Settings {
    int frameRate = 0;    ///< frames a second, at least; 0: no cap
    int refreshRate = 0;  ///< Hz, as reported; 0: unknown
    bool verticalSync = true;
    bool operator==(const Settings&) const = default;
  };
  /// Asks the driver for a swap interval, and returns the one in force.
  using SetInterval = std::function<int(int interval)>;

  explicit RefreshSync(SetInterval setInterval) : setInterval_(std::move(setInterval)) {}

  double FrameDrawn(const Settings& settings, double now);  ///< returns when to show it
  /// Returns when to begin the next frame: as late as its drawing allows, so that it shows the latest input.
  double FrameShown(double now);
  void FrameSkipped();

 private:
  double ReportedRate() const;
  int RefreshesPerFrame() const;
  bool IsTimed() const;
  void Configure(const Settings& settings);
  void CorrectRefreshRate();
  void DoubtInterval(double frameRate);

  const SetInterval setInterval_;
  std::optional<Settings> settings_;
  double refreshRate_ = 0;  ///< Hz, as reported or measured
  int longestInterval_ = 0;
  int requestedInterval_ = -1;
  int interval_ = 0;

  double showTime_ = 0;
  double beginTime_ = 0;
  double drawingTime_ = 0;           ///< the most that recent frames took
  std::optional<double> lastShown_;  ///< unless a frame has been skipped since
  std::vector<double> frameTimes_;
  std::optional<double> slowFrameRate_;  ///< that put the interval in doubt
};

}  // namespace engine
