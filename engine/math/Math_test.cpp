/*
 * Pins down the conventions and edge cases of rotations, interpolation, curves and colours with
 * values worked out by hand. Vectors and quaternions can be compared with EXPECT_EQ because their
 * own operator== tolerates rounding errors.
 */
#include <gtest/gtest.h>

#include "engine/math/Curve.hpp"
#include "engine/math/Numbers.hpp"

namespace engine {
namespace {

TEST(Math, RotationsAreLeftHanded) {
  EXPECT_EQ(Quat::Euler(0, 90, 0) * Vec3::kForward, Vec3::kRight);
  EXPECT_EQ(Quat::Euler(90, 0, 0) * Vec3::kForward, -Vec3::kUp);
  EXPECT_EQ(Quat::Euler(0, 0, 90) * Vec3::kRight, Vec3::kUp);
  // z first, then x, then y
  EXPECT_EQ(Quat::Euler(90, 90, 90) * Vec3::kRight, Quat::Euler(0, 90, 0) * (Quat::Euler(90, 0, 0) * Vec3::kUp));
}

TEST(Math, EulerAnglesRoundTrip) {
  // Each x lies within 90 degrees of 0, the range EulerAngles can return. At 90 and 270, z must be
  // 0 because gimbal lock folds it into y.
  const Vec3 cases[] = {{0, 0, 0}, {10, 20, 30}, {350, 190, 5}, {80, 359, 270}, {90, 40, 0}, {270, 40, 0}};
  for (const Vec3& angles : cases) {
    const Vec3 back = Quat::Euler(angles).EulerAngles();
    EXPECT_LT(Distance(back, angles), 0.05f) << back.x << " " << back.y << " " << back.z;
  }
}

TEST(Math, LookRotationStaysUprightAndHandlesDegenerateInput) {
  const Vec3 directions[] = {{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 0.5f, 0.1f}, {0, 1, 0}, {0, -1, 0}, {0.3f, -2, -4}};
  for (const Vec3& direction : directions) {
    const Quat look = Quat::Look(direction);
    EXPECT_LT(Distance(look * Vec3::kForward, direction.Normalized()), 1e-5f);
    EXPECT_GE((look * Vec3::kUp).y, -1e-5f);
    EXPECT_NEAR((look * Vec3::kRight).y, 0, 1e-5f);
  }
  EXPECT_EQ(Quat::Look({}), Quat{});
  // Shorter than kShortestVector, so it becomes zero instead of a unit vector.
  EXPECT_EQ(Vec3(1e-6f, 0, 0).Normalized().x, 0);
}

TEST(Math, InterpolationClampsItsWeight) {
  EXPECT_EQ(Lerp(2.0f, 4.0f, 3), 4);
  EXPECT_EQ(Lerp(Vec3{}, Vec3::kOne, -1), Vec3{});
  EXPECT_NEAR(Angle(Quat{}, Slerp({}, Quat::Euler(0, 100, 0), 0.25f)), 25, 1e-2f);
  EXPECT_NEAR(DeltaAngle(350, 10), 20, 1e-4f);
  // Repeat turns the difference into 340, which is over 180, so 360 is taken off.
  EXPECT_NEAR(DeltaAngle(10, 350), -20, 1e-4f);
  EXPECT_EQ(RoundToInt(2.5f), 2);
  EXPECT_EQ(RoundToInt(3.5f), 4);
}

TEST(Math, CurveIsLinearByDefaultAndClamped) {
  Curve curve;
  for (const float t : {0.0f, 0.3f, 1.0f}) EXPECT_NEAR(curve.Evaluate(t), t, 1e-6f);
  EXPECT_EQ(curve.Evaluate(-5), 0);
  EXPECT_EQ(curve.Evaluate(5), 1);
  curve.keys = {{0, 0, 0, 0}, {2, 4, 0, 0}};
  EXPECT_NEAR(curve.Evaluate(1), 2, 1e-6f);
  // With flat tangents only the values count: t is 0.5 / 2 = 0.25, and 3 * 0.0625 - 2 * 0.015625 =
  // 0.15625.
  EXPECT_NEAR(curve.Evaluate(0.5f), 4 * 0.15625f, 1e-5f);
}

TEST(Math, ColoursReadNamesAndAlpha) {
  Report report{"theme.yaml", {}};
  const Value theme = ParseYaml("paint: F5F3EE\nglass: paint/0.5\n", report);
  Loader loader{.report = report, .constants = &theme};
  Color color;
  const auto read = [&](const char* text) { return Codec<Color>::Read(ParseYaml(text, report), color, loader); };
  EXPECT_TRUE(read("glass/0.5"));
  // glass leads to paint at alpha 0.5, and the suffix halves it to 0.25; 63.75 rounds to 64, which
  // is 40 in hex.
  EXPECT_EQ(color.ToHex(), "F5F3EE40");
  EXPECT_FALSE(read("green"));
  EXPECT_FALSE(read("12345"));
}

}  // namespace
}  // namespace engine
