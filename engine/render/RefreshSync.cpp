#include "engine/render/RefreshSync.hpp"

#include <algorithm>
#include <limits>
#include <numeric>

namespace engine {

double RefreshSync::ReportedRate() const {
  constexpr int kUsualRate = 60;
  return settings_->refreshRate > 0 ? settings_->refreshRate : kUsualRate;
}

int RefreshSync::RefreshesPerFrame() const {
  constexpr double kTolerance = 1.03;  // 59.94 frames a second pass for 60
  if (settings_->frameRate <= 0) return 1;
  return std::max(1, static_cast<int>(kTolerance * refreshRate_ / settings_->frameRate));
}

bool RefreshSync::IsTimed() const {
  return settings_->frameRate > 0 && interval_ < RefreshesPerFrame();
}

void RefreshSync::Configure(const Settings& settings) {
  if (settings_ != settings) {
    settings_ = settings;
    refreshRate_ = ReportedRate();
    longestInterval_ = std::numeric_limits<int>::max();
  }
  const int wanted = settings.verticalSync ? std::min(RefreshesPerFrame(), longestInterval_) : 0;
  if (wanted == requestedInterval_) return;
  requestedInterval_ = wanted;
  interval_ = setInterval_(wanted);
  frameTimes_.clear();
}

double RefreshSync::FrameDrawn(const Settings& settings, double now) {
  constexpr double kForgetting = 0.99;  // per frame
  Configure(settings);
  drawingTime_ *= kForgetting;
  if (lastShown_) drawingTime_ = std::max(drawingTime_, now - beginTime_);
  return IsTimed() ? showTime_ : now;
}

double RefreshSync::FrameShown(double now) {
  constexpr double kMargin = 0.001;  // s
  if (lastShown_) frameTimes_.push_back(now - *lastShown_);
  lastShown_ = beginTime_ = now;
  CorrectRefreshRate();
  if (IsTimed()) {
    const double frameTime = RefreshesPerFrame() / refreshRate_;
    showTime_ = std::max(showTime_, now - frameTime) + frameTime;
    beginTime_ = std::max(now, showTime_ - drawingTime_ - kMargin);
  }
  return beginTime_;
}

void RefreshSync::FrameSkipped() {
  lastShown_.reset();
  frameTimes_.clear();
}

/// The report can be wrong: on X11, SDL doesn't notice a change. The pace at which the driver takes frames shows it.
void RefreshSync::CorrectRefreshRate() {
  constexpr double kMinDuration = 1;  // s
  constexpr size_t kMinFrames = 10;
  const double duration = std::accumulate(frameTimes_.begin(), frameTimes_.end(), 0.0);
  if (duration < kMinDuration || frameTimes_.size() < kMinFrames) return;
  const auto [shortest, longest] = std::ranges::minmax(frameTimes_);
  const double frameRate = static_cast<double>(frameTimes_.size()) / duration;
  const double measuredRate = frameRate * interval_;
  frameTimes_.clear();

  constexpr double kFastestScreen = 1000;  // Hz
  constexpr double kTolerance = 1.15;      // the driver takes the first frames at once
  constexpr double kEvenness = 1.3;        // the frame times of a slow computer differ by more
  if (measuredRate > kFastestScreen) {     // it doesn't wait at all
    refreshRate_ = ReportedRate();
    longestInterval_ = 0;
  } else if (measuredRate > kTolerance * refreshRate_) {
    refreshRate_ = std::max(measuredRate, ReportedRate());
  } else if (interval_ > 1 && kTolerance * frameRate < settings_->frameRate && longest < kEvenness * shortest) {
    // The screen is slower, or shows frames whenever they come, for which an interval above 1 is too long.
    refreshRate_ = measuredRate;
    longestInterval_ = RefreshesPerFrame();
  }
}

}  // namespace engine
