#include "engine/render/RefreshSync.hpp"

#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "engine/core/Random.hpp"

namespace engine {
namespace {

constexpr int kAnyInterval = 99;

/// A screen and its driver, which lets one frame wait.
struct Screen {
  double refreshRate;
  int longestInterval = kAnyInterval;
  double repeatRate = 0;  ///< Hz, with a variable refresh rate: how often an old picture is shown again
  int interval = 0;
  double shown = 0;  ///< when the latest frame appears

  int SetInterval(int wanted) { return interval = std::min(wanted, longestInterval); }
  /// Returns when the driver takes the next frame.
  double Show(double now) {
    if (repeatRate > 0) return shown = std::max(now, shown + 1 / refreshRate + std::max(interval - 1, 0) / repeatRate);
    const double taken = interval > 0 ? std::max(now, shown) : now;
    const double refresh = std::floor(taken * refreshRate) + 1;
    shown = std::max(refresh, std::round(shown * refreshRate) + interval) / refreshRate;
    return taken;
  }
};

TEST(RefreshSyncTest, ShowsAllFramesForTheSameTime) {
  const struct {
    const char* name;
    Screen screen;
    RefreshSync::Settings settings;
    double frameRate;
    double load = 0.8;  ///< the share of a frame's time that its drawing takes
  } cases[] = {
      {"60 Hz", {59.94}, {60, 60}, 59.94},
      {"75 Hz", {74.97}, {60, 75}, 74.97},
      {"144 Hz", {143.98}, {60, 144}, 71.99},
      {"165 Hz", {164.83}, {60, 165}, 82.4},
      {"30 frames at 60 Hz", {59.94}, {30, 60}, 29.97},
      {"30 frames at 75 Hz", {74.97}, {30, 75}, 37.5},
      {"no interval above 1", {143.98, 1}, {60, 144}, 72},
      {"vertical sync refused", {74.97, 0}, {60, 75}, 75},
      {"vertical sync switched off", {143.98}, {60, 144, false}, 72},
      {"vertical sync that doesn't wait", {1e5}, {60, 60}, 60, 0.3},
      {"variable refresh rate", {144, kAnyInterval, 48}, {60, 144}, 72},
      {"unknown refresh rate", {74.97}, {60, 0}, 74.97},
      {"faster than reported", {143.98}, {60, 60}, 71.99, 0.3},
      {"slower than reported", {59.94}, {60, 144}, 59.94},
      {"slightly slower than reported", {99.98}, {30, 144}, 33.33},
  };
  // Twice the computer is busy with something else, too, and drawing takes longer.
  constexpr struct {
    double start;  // s
    double end;
    double load;
  } kBusyTimes[] = {{3, 5.5, 1.6}, {6.4, 9.4, 2.2}};
  constexpr double kSettlingTime = 16;
  constexpr double kEnd = 36;
  for (const auto& [name, given, settings, frameRate, load] : cases) {
    Screen screen = given;
    RefreshSync sync([&](int interval) { return screen.SetInterval(interval); });
    Random random(1);
    std::map<long, int> stays;  // by ms
    int frames = 0;
    for (double now = 0; now < kEnd;) {
      double currentLoad = load;
      for (const auto& busy : kBusyTimes)
        if (now > busy.start && now < busy.end) currentLoad = busy.load;
      now += currentLoad * static_cast<double>(random.Range(0.97f, 1.03f)) / frameRate;  // draws
      now = std::max(now, sync.FrameDrawn(settings, now));
      const double before = screen.shown;
      now = screen.Show(now);
      now = std::max(now, sync.FrameShown(now));
      if (now < kSettlingTime) continue;
      ++stays[std::lround((screen.shown - before) * 1000)];
      ++frames;
    }
    int usual = 0;
    for (const auto& [time, count] : stays) usual = std::max(usual, count);
    EXPECT_NEAR(frames / (kEnd - kSettlingTime), frameRate, 0.2) << name;
    EXPECT_GT(usual, 0.97 * frames) << name;
  }
}

}  // namespace
}  // namespace engine
