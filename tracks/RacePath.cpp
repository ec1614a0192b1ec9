#include "tracks/RacePath.hpp"

#include "engine/math/Numbers.hpp"
#include "tracks/Speeds.hpp"
#include "vehicle_sim/paths/PathTools.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace tracks {

using vehicle_sim::PathPoint;
using vehicle_sim::QVAI_WaypointInstance;
using vehicle_sim::QVAI_WaypointManager;
using vehicle_sim::PathTools::Path;

namespace {

constexpr float kEdgeMargin = 1.3f;  ///< m between a line and the road's edge: just over half a car

/// A lane: its lateral limits, as fractions of the usable half width.
struct Way {
  const char* name;
  float from;
  float to;
};
constexpr Way kWays[] = {{"Racing line", -1, 1}, {"Left", -1, -0.1f}, {"Right", 0.1f, 1}};
constexpr const Way& kRacingLine = kWays[0];  ///< gives the rubber marks and the speed profile

/// The minimum-curvature line, by projected Gauss-Seidel iteration. Returns lateral offsets.
std::vector<float> MinimizeCurvature(const std::vector<Lap::Station>& middle, const Way& way) {
  const size_t count = middle.size();
  const auto at = [&](size_t i) -> const Lap::Station& { return middle[i % count]; };
  std::vector<float> offsets(count);
  const auto position = [&](size_t i) { return at(i).position + at(i).right * offsets[i % count]; };
  constexpr int kPasses = 6000;
  for (int pass = 0; pass < kPasses; ++pass)
    for (size_t i = count; i < 2 * count; ++i) {
      const float half = std::max(0.0f, at(i).half - kEdgeMargin);
      // The offset that minimises the squared second differences; over-relaxed to converge faster.
      const Vec3 others = position(i - 2) - position(i - 1) * 4 - position(i + 1) * 4 + position(i + 2);
      const float best = -Dot(at(i).right, others + at(i).position * 6) / 6;
      float& offset = offsets[i % count];
      offset = std::clamp(offset + (best - offset) * 1.6f, half * way.from, half * way.to);
    }
  return offsets;
}

float CurvatureAt(const Path& path, size_t i) {
  const size_t count = path.size();
  const Vec3& before = path[(i + count - 1) % count].position;
  const Vec3& here = path[i].position;
  const Vec3& after = path[(i + 1) % count].position;
  const float turn = SignedAngle(here - before, after - here, Vec3::kUp) * kDegrees;
  return turn / std::max(0.1f, Distance(before, after) / 2);
}

/// Adds a lane to the waypoints and returns its line.
Path AddWay(QVAI_WaypointInstance& path, const Way& way, const std::vector<Lap::Station>& middle,
            const std::vector<float>& offsets, const std::vector<Vec3>& up) {
  Path line;
  for (size_t i = 0; i < middle.size(); ++i)
    line.push_back({Lap::LateralPoint(middle[i], offsets[i]), path.qvaiWaypointSpeed[i].transform.rotation});
  vehicle_sim::PathTools::AlignElements(line, up);
  for (size_t i = 0; i < middle.size(); ++i) {
    vehicle_sim::QVAICore_WPNavigatorValue point;
    point.originalPostion = line[i].position;
    point.originalRotation = line[i].rotation;
    path.qvaiWaypointNavigator[i].valuesList.push_back(point);
  }
  path.navigatorPresetNameList.push_back(way.name);
  ++path.numberOfNavigatorPreset;
  return line;
}

/// The automatic measure slows cars for 100 m before any corner, and to walking pace in hairpins. Raises it to what the
/// racing line allows, so that a car's own grip sets its pace on every track.
void RaiseStraightness(QVAI_WaypointInstance& path, const std::vector<float>& speedLimits) {
  constexpr float kFullStraightnessSpeed = 56;  // m/s; about the top speed of the slowest car
  for (size_t i = 0; i < speedLimits.size(); ++i) {
    float& straightness = path.qvaiWaypointSpeed[i].curveStraightnessForSpeedList[0];
    straightness = std::max(straightness, Clamp01(speedLimits[i] / kFullStraightnessSpeed));
  }
}

}  // namespace

RacePath::RacePath(const Lap& lap) {
  const size_t count = static_cast<size_t>(RoundToInt(lap.Length() / QVAI_WaypointInstance::kSpacing));
  std::vector<Lap::Station> middle;
  std::vector<Vec3> up;
  for (size_t i = 0; i < count; ++i) {
    middle.push_back(lap.Interpolate(lap.Length() * static_cast<float>(i) / static_cast<float>(count)));
    const Lap::Station& at = middle.back();
    up.push_back(Cross(at.forward, at.right + Vec3::kUp * at.crossSlope).Normalized());
  }

  QVAI_WaypointManager manager;
  manager.showLogs = false;
  manager.SetDefaultStraightnessParameters();
  manager.SetDefaultHeightDifferenceParameters();
  QVAI_WaypointInstance& path = manager.qvaiWaypointInstances.emplace_back();
  path.startingGridDistanceFromCenter = lap.At(0).half * 0.45f;
  path.speedPresetNameList = {"Automatic", "Driven"};
  path.numberOfSpeedPreset = 2;
  path.qvaiWaypointNavigator.resize(count);
  for (size_t i = 0; i < count; ++i) {
    path.qvaiWaypointSpeed.push_back({{middle[i].position, Quat::Look(middle[i].forward, up[i])}, {1, 1}, 1});
    path.raceWidths.push_back(middle[i].half * 2);
  }
  std::vector<float> bends;  // of the racing line
  for (const Way& way : kWays) {
    const std::vector<float> offsets = MinimizeCurvature(middle, way);
    const Path line = AddWay(path, way, middle, offsets, up);
    if (&way != &kRacingLine) continue;
    StoreLine(offsets, lap.Count());
    for (size_t i = 0; i < count; ++i) bends.push_back(CurvatureAt(line, i));
  }
  const float spacing = lap.Length() / static_cast<float>(count);
  const std::vector<float> speeds = Speeds(bends, spacing);
  for (size_t i = 0; i < count; ++i) {
    path.qvaiWaypointSpeed[i].curveStraightnessForSpeedList[1] = speeds[i] / kFastest;
    seconds_ += spacing / speeds[i];
  }
  manager.CurveStraighnessForSpeed(0);
  RaiseStraightness(path, BrakingLimits(bends, spacing));
  manager.CurveStraighnessForNavigator(0);
  manager.SetIsLoop(0);
  points_ = std::move(path);
}

/// Resamples the racing line's offsets at the lap's stations.
void RacePath::StoreLine(const std::vector<float>& offsets, size_t stations) {
  const size_t count = offsets.size();
  const float share = static_cast<float>(count) / static_cast<float>(stations);
  for (size_t i = 0; i < stations; ++i) {
    const float at = static_cast<float>(i) * share;
    const auto first = static_cast<size_t>(at);
    line_.push_back(Lerp(offsets[first % count], offsets[(first + 1) % count], at - static_cast<float>(first)));
  }
}

}  // namespace tracks
