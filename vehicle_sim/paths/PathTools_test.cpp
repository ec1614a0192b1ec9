/*
 * Exercises the path passes on rings, a zigzag and a single point, whose results can be worked out
 * by hand. The ring tests compare with an untouched copy to see which points moved and how far.
 */
#include "vehicle_sim/paths/PathTools.hpp"

#include <gtest/gtest.h>

#include "engine/math/Numbers.hpp"

namespace vehicle_sim::PathTools {
namespace {

using namespace engine;  // NOLINT

// Starts at (-radius, 0, 0) and faces along the ring. With `wobble`, odd points lie further out,
// which gives smoothing a zigzag to work on.
Path Ring(int count, float radius, float wobble = 0) {
  Path ring;
  for (int i = 0; i < count; ++i) {
    const float turn = 360.0f * static_cast<float>(i) / static_cast<float>(count);
    const Quat heading = Quat::Euler(0, turn, 0);
    ring.push_back({heading * Vec3{-radius - (i % 2 ? wobble : 0), 0, 0}, heading});
  }
  return ring;
}

std::vector<int> Moved(const Path& before, const Path& after) {
  std::vector<int> moved;
  for (size_t i = 0; i < before.size(); ++i)
    if (before[i].position != after[i].position) moved.push_back(static_cast<int>(i));
  return moved;
}

TEST(PathTools, SmoothsOnlyWithinItsRange) {
  const Path before = Ring(50, 30, 0.5f);
  // A range of 3 moves the points 1 and 2 away from the start, also across the seam between 49 and
  // 0, but not the start itself.
  const std::pair<int, std::vector<int>> cases[] = {{10, {8, 9, 11, 12}}, {0, {1, 2, 48, 49}}, {49, {0, 1, 47, 48}}};
  for (const auto& [start, expected] : cases) {
    Path path = before;
    SmoothElementsAll(path, 1, start, 3, {});
    EXPECT_EQ(Moved(before, path), expected) << start;
  }
  Path untouched = before;
  SmoothElementsAll(untouched, 0, 0, 0, {});
  EXPECT_EQ(untouched, before);
}

TEST(PathTools, EndsOfOpenPathsDontMove) {
  for (const float gap : {10.0f, 10.5f}) {
    Path path;
    for (int i = 0; i < 5; ++i) path.push_back({{gap * static_cast<float>(i) / 4, 0, i % 2 ? 3.0f : 0.0f}, {}});
    const Path before = path;
    TightenElements(path, 1, 0, {});
    EXPECT_EQ(path.front().position == before.front().position, gap > 10) << gap;
    EXPECT_EQ(path.front().rotation == path[1].rotation, gap > 10) << gap;
    // In the loop, point 0 has already moved to (6.25, 0, 1.5), so point 1 ends at z 0.75.
    EXPECT_NEAR(path[1].position.z, 0, gap > 10 ? 1e-5f : 2);  // the midpoint of its neighbours
  }
}

TEST(PathTools, TighteningCutsCornersAndStaysOnTheRoad) {
  const Path middle = Ring(100, 80);
  const std::vector<float> widths(100, 12);
  Path line = middle;
  TightenElements(line, 200, 0, {});
  EXPECT_GT(Distance(line[7].position, middle[7].position), 10);
  // A stretch closes only at a point within the limit, so one has to be there.
  line[70].position = middle[70].position;  // all other points are off the road
  KeepInRoad(middle, line, widths, 1);
  // The limit is 12 * 0.25 - 1 = 2 m, doubled in the middle of the stretch.
  for (size_t i = 0; i < 100; ++i) EXPECT_LE(Distance(line[i].position, middle[i].position), 4.001f) << i;
}

TEST(PathTools, ProjectsPointsOntoTheGround) {
  PathPoint point{{3, 7, 1}, {}};
  // Ground at height 4: the ray starts at 9.5 and hits after 5.5.
  LeanOnGround(point, 2.5f, [](const Vec3& from, const Vec3&, float) { return from.y - 4; });
  EXPECT_EQ(point.position, Vec3(3, 4, 1));
  LeanOnGround(point, 2.5f, [](const Vec3&, const Vec3&, float) { return -1.0f; });
  EXPECT_EQ(point.position, Vec3(3, 4, 1));
}

}  // namespace
}  // namespace vehicle_sim::PathTools
