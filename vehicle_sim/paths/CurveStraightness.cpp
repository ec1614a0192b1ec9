/*
 * Rates how fast the waypoints of a path can be taken, from the bends and height changes ahead of
 * them. The speed pass multiplies turn factors over a window of waypoints and derives a separate
 * slope factor; the navigator pass first stores a racing line's directions, then compares them.
 * Both overwrite their earlier results, so they can be run again after a path changes.
 */
#include "vehicle_sim/paths/CurveStraightness.hpp"

#include "engine/core/Log.hpp"
#include "engine/math/Numbers.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace vehicle_sim {

using namespace engine;  // NOLINT

// A 60 degree turn gives 0.5^7, about 0.008. Beyond 90 degrees the base is negative, for which pow
// needs a whole exponent.
float EvaluateSpeedIndex(const Vec3& d1, const Vec3& d2, float curveDotExp) {
  return std::pow(Dot(d1, d2), curveDotExp);
}

void EvaluateSpeedIndex(const Vec3& d1, const Vec3& d2, float curveDotExp, float& straightness, float& sign) {
  // A straight step has a cross product of 0 and counts as the positive side, so it flips the sign
  // after a bend to the negative side.
  const float side = d1.z * d2.x - d1.x * d2.z >= 0 ? 1.0f : -1.0f;
  if (sign == side || sign == 0) straightness *= std::pow(std::abs(Dot(d1, d2)), curveDotExp);
  sign = side;
}

void QVAI_WaypointManager::SetDefaultStraightnessParameters() {
  numWpForSpeedCalculation = 20;
  numWpForNavigatorCalculation = 30;
  curveStraightnessAmp = 1;
  curveDotExp = 7;
}

void QVAI_WaypointManager::SetDefaultHeightDifferenceParameters() {
  heightDifferenceWaypointRange = 5;
  heightDifferenceReducer = 0.45f;
  heightDifferenceAmplifier = 0.25f;
  curveHeightDifferenceExp = 1.5f;
  heightDifferenceThresholdForSpeed = 0.18f;
}

void QVAI_WaypointManager::CurveStraighnessForSpeed(size_t instanceIndex) {
  QVAI_WaypointInstance& path = qvaiWaypointInstances.at(instanceIndex);
  if (showLogs) LogInfo("CurveStraighnessForSpeed(Waypoint speed " + std::to_string(instanceIndex) + ")");
  std::vector<QVAI_WaypointSpeed>& points = path.qvaiWaypointSpeed;
  const int count = static_cast<int>(points.size());
  const int ahead = numWpForSpeedCalculation;
  // Indices wrap, so the last points of a loop look past its start.
  const auto at = [&](int index) -> QVAI_WaypointSpeed& { return points[static_cast<size_t>(index % count)]; };
  float lastClimb = 0;
  for (int i = 0; i < count; ++i) {
    QVAI_WaypointSpeed& point = at(i);
    if (point.curveStraightnessForSpeedList.empty()) point.curveStraightnessForSpeedList.push_back(1);
    float& straightness = point.curveStraightnessForSpeedList[0];
    const int ramp = count - ahead - 1;  // where an open path starts ramping down to a stop
    // The ramp replaces the curvature instead of scaling it. With 100 points and 20 ahead it runs
    // from 1 at point 79 to 0 at point 98.
    if (!path.isLoop && ramp >= 0 && i >= ramp) {
      straightness = 1 - std::min(static_cast<float>(i - ramp) / static_cast<float>(ahead - 1), 1.0f);
    } else {
      straightness = 1;
      float sign = 0;
      for (int k = 1; k <= ahead; ++k)
        EvaluateSpeedIndex(at(i + k).transform.Forward(), at(i + k + 1).transform.Forward(), curveDotExp, straightness,
                           sign);
    }
    straightness = Clamp01(Clamp01(straightness) * curveStraightnessAmp);

    point.heightStraightnessForSpeed = 1;
    if (heightDifferenceReducer == 0 && heightDifferenceAmplifier == 0) continue;
    // The climb is compared with that of the previous point, so a steady slope stays neutral.
    // Point 0 is compared with level ground.
    const float climb = at(i + heightDifferenceWaypointRange).transform.position.y - point.transform.position.y;
    constexpr float kClimbGain = 50;
    const float verticalCurve = 1 + kClimbGain * (climb - lastClimb);  // below 1 before a crest, above 1 in a dip
    lastClimb = climb;
    const float factor = verticalCurve <= 1 ? heightDifferenceReducer : heightDifferenceAmplifier;
    const float base = (std::clamp(verticalCurve, 0.0f, 3.0f) - 1) * factor + 1;
    // Dead band: with the defaults set above, base must leave 0.64 to 1.36, so a drop in climb
    // counts beyond 0.016 and a rise beyond 0.029.
    if (std::abs(base - 1) > 2 * heightDifferenceThresholdForSpeed)
      point.heightStraightnessForSpeed = std::clamp(std::pow(base, curveHeightDifferenceExp), 0.0f, 10.0f);
  }
}

void QVAI_WaypointManager::CurveStraighnessForNavigator(size_t instanceIndex) {
  QVAI_WaypointInstance& path = qvaiWaypointInstances.at(instanceIndex);
  if (showLogs) LogInfo("CurveStraighnessForNavigator(" + std::to_string(instanceIndex) + ")");
  std::vector<QVAICore_WaypointNavigator>& points = path.qvaiWaypointNavigator;
  const size_t count = points.size();
  for (size_t preset = 0; preset < static_cast<size_t>(std::max(0, path.numberOfNavigatorPreset)); ++preset) {
    const auto value = [&](size_t index) { return &points[index % count].valuesList.at(preset); };
    // Needs a pass of its own: the next loop reads directions up to numWpForNavigatorCalculation
    // points ahead.
    for (size_t i = 0; i < count; ++i)
      value(i)->waypointRelativeDirectionNavigator =
          (value(i + 1)->originalPostion - value(i)->originalPostion).Normalized();
    for (size_t i = 0; i < count; ++i) {
      const Vec3& way = value(i)->waypointRelativeDirectionNavigator;
      float straightness = 1;
      for (int k = 0; k < numWpForNavigatorCalculation; k += 2) {
        const Vec3& later = value(i + static_cast<size_t>(k) + 1)->waypointRelativeDirectionNavigator;
        // The factor is 1 - |sin| of the angle between the two: 0.5 at 30 degrees, to either side.
        straightness *= Clamp01(1 - std::abs(way.z * later.x - way.x * later.z));
      }
      value(i)->curveStraightnessForNavigator = straightness;
      value(i)->dotNavigator = EvaluateSpeedIndex(way, value(i + 1)->waypointRelativeDirectionNavigator, curveDotExp);
    }
  }
}

}  // namespace vehicle_sim
