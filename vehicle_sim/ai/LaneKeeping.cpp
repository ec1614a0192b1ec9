// Turns the corridor into steering and speed.
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/ai/Racecraft.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_sim {

float Racecraft::RacingLineOffset(float distanceAlong) const {
  const auto count = Road().qvaiWaypointNavigator.size();
  const float points = Repeat(distanceAlong / QVAI_WaypointInstance::kSpacing, static_cast<float>(count));
  const auto lateralOffset = [&](size_t point) {
    const PathPoint& centre = Road().qvaiWaypointSpeed[point % count].transform;
    const auto preset = static_cast<size_t>(driver_->qvaiCore.used_navigatorPresetIndexPath);
    const Vec3& line = Road().qvaiWaypointNavigator[point % count].valuesList[preset].originalPostion;
    return Dot(line - centre.position, centre.Right());
  };
  const auto before = static_cast<size_t>(points);
  return Lerp(lateralOffset(before), lateralOffset(before + 1), points - static_cast<float>(before));
}

void Racecraft::KeepLane() {
  const Corridor road = RoadCorridor(state_.waypoint);
  const Corridor wanted{road.Clamp(corridor_.left), road.Clamp(corridor_.right)};
  // A corridor edge jumps up to the car, then pushes it sideways at the lane change speed.
  constexpr float kAvoidanceHaste = 3;
  const float step = laneChangeSpeed * (isAvoiding_ ? kAvoidanceHaste : 1) * GetWorld().Delta();
  smoothedCorridor_.left =
      MoveTowards(std::max(smoothedCorridor_.left, std::min(wanted.left, state_.PredictedOffset())), wanted.left, step);
  smoothedCorridor_.right = MoveTowards(
      std::min(smoothedCorridor_.right, std::max(wanted.right, state_.PredictedOffset())), wanted.right, step);

  // At a crawl only the heading predicts the car's course, and getting round another car may take full lock.
  constexpr float kRolling = 8;  // m/s
  const float crawlWeight = 1 - Clamp01(state_.speed / kRolling - 0.5f);
  const float speed = std::max(state_.speed, kRolling);
  const float lateralSpeed =
      Lerp(state_.lateralSpeed, speed * Dot(GetObject().Forward(), state_.right), std::max(headingWeight, crawlWeight));
  const float line = road.Clamp(RacingLineOffset(state_.distanceAlong + speed * predictionTime));
  const float error = smoothedCorridor_.Clamp(line) - (state_.lateralOffset + lateralSpeed * predictionTime);
  const float gainScale = gainFalloffSpeed / std::max(speed, gainFalloffSpeed);
  const float maxSteering = Lerp(0.5f, 1.0f, crawlWeight);
  // Turning round and reversing take priority.
  constexpr float kTurning = 0.5f;  // cosine of the heading error
  constexpr float kAligned = 0.8f;
  const QVAICore& core = driver_->qvaiCore;
  const float forwardWeight = core.direction > 0 ? InverseLerp(kTurning, kAligned, core.dotDirection) : 0;
  steering_ = std::clamp(laneGain * (1 + crawlWeight) * gainScale * error, -maxSteering, maxSteering) * forwardWeight;

  LiftWhenRunningWide(error);
  SlowDownOffLine(speed);
}

/// A car that understeers out of its corridor, or far off its line, needs less speed, not more steering.
void Racecraft::LiftWhenRunningWide(float lineError) {
  constexpr float kHeavyLock = 0.75f;
  constexpr float kFullLock = 0.9f;
  constexpr float kCorridorLift = 1.5f;  // m/s per m outside the corridor
  constexpr float kLineLift = 0.7f;      // m/s per m beyond the tolerance
  constexpr float kLineTolerance = 2;    // m
  constexpr float kMinSpeed = 16;        // m/s
  const float lock = driver_->qvaiCore.steeringInput;
  const float inwards = std::copysign(1.0f, lock);
  const float overshoot = smoothedCorridor_.Clamp(state_.PredictedOffset()) - state_.PredictedOffset();
  float lift = 0;
  if (std::abs(lock) > kHeavyLock) lift = kCorridorLift * overshoot * inwards;
  if (std::abs(lock) > kFullLock) lift = std::max(lift, kLineLift * (lineError * inwards - kLineTolerance));
  if (lift > 0) speedLimit_ = std::min(speedLimit_, std::max(kMinSpeed, state_.speed - lift));
}

/// A narrower corridor leaves less room to straighten a corner, unless the racing line runs inside it anyway.
void Racecraft::SlowDownOffLine(float speed) {
  constexpr int kSamples = 9;
  constexpr float kSampleInterval = 0.25f;  // s
  const Corridor road = RoadCorridor(state_.waypoint);
  if (road.right <= 0) return;
  float offLine = 0;
  for (int i = 0; i < kSamples; ++i) {
    const float distance = state_.distanceAlong + speed * kSampleInterval * static_cast<float>(i);
    const float line = road.Clamp(RacingLineOffset(distance));
    offLine = std::max(offLine, std::abs(smoothedCorridor_.Clamp(line) - line));
  }
  const float widthFraction = (smoothedCorridor_.right - smoothedCorridor_.left) / (2 * road.right);
  const float freedom = std::max(widthFraction, 1 - offLine / road.right);
  const size_t ahead = (state_.waypoint + 2) % centreLineSpeeds_.size();
  const float inLane = std::min(centreLineSpeeds_[state_.waypoint], centreLineSpeeds_[ahead]) *
                       (1 + attackPace * attackEffort_) * QVS_Utility::kph_to_ms;
  if (freedom < 1 && inLane < DesiredSpeed())
    speedLimit_ = std::min(speedLimit_, Lerp(inLane, DesiredSpeed(), freedom));
}

/// A far look-ahead point lies beyond an obstruction and would pull this one straight into it.
int Racecraft::LookAhead(int waypoints) const {
  constexpr float kAvoidanceTime = 0.7f;  // s
  if (!isAvoiding_) return waypoints;
  // The driver's own waypoint is already up to two ahead of the car.
  return std::min(waypoints, static_cast<int>(state_.speed * kAvoidanceTime / QVAI_WaypointInstance::kSpacing));
}

Vec3 Racecraft::Aim(int waypoint, const Vec3& onLine) const {
  if (!isRacing_ || driver_->qvaiCore.instanceIndex != 0) return onLine;
  const PathPoint& centre = Road().qvaiWaypointSpeed[static_cast<size_t>(waypoint)].transform;
  const float line = Dot(onLine - centre.position, centre.Right());
  return onLine + centre.Right() * (smoothedCorridor_.Clamp(line) - line);
}

float Racecraft::Pace(float skill) const {
  constexpr float kAtTheLimit = 1.04f;  // an attacker overdrives, briefly
  return isRacing_ ? std::max(skill, std::min(skill * (1 + attackPace * attackEffort_), kAtTheLimit)) : skill;
}

float Racecraft::SpeedLimit_kph() const {
  const bool isBackingOut = isRacing_ && driver_->qvaiCore.direction < 0;
  if (!isBackingOut) return speedLimit_ * QVS_Utility::ms_to_kph;
  return (encounters_.empty() ? kUnlimited : reverseSpeed) * QVS_Utility::ms_to_kph;
}

}  // namespace vehicle_sim
