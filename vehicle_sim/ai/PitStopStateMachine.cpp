/*
 * Carries a driver through a pit stop one state at a time. Advance leaves the current state once
 * its condition holds, and SteeringTarget and TargetSpeed then answer for whatever state is set.
 * Advance has to run before SteeringTarget, or the car would steer for the state it has just left.
 * Giving up, arriving and the service itself are methods of the driver, and they write the same
 * waypointStatus.
 */
#include "vehicle_sim/ai/PitStopStateMachine.hpp"

namespace vehicle_sim {

namespace {

// Distances in m within which a point counts as reached.
constexpr float kNearBox = 20;
constexpr float kAtApproachPoint = 2;
constexpr float kInBox = 1;
constexpr float kOutOfGarage = 10;

constexpr float kGarageSpeed = 15;  // km/h
constexpr float kPullAwayThrottle = 0.2f;
constexpr float kIntoBox = 0.25f;  // fraction of the pit lane speed

}  // namespace

void PitStopStateMachine::Advance() {
  using enum WaypointStatus;
  // One call handles one state; a state set here is acted on in the next call.
  switch (core_.waypointStatus) {
    case raceTrack: return driver_.LookForPitstop();
    case reduceSpeedBeforePitstop: return HeadForEntryWhenClose();
    case goToFirstPitstopWaypoint: return EnterPitLaneOrGiveUp();
    case goToPointBeforePitstop: return ApproachBox();
    case goToPitstop: return StopInBox();
    case isInPitStop: return driver_.ServiceInPitstop();
    case startInsideGarage: return LeaveGarage();
    case pitStopFinished: return;  // FinalizePitstopEnumerator ends this state
    case pitStopExit: return RejoinTrack();
  }
}

std::optional<Vec3> PitStopStateMachine::SteeringTarget() {
  using enum WaypointStatus;
  switch (core_.waypointStatus) {
    case raceTrack:
    case reduceSpeedBeforePitstop:
    case pitStopExit: return driver_.NextWP();
    // PitEntrance lies on the pit lane while the car still follows the race path, so this target
    // is what turns an AI car off the track.
    case goToFirstPitstopWaypoint: return IsAISteeringIn() ? driver_.PitEntrance() : driver_.NextWP();
    case goToPointBeforePitstop:
      // Further out than kNearBox the car follows the lane, so that it does not cut straight
      // across to the box.
      return DistanceTo(core_.vectorPitstopPos1) < kNearBox ? core_.vectorPitstopPos1 : driver_.NextWP();
    case goToPitstop: return core_.vectorPitstopPos2;
    case startInsideGarage: return core_.outsideGarageDestination;
    case isInPitStop:
    case pitStopFinished: break;
  }
  return std::nullopt;
}

float PitStopStateMachine::TargetSpeed(float pathSpeed) {
  using enum WaypointStatus;
  switch (core_.waypointStatus) {
    case raceTrack: return RaceSpeed(pathSpeed);
    case reduceSpeedBeforePitstop: return EntryApproachSpeed(pathSpeed);
    case goToFirstPitstopWaypoint:
      return IsSpeedLimited() && IsAISteeringIn() ? std::min(PitLaneSpeed(pathSpeed), pathSpeed) : pathSpeed;
    case goToPointBeforePitstop: return BoxApproachSpeed(pathSpeed);
    // With a limit of 60 and a path speed of 80 this gives min(60, 160) * 0.25 = 15 km/h; with a
    // path speed of 20 it gives 10.
    case goToPitstop: return std::min(settings_.maximumSpeedLimitInGarages_kph, 2 * pathSpeed) * kIntoBox;
    case isInPitStop: HoldInNeutral({.brake = 1}); return 0;
    case startInsideGarage: return kGarageSpeed;
    case pitStopFinished: HoldInNeutral({.throttle = kPullAwayThrottle}); return PitLaneSpeed(pathSpeed);
    case pitStopExit: return PitLaneSpeed(pathSpeed);
  }
  return pathSpeed;
}

// ---- transitions ----

void PitStopStateMachine::HeadForEntryWhenClose() {
  if (DistanceToEntry() >= settings_.distanceForChangeWayopointInstance) return;
  core_.pitstopEnterTime = driver_.Now();
  if (IsAISteeringIn()) driver_.MarkPathChange();
  core_.waypointStatus = WaypointStatus::goToFirstPitstopWaypoint;
}

void PitStopStateMachine::EnterPitLaneOrGiveUp() {
  if (driver_.IsInsidePitstop()) {
    driver_.ChangeWaypointInstance(core_.enterPitstopInstanceIndex);
    // Must precede AddPitStopSignal, which returns the car to the race track when the lane has no
    // box for it. Set afterwards, this state would overwrite that decision.
    core_.waypointStatus = WaypointStatus::goToPointBeforePitstop;
    driver_.AddPitStopSignal();
    return;
  }
  const int entry = driver_.Path(core_.enterPitstopInstanceIndex).pitstopInstanceCloserIndexAtEntrance;
  const bool hasTimedOut = driver_.Now() > core_.pitstopEnterTime + settings_.skipAfterTime;
  // With the entry at waypoint 200, the car gives up from waypoint 203 on.
  const bool hasPassedEntry = core_.closerwaypointIndex > entry + 2;
  if (hasTimedOut || hasPassedEntry) driver_.ReturnToRaceTrack();
}

void PitStopStateMachine::ApproachBox() {
  const float distance = DistanceTo(core_.vectorPitstopPos1);
  if (distance < kAtApproachPoint) core_.waypointStatus = WaypointStatus::goToPitstop;
  // All three conditions are needed: a car that is outside the lane but not on the track either
  // keeps heading for its box.
  if (distance >= kNearBox && !driver_.IsInsidePitstop() && driver_.IsInsideRaceTrack()) driver_.ReturnToRaceTrack();
}

void PitStopStateMachine::StopInBox() {
  // The target is raised by half the car's up vector, because the box position alone may lie lower
  // than the car's own position.
  if (DistanceTo(core_.vectorPitstopPos2 + driver_.GetObject().Up() / 2) < kInBox) driver_.ArriveInPitstop();
}

void PitStopStateMachine::LeaveGarage() {
  if (DistanceTo(core_.outsideGarageDestination) > kOutOfGarage) return;
  driver_.SetBusy(core_.instanceIndex, false);
  core_.waypointStatus = WaypointStatus::pitStopExit;
}

void PitStopStateMachine::RejoinTrack() {
  if (!core_.isRaceTrack) {
    const int last = static_cast<int>(driver_.Path().qvaiWaypointNavigator.size()) - 1;
    if (core_.waypointPitstopIndex + core_.passRadiusWaypointTotalExtra < last) return;
    // The busy mark is cleared first, while instanceIndex still stands for the lane that the car
    // is leaving.
    driver_.SetBusy(core_.instanceIndex, false);
    driver_.ChangeWaypointInstance(0);
    driver_.MarkPathChange();
  }
  core_.waypointStatus = WaypointStatus::raceTrack;
}

// ---- speeds ----

float PitStopStateMachine::RaceSpeed(float pathSpeed) const {
  float speed = pathSpeed;
  if (core_.raceEnded && settings_.limitSpeedWhenRaceIsOver)
    speed = std::min(settings_.raceEndedMaximumSpeed_kph, speed);
  return settings_.isSpeedLimit ? std::min(settings_.maximumSpeedLimit_kph, speed) : speed;
}

/// The limit at the entry; twice the reduction distance before it, a quarter of the way up to the path's speed.
float PitStopStateMachine::EntryApproachSpeed(float pathSpeed) const {
  if (!settings_.isSpeedLimitInGarages || !IsAISteeringIn()) return pathSpeed;
  const float limit = settings_.maximumSpeedLimitInGarages_kph;
  // With a limit of 60, a path speed of 180 and a reduction distance of 100 m, the upper end is 90
  // km/h. LookForPitstop starts this state at less than 100 m, where the factor is below 0.5, so
  // the target starts near 75 and falls to 60 at the entry.
  return Lerp(limit, (pathSpeed + 3 * limit) / 4, DistanceToEntry() / 2 / settings_.distanceForSpeedReduction);
}

float PitStopStateMachine::BoxApproachSpeed(float pathSpeed) const {
  if (!IsSpeedLimited()) return pathSpeed;
  const bool isFar = DistanceTo(core_.vectorPitstopPos1) > settings_.slowDownDistance;
  return isFar ? std::min(PitLaneSpeed(pathSpeed), 2 * pathSpeed) : settings_.speedBeforeStopPoint_kph;
}

float PitStopStateMachine::PitLaneSpeed(float pathSpeed) const {
  // Returns the limit even when the path is slower, so callers that must respect a slow path take
  // the minimum themselves.
  return settings_.isSpeedLimitInGarages ? settings_.maximumSpeedLimitInGarages_kph : pathSpeed;
}

bool PitStopStateMachine::IsSpeedLimited() const {
  constexpr int kFreeExitWaypoints = 10;  // the limit ends this far before the end of the pit lane
  const int count = static_cast<int>(driver_.Path().qvaiWaypointNavigator.size());
  // In a lane of 61 waypoints the limit holds up to index 50.
  return settings_.isSpeedLimitInGarages && core_.waypointPitstopIndex + kFreeExitWaypoints < count;
}

void PitStopStateMachine::HoldInNeutral(const Pedals& pedals) {
  // ThrottleBrakeInputs starts from these two values and keeps them while the car is in its pit
  // stop, where the navigator's pedals are not computed.
  core_.startThrottleInput = pedals.throttle;
  core_.startBrakeInput = pedals.brake;
  core_.currentGear = 0;
}

}  // namespace vehicle_sim
