/*
 * Samples the followed car as it drives and turns the samples into preset values. Physics() fills
 * one slot per waypoint, in a list kept for each path; the preview methods blend filled slots into
 * the presets in use, and the reset methods empty the slots and overwrite those presets. Zero
 * marks an empty slot throughout. Callers check Driver() first, since the other public methods
 * dereference it.
 */
#include "gameplay/developer/vehicle_kit/PathRecorder.hpp"

#include "gameplay/developer/vehicle_kit/KitView.hpp"

namespace gameplay {

using engine::Vec3;
using vehicle_sim::QVAI_Main;

namespace {

constexpr float kRecordingWeight = 0.9f;  // against the previous waypoint, which smooths a preview

// Goes through the manager to reach the path in a form that can be written to, even from a const
// driver. An index out of range throws.
vehicle_sim::QVAI_WaypointInstance& EditablePath(const QVAI_Main& driver) {
  return driver.qvaiWaypointManager->qvaiWaypointInstances.at(static_cast<size_t>(driver.qvaiCore.instanceIndex));
}

}  // namespace

// The order of the tests matters: Path() is asked for only once the manager is known to exist. A
// path without speed waypoints counts as no driver, so ComeBack() can divide by their number.
QVAI_Main* PathRecorder::Driver() const {
  const vehicle_sim::QVC_Main* car = kit::FollowedCar(GetWorld());
  QVAI_Main* driver = car ? car->GetObject().Get<QVAI_Main>() : nullptr;
  return driver && driver->qvaiWaypointManager && !driver->Path().qvaiWaypointSpeed.empty() ? driver : nullptr;
}

size_t PathRecorder::Waypoint() const {
  const QVAI_Main& driver = *Driver();
  return static_cast<size_t>(driver.CheckSpeedIndex(driver.qvaiCore.closerwaypointIndex));
}

PathRecorder::Sample PathRecorder::Live() const {
  return {engine::Clamp01(Driver()->qvaiCore.normalizedSpeed), Driver()->GetObject().Position()};
}

// The first request for a path creates its list. Resizing keeps the samples already there and adds
// empty ones if the path has grown.
std::vector<PathRecorder::Sample>& PathRecorder::Recording() {
  std::vector<Sample>& samples = recordings_[Driver()->qvaiCore.instanceIndex];
  samples.resize(Driver()->Path().qvaiWaypointSpeed.size());
  return samples;
}

void PathRecorder::Physics() {
  // Forgetting the waypoint here makes the next recording start afresh, instead of comparing with
  // a place from an earlier run.
  if (!(recordingWaypointSpeed || recordingWaypointNavigator) || !Driver()) return lastWaypoint_.reset();
  const size_t waypoint = Waypoint();
  // Only a change of waypoint records. On the first tick value_or() makes both sides equal, so
  // ticks at 7, 7 and 8 write slot 8 alone, at the moment of arrival. Waypoints skipped between
  // two ticks keep their old samples.
  if (std::exchange(lastWaypoint_, waypoint).value_or(waypoint) == waypoint) return;
  if (recordingWaypointSpeed) Recording()[waypoint].speed = Live().speed;
  if (recordingWaypointNavigator) Recording()[waypoint].position = Live().position;
}

float& PathRecorder::PresetSpeed(size_t waypoint) const {
  const QVAI_Main& driver = *Driver();
  const auto preset = static_cast<size_t>(driver.qvaiCore.used_speedPresetIndexPath);
  return EditablePath(driver).qvaiWaypointSpeed.at(waypoint).curveStraightnessForSpeedList.at(preset);
}

Vec3& PathRecorder::PresetPosition(size_t waypoint) const {
  const QVAI_Main& driver = *Driver();
  const auto preset = static_cast<size_t>(driver.qvaiCore.used_navigatorPresetIndexPath);
  return EditablePath(driver).qvaiWaypointNavigator.at(waypoint).valuesList.at(preset).originalPostion;
}

void PathRecorder::RecolorPath() const {
  Driver()->qvaiWaypointManager->SetWaypontNavigatorColors(static_cast<size_t>(Driver()->qvaiCore.instanceIndex));
}

void PathRecorder::PreviewRecordedSpeedElements() {
  const std::vector<Sample>& samples = Recording();
  for (size_t i = 0; i < samples.size(); ++i) {
    if (samples[i].speed == 0) continue;
    // The loop runs upwards, so this preset may already be blended. After 0.5, a sample of 0.6
    // becomes 0.59. A previous speed of 0 would only drag the value down, so then the sample is
    // copied whole. Repeating the preview gives the same result.
    const float previous = i > 0 ? PresetSpeed(i - 1) : 0;
    PresetSpeed(i) = previous == 0 ? samples[i].speed : engine::Lerp(previous, samples[i].speed, kRecordingWeight);
  }
  RecolorPath();
}

void PathRecorder::PreviewRecordedNavigatorElements() {
  const std::vector<Sample>& samples = Recording();
  // Only waypoint 0 takes its sample unblended; each later one ends up a tenth of the way back
  // towards the preset before it.
  for (size_t i = 0; i < samples.size(); ++i)
    if (samples[i].position != Vec3{})
      PresetPosition(i) =
          i > 0 ? Lerp(PresetPosition(i - 1), samples[i].position, kRecordingWeight) : samples[i].position;
  RecolorPath();
}

void PathRecorder::ResetRecordedSpeedElements() {
  std::vector<Sample>& samples = Recording();
  int count = 0;
  for (size_t i = 0; i < samples.size(); ++i) {
    // Reads and empties the slot in one step; presets without a sample stay untouched.
    if (std::exchange(samples[i].speed, 0.0f) == 0) continue;
    PresetSpeed(i) = 0;
    ++count;
  }
  engine::LogInfo("resettedElements: " + std::to_string(count));
}

void PathRecorder::ResetRecordedNavigatorElements() {
  std::vector<Sample>& samples = Recording();
  int count = 0;
  for (size_t i = 0; i < samples.size(); ++i) {
    if (std::exchange(samples[i].position, Vec3{}) == Vec3{}) continue;
    // Preset 0 supplies the replacement position, whichever preset is in use.
    PresetPosition(i) = Driver()->Path().qvaiWaypointNavigator.at(i).valuesList.at(0).originalPostion;
    ++count;
  }
  engine::LogInfo("resettedElements: " + std::to_string(count));
}

void PathRecorder::ComeBack() {
  constexpr int kWaypointsBack = 50;
  QVAI_Main& driver = *Driver();
  const int path = driver.qvaiCore.instanceIndex;
  const int count = static_cast<int>(driver.Path().qvaiWaypointSpeed.size());
  // Wraps backwards around a closed path: from 20 of 200 waypoints, 20 - 50 + 200 gives 170.
  // Taking 50 % count first keeps the sum from going negative on paths shorter than 50.
  driver.qvaiCore.waypointResetNumber.at(static_cast<size_t>(path)) =
      (driver.GetWaypointIndex() - kWaypointsBack % count + count) % count;
  // Recording ends before the car is moved, so the jump doesn't count as passing a waypoint.
  recordingWaypointSpeed = recordingWaypointNavigator = false;
  driver.ResetToSelectedWaypoint(path, true);
}

}  // namespace gameplay
