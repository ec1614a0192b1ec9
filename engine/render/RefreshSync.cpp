#include "engine/render/RefreshSync.hpp"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <span>

namespace engine {

namespace {

constexpr int kAnyInterval = std::numeric_limits<int>::max();

}  // namespace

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
    longestInterval_ = kAnyInterval;
    slowFrameRate_.reset();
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
  constexpr size_t kQueuedFrames = 8;  // while its queue fills, the driver takes them too fast
  if (frameTimes_.size() < kQueuedFrames + kMinFrames) return;
  const std::span times = std::span(frameTimes_).subspan(kQueuedFrames);
  const double duration = std::accumulate(times.begin(), times.end(), 0.0);
  if (duration < kMinDuration) return;
  std::ranges::sort(times);
  const size_t outliers = times.size() / 10;
  const double shortest = times[outliers];
  const double longest = times[times.size() - 1 - outliers];
  const double frameRate = static_cast<double>(times.size()) / duration;
  const double measuredRate = frameRate * interval_;
  frameTimes_.clear();

  constexpr double kFastestScreen = 1000;  // Hz
  constexpr double kTolerance = 1.15;      // a few late frames are no reason to change anything
  constexpr double kEvenness = 1.1;        // the frame times of most slow computers differ by more
  if (measuredRate > kFastestScreen) {     // it doesn't wait at all
    refreshRate_ = ReportedRate();
    longestInterval_ = 0;
  } else if (measuredRate > kTolerance * refreshRate_) {
    refreshRate_ = std::max(measuredRate, ReportedRate());
  } else if (interval_ > 1) {
    if (kTolerance * frameRate < settings_->frameRate && longest < kEvenness * shortest)
      DoubtInterval(frameRate);
    else
      slowFrameRate_.reset();
  } else if (interval_ == 1 && slowFrameRate_ && frameRate > kTolerance * *slowFrameRate_) {
    longestInterval_ = kAnyInterval;
  }
}

/// Even frames that come too slowly have one of two causes. Either the computer is busy, or the interval is too long:
/// the screen is slower than reported, or shows frames whenever they come. So an interval of 1 takes over until frames
/// come faster. If the longer one then brings exactly the same frame rate again, it is to blame.
void RefreshSync::DoubtInterval(double frameRate) {
  constexpr double kPrecision = 0.005;  // the pace of a busy computer varies by more
  if (slowFrameRate_ && std::abs(frameRate / *slowFrameRate_ - 1) < kPrecision) {
    refreshRate_ = frameRate * interval_;
    longestInterval_ = RefreshesPerFrame();
    slowFrameRate_.reset();
  } else {
    slowFrameRate_ = frameRate;
    longestInterval_ = 1;
  }
}

}  // namespace engine
