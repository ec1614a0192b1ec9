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
  std::vector<float> cornerLimits;  // m/s
  for (const Way& way : kWays) {
    const std::vector<float> offsets = MinimizeCurvature(middle, way);
    Path line;
    for (size_t i = 0; i < count; ++i)
      line.push_back({Lap::LateralPoint(middle[i], offsets[i]), path.qvaiWaypointSpeed[i].transform.rotation});
    vehicle_sim::PathTools::AlignElements(line, up);
    for (size_t i = 0; i < count; ++i) {
      vehicle_sim::QVAICore_WPNavigatorValue point;
      point.originalPostion = line[i].position;
      point.originalRotation = line[i].rotation;
      path.qvaiWaypointNavigator[i].valuesList.push_back(point);
    }
    path.navigatorPresetNameList.push_back(way.name);
    ++path.numberOfNavigatorPreset;
    if (!line_.empty()) continue;

    // The first lane is the racing line: it gives the rubber marks and the speed profile.
    const float share = static_cast<float>(count) / static_cast<float>(lap.Count());
    for (size_t i = 0; i < lap.Count(); ++i) {
      const float at = static_cast<float>(i) * share;
      const auto first = static_cast<size_t>(at);
      line_.push_back(Lerp(offsets[first % count], offsets[(first + 1) % count], at - static_cast<float>(first)));
    }
    std::vector<float> bends;
    for (size_t i = 0; i < count; ++i) bends.push_back(CurvatureAt(line, i));
    cornerLimits = BrakingLimits(bends, lap.Length() / static_cast<float>(count));
    const std::vector<float> speeds = Speeds(bends, lap.Length() / static_cast<float>(count));
    for (size_t i = 0; i < count; ++i) {
      path.qvaiWaypointSpeed[i].curveStraightnessForSpeedList[1] = speeds[i] / kFastest;
      seconds_ += lap.Length() / static_cast<float>(count) / speeds[i];
    }
  }
  manager.CurveStraighnessForSpeed(0);
  // The automatic measure slows cars for 100 m before any corner, and to walking pace in hairpins. Raise it to what the
  // racing line allows, so that a car's own grip sets its pace on every track.
  constexpr float kFullStraightnessSpeed = 56;  // m/s; about the top speed of the slowest car
  for (size_t i = 0; i < count; ++i) {
    float& straightness = path.qvaiWaypointSpeed[i].curveStraightnessForSpeedList[0];
    straightness = std::max(straightness, Clamp01(cornerLimits[i] / kFullStraightnessSpeed));
  }
  manager.CurveStraighnessForNavigator(0);
  manager.SetIsLoop(0);
  points_ = std::move(path);
}

}  // namespace tracks
