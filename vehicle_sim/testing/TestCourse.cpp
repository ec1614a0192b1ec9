/*
 * Turns a list of corners into a drivable loop. Draw rounds each corner into an arc and joins the
 * arcs into a closed polyline; Make lays the ground, walks along that polyline at even steps to
 * place speed and navigator waypoints in pairs, and then has the manager derive curve data and the
 * starting grid from them.
 */
#include "vehicle_sim/testing/TestCourse.hpp"

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/physics/Collider.hpp"

namespace vehicle_sim {

using namespace engine;  // NOLINT

namespace {

/// A dense polyline of the centre line, starting halfway along the first straight.
std::vector<Vec3> Draw(const std::vector<TestCourse::Corner>& corners) {
  std::vector<Vec3> line;
  const auto at = [&](size_t i) { return Vec3{corners[i % corners.size()].at.x, 0, corners[i % corners.size()].at.y}; };
  line.push_back((at(0) + at(1)) / 2);
  // Runs up to corners.size() so that corner 0, skipped at the start, is rounded last.
  for (size_t i = 1; i <= corners.size(); ++i) {
    const Vec3 in = (at(i) - at(i - 1)).Normalized();
    const Vec3 out = (at(i + 1) - at(i)).Normalized();
    const float turn = SignedAngle(in, out, Vec3::kUp);
    const float radius = corners[i % corners.size()].radius;
    // The arc starts this far before the corner: a 90 degree turn of radius 60 gives 60 * tan(45°)
    // = 60 m. Each straight must be long enough for the tangents at both its ends, as 150 m is for
    // 60 + 60.
    const Vec3 begin = at(i) - in * (radius * std::tan(std::abs(turn) / 2 * kDegrees));
    const Vec3 inwards = Quat::Euler(0, turn > 0 ? 90 : -90, 0) * in;
    const Vec3 centre = begin + inwards * radius;
    constexpr int kSteps = 200;
    for (int k = 0; k <= kSteps; ++k)
      line.push_back(centre - Quat::Euler(0, turn * static_cast<float>(k) / kSteps, 0) * inwards * radius);
  }
  line.push_back(line.front());
  return line;
}

}  // namespace

QVAI_WaypointManager& TestCourse::Make(World& world) const {
  constexpr int kRoad = 8;  // physics layer
  Object& ground = world.Create("Ground");
  ground.layer = kRoad;
  auto& box = ground.Add<BoxCollider>();
  // Half the height of 10 below zero, so the surface lies at y = 0, level with the path.
  box.centre = {0, -5, 0};
  box.size = {4000, 10, 4000};
  box.material = "Asphalt";

  const std::vector<Vec3> line = Draw(corners);
  float length = 0;
  for (size_t i = 1; i < line.size(); ++i) length += Distance(line[i - 1], line[i]);
  const int count = RoundToInt(length / QVAI_WaypointInstance::kSpacing);
  auto& manager = world.Create("Paths").Add<QVAI_WaypointManager>();
  manager.showLogs = false;
  QVAI_WaypointInstance& path = manager.qvaiWaypointInstances.emplace_back();
  path.numberOfNavigatorPreset = path.numberOfSpeedPreset = 1;
  path.raceWidths.assign(static_cast<size_t>(count), width);
  path.startingGridDistanceFromCenter = width / 4;
  float behind = 0;
  size_t next = 1;
  for (int i = 0; i < count; ++i) {
    // Stays below `length`, so the last waypoint doesn't fall on the first, and the walk below
    // ends before `next` runs past the line.
    const float along = length * static_cast<float>(i) / static_cast<float>(count);
    while (behind + Distance(line[next - 1], line[next]) < along) {
      behind += Distance(line[next - 1], line[next]);
      ++next;
    }
    const Vec3 ahead = (line[next] - line[next - 1]).Normalized();
    const Vec3 position = line[next - 1] + ahead * (along - behind);
    const Quat turn = Quat::Look(ahead);
    path.qvaiWaypointSpeed.push_back({{position, turn}, {1}, 1});
    QVAICore_WPNavigatorValue value;
    value.originalPostion = position;
    value.originalRotation = turn;
    path.qvaiWaypointNavigator.push_back({{}, {value}});
  }
  manager.CurveStraighnessForSpeed(0);
  manager.CurveStraighnessForNavigator(0);
  manager.AddStartGrid(0);
  return manager;
}

}  // namespace vehicle_sim
