// Progress along the waypoint path, and lap counting.
#include "vehicle_sim/ai/CornerSpeeds.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/common/RaceGame.hpp"

namespace vehicle_sim {

namespace {

/// Wraps an index that is past either end on a loop; clamps it on an open path.
int WrapOrClamp(int index, size_t length, bool isLoop) {
  const int count = static_cast<int>(length);
  // The length is added or subtracted only once, so the index must lie within one length of either
  // end. On a loop of 100 points, -1 becomes 99 and 101 becomes 1; on an open path they become 0
  // and 99.
  if (index < 0) return isLoop ? index + count : 0;
  if (index < count) return index;
  return isLoop ? index - count : count - 1;
}

}  // namespace

// The race track and the pit path keep separate indices, so the place on the track isn't lost
// while the car follows the other path.
int QVAI_Main::GetWaypointIndex() const {
  return qvaiCore.instanceIndex == 0 ? qvaiCore.waypointRaceIndex : qvaiCore.waypointPitstopIndex;
}

int QVAI_Main::CheckNavigatorIndex(int index) const {
  return WrapOrClamp(index, Path().qvaiWaypointNavigator.size(), Path().isLoop);
}

int QVAI_Main::CheckSpeedIndex(int index) const {
  return WrapOrClamp(index, Path().qvaiWaypointSpeed.size(), Path().isLoop);
}

// The index is used as it stands, so callers must wrap or clamp it first, and SetActiveWaypoints
// must have chosen the preset for this path.
const QVAICore_WPNavigatorValue& QVAI_Main::LinePoint(int index) const {
  return Path()
      .qvaiWaypointNavigator[static_cast<size_t>(index)]
      .valuesList[static_cast<size_t>(qvaiCore.used_navigatorPresetIndexPath)];
}

void QVAI_Main::GetRealNextWaypoint() {
  constexpr int kSpacing = static_cast<int>(QVAI_WaypointInstance::kSpacing);
  qvaiCore.closerwaypointIndex =
      CheckNavigatorIndex(GetWaypointIndex() - Settings().passRadiusWaypointMinimum / kSpacing);
}

// ---- changing paths ----

void QVAI_Main::ChangeWaypointInstance(int newInstanceIndex) {
  qvaiCore.instanceIndex = newInstanceIndex;
  if (static_cast<size_t>(newInstanceIndex) >= qvaiWaypointManager->qvaiWaypointInstances.size()) return;
  SetActiveWaypoints();
  ResetWaypoint();
  BeginSmoothSpeed();
  // Comes after ResetWaypoint because it counts back from the index that is set there.
  GetRealNextWaypoint();
}

void QVAI_Main::SetActiveWaypoints() {
  QVAICore& core = qvaiCore;
  const QVAI_WaypointInstance& path = Path();
  const auto instance = static_cast<size_t>(core.instanceIndex);
  core.isRaceTrack = path.isRaceTrack;
  const auto choose = [&](int wanted, size_t presets) {
    // Three presets and a wanted index of 5 give 2; an empty list gives 0.
    return std::clamp(wanted, 0, std::max(static_cast<int>(presets) - 1, 0));
  };
  if (!path.qvaiWaypointSpeed.empty())
    core.used_speedPresetIndexPath = choose(Settings().speedPresetIndexPathArray[instance],
                                            path.qvaiWaypointSpeed[0].curveStraightnessForSpeedList.size());
  if (path.qvaiWaypointNavigator.empty()) return;
  core.used_navigatorPresetIndexPath =
      choose(Settings().navigatorPresetIndexArray[instance], path.qvaiWaypointNavigator[0].valuesList.size());
  if (Car()) grip_ = Car()->Grip();
  // The line is read through the preset chosen above, so the corner speeds belong to the line that
  // the car will drive.
  std::vector<Vec3> line;
  for (size_t i = 0; i < path.qvaiWaypointNavigator.size(); ++i)
    line.push_back(LinePoint(static_cast<int>(i)).originalPostion);
  // Without a car, the last known grip stands in for the braking as well.
  const float braking = Car() ? Car()->Braking() : grip_;
  cornerSpeeds_ =
      CornerSpeeds(line, path.isLoop, grip_ * Settings().cornerGripFraction, braking * Settings().brakingGripFraction);
}

void QVAI_Main::BeginSmoothSpeed() {
  // Only the call that switches smoothing on sets the start time; repeated calls don't restart it.
  if (std::exchange(qvaiCore.smoothTargetSpeed, true)) return;
  qvaiCore.changeLimitSpeedTime = Now();
}

// ---- advancing along the path ----

void QVAI_Main::ResetWaypoint() {
  const std::vector<QVAI_WaypointSpeed>& points = Path().qvaiWaypointSpeed;
  if (points.empty()) return;
  const Vec3& position = GetObject().Position();
  int nearest = 0;
  float best = 1e30f;
  for (size_t i = 0; i < points.size(); ++i) {
    const float distance = (points[i].transform.position - position).SquaredLength();
    if (distance >= best) continue;
    best = distance;
    nearest = static_cast<int>(i);
  }
  // Aims one point past the nearest, which may itself lie beside or behind the car.
  const int next = CheckSpeedIndex(nearest + 1);
  if (qvaiCore.instanceIndex != 0) {
    qvaiCore.waypointPitstopIndex = next;
    return;
  }
  // The shorter way round the loop tells forward from backward, so a lap counts once whatever happened at the line.
  const int count = static_cast<int>(points.size());
  int steps = next - qvaiCore.waypointRaceIndex;
  if (RaceTrack().isLoop) {
    // On a loop of 100 points, going from index 98 to 1 gives -97, which becomes 3 steps forward;
    // from 1 to 98 gives 97, which becomes -3.
    if (steps > count / 2) steps -= count;
    if (steps < -count / 2) steps += count;
  }
  // Goes through MoveRaceIndex so that the waypoint total and the lap count stay in step with the
  // index.
  MoveRaceIndex(steps);
}

/// Called when AI control is switched on or off.
void QVAI_Main::ResetWaypontIndex() {
  constexpr int kAhead = 2;  // waypoints
  ResetWaypoint();
  if (qvaiCore.semaphoreActive) return;
  if (qvaiCore.instanceIndex == 0)
    MoveRaceIndex(kAhead);
  else
    qvaiCore.waypointPitstopIndex = CheckSpeedIndex(qvaiCore.waypointPitstopIndex + kAhead);
}

void QVAI_Main::IncrementWaypointPathSpeed() {
  const Vec3& position = GetObject().Position();
  constexpr float kPassed = 9;  // m from the waypoint after the current one
  const auto hasPassed = [&](const QVAI_WaypointInstance& path, int index, int next) {
    const auto distance = [&](int point) {
      return Distance(path.qvaiWaypointSpeed[static_cast<size_t>(point)].transform.position, position);
    };
    const float toNext = distance(next);
    // Being nearer to the next waypoint also counts, so a car that runs wide of the radius still
    // advances.
    return toNext < kPassed || toNext <= distance(index);
  };
  const QVAI_WaypointInstance& track = RaceTrack();
  const int index = qvaiCore.waypointRaceIndex;
  const int count = static_cast<int>(track.qvaiWaypointSpeed.size());
  // The race index advances on the pit path too, so laps go on counting there. Each call moves it
  // by one waypoint at most.
  if (count > 1 && hasPassed(track, index, (index + 1) % count)) MoveRaceIndex(1);
  if (qvaiCore.instanceIndex == 0) return;
  const int onPitPath = qvaiCore.waypointPitstopIndex;
  const int following = CheckSpeedIndex(onPitPath + 1);
  if (hasPassed(Path(), onPitPath, following)) qvaiCore.waypointPitstopIndex = following;
}

void QVAI_Main::MoveRaceIndex(int steps) {
  QVAICore& core = qvaiCore;
  const int count = static_cast<int>(RaceTrack().qvaiWaypointSpeed.size());
  const int to = core.waypointRaceIndex + steps;
  if (!RaceTrack().isLoop) {
    core.wpEnded |= to >= count;
    core.waypointRaceIndex = std::clamp(to, 0, count - 1);
    core.totalWPPassed += steps;
    return;
  }
  core.totalWPPassed += steps;
  core.waypointRaceIndex = to < 0 ? to + count : to % count;
  // Adds one for a forward crossing and takes one off for a backward crossing.
  core.lineCrossings += (to >= count) - (to < 0);
  // Only a full lap counts, not a car that crosses the line back and forth.
  constexpr int kMissing = 10;  // waypoints that a full lap may lack
  // With 100 points, a crossing counts once the net progress since the last counted lap is at
  // least 91. Reversing lowers the total, so going back and forth gains nothing.
  if (to < count || core.totalWPPassed - core.old_totalWP_Passed <= count - kMissing) return;
  core.old_totalWP_Passed = core.totalWPPassed;
  IncrementLap();
}

void QVAI_Main::IncrementLap() {
  QVAICore& core = qvaiCore;
  if (core.raceEnded) return;
  const double now = Now();
  core.lastLapTime = core.lapTime = static_cast<float>(now - core.startLapTime);
  // While the lap number is negative, the time can't become the best lap, but it still adds to the
  // total below.
  if (core.lap >= 0) core.lapBestTime = std::min(core.lapBestTime, core.lapTime);
  ++core.lap;
  core.totalPassedLapTime += core.lapTime;
  core.startLapTime = now;
  RaceGame* game = Game();
  // Tested after the increment: with a lapNumber of 3, the race ends as lap goes from 2 to 3.
  if (core.lap >= Settings().lapNumber) {
    core.raceEnded = true;
    core.timeFinished = now;
    BeginSmoothSpeed();
    if (game) game->OneQVAIFinishRace(*this);
  }
  if (game && core.isPlayer) game->OnPlayerIncrementalLap();
}

}  // namespace vehicle_sim
