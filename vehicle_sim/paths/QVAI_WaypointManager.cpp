/*
 * Lays out the start grid of a path, links the pit paths to the race track, and colours the
 * navigator waypoints. AddStartGrid does the largest part: it removes the old grid, walks back
 * along the waypoints to set down the slots, and then refreshes the pit data through
 * AddPitstopConnectionElements. Results go into the path records themselves, as object references
 * or as waypoint indices. Those indices are computed once and stored, so they have to be
 * calculated again after a change to the waypoints of the race track or of a pit path.
 */
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

#include "engine/core/Log.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/common/RaceGame.hpp"
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {

using namespace engine;  // NOLINT

namespace {

// Prefers the log of the RaceGame service and falls back to the engine's log in a world that has
// no such service.
void LogCall(const QVAI_WaypointManager& manager, const char* call, size_t instanceIndex) {
  if (!manager.showLogs) return;
  const std::string line = std::string(call) + "(" + std::to_string(instanceIndex) + ")";
  if (auto* game = manager.GetWorld().FindService<RaceGame>())
    game->LogInfo(line);  // the developer log
  else
    LogInfo(line);
}

/// Index of the nearest race track waypoint; the earlier one on a tie.
int NearestPoint(const QVAI_WaypointInstance& raceTrack, const Vec3& position) {
  // With no waypoints the loop doesn't run and the result is 0, which is then not a valid index.
  int nearest = 0;
  float best = 1e13f;
  for (size_t i = 0; i < raceTrack.qvaiWaypointSpeed.size(); ++i) {
    const float distance = Distance(raceTrack.qvaiWaypointSpeed[i].transform.position, position);
    if (distance >= best) continue;
    best = distance;
    nearest = static_cast<int>(i);
  }
  return nearest;
}

}  // namespace

// ---- used by races ----

void QVAI_WaypointManager::ShowArrowsStatus(size_t instanceIndex) {
  LogCall(*this, "ShowArrowsStatus", instanceIndex);
  // An unknown path is skipped without an exception here, whereas the methods that go through at()
  // throw.
  if (instanceIndex >= qvaiWaypointInstances.size()) return;
  for (QVAICore_WaypointNavigator& waypoint : qvaiWaypointInstances[instanceIndex].qvaiWaypointNavigator)
    for (QVAICore_WPNavigatorValue& point : waypoint.valuesList) point.isArrowVisible = showArrows;
}

/// Green on straights, red in tight corners.
void QVAI_WaypointManager::SetWaypontNavigatorColors(size_t instanceIndex) {
  LogCall(*this, "SetWaypontNavigatorColors", instanceIndex);
  QVAI_WaypointInstance& path = qvaiWaypointInstances.at(instanceIndex);
  for (size_t i = 0; i < path.qvaiWaypointNavigator.size(); ++i) {
    std::vector<Color>& colors = path.qvaiWaypointNavigator[i].colors;
    // Emptied first, so that a repeated call replaces the colours instead of appending to them.
    // The list ends up with one colour per speed preset.
    colors.clear();
    for (const float straightness : path.qvaiWaypointSpeed.at(i).curveStraightnessForSpeedList) {
      // The square root keeps gentle bends near green: a straightness of 0.81 gives a bend of 0.1,
      // 0.25 gives 0.5, and 0 gives full red.
      const float bend = Clamp01(1 - std::sqrt(straightness));
      colors.push_back({bend, 1 - bend, 0, 1});
    }
  }
}

/// Hangs the minimap's start flag below the line.
static void AddFlag(World& world, QVAI_WaypointInstance& path, const Object& flag) {
  // The flag becomes a child of the path's container, not of the grid container, which is why
  // RemoveStartGrid has to destroy it separately. The path must have a waypoint; AddStartGrid
  // checks that beforehand.
  Object& line = world.Copy(flag, path.trInstanceContainer.Get());
  const PathPoint& last = path.qvaiWaypointSpeed.back().transform;
  line.name = "Minimap starting flag";
  constexpr float kDepth = 5;  // m
  constexpr float kLength = 8;
  constexpr float kDefaultWidth = 12;
  // The quarter turn about the x axis lays the flag flat. Its local x then runs across the road
  // and its local y along it, which is the order of the scale below.
  line.SetPositionAndRotation(last.position - kDepth * Vec3::kUp, last.rotation * Quat::Euler(90, 0, 0));
  line.SetLocalScale({path.raceWidths.empty() ? kDefaultWidth : 2 * path.raceWidths.back(), kLength, 1});
  if (const auto layers = world.Get<Resources>().Load<QVAICore_LayerManager>(QVAICore_LayerManager::kPath))
    line.layer = layers->layerMarker;
  path.trStartingFlag = line;
}

/// Lays a slot onto the ground, a little above it.
static void PlaceSlot(Object& slot, Vec3 position, const PathPoint& point) {
  // The gap keeps a marking from coinciding with the road surface. The ray starts 1 m above the
  // given position and is 2 m long, so it finds ground up to 1 m higher or lower. Without a hit,
  // the slot keeps the given position and stands upright.
  constexpr float kGap = 0.01f;  // m
  Vec3 up = Vec3::kUp;
  if (auto* physics = slot.GetWorld()->FindService<engine::Physics>())
    if (const RayHit ground = physics->Cast({position + Vec3::kUp, -Vec3::kUp, 2}, {.triggers = false})) {
      position = ground.point + ground.normal * kGap;
      up = ground.normal;
    }
  // The smallest turn from the waypoint's up direction to the ground normal is applied on top of
  // the waypoint's rotation, so the slot tilts with the ground but still faces down the road.
  slot.SetPositionAndRotation(position, Quat::FromTo(point.Up(), up) * point.rotation);
}

// The copy is a child of the slot, so zero local position and rotation put it exactly where
// PlaceSlot has laid the slot. PlaceSlot may therefore run before or after this.
static void AddSlotMark(World& world, Object& slot, const Object& mark, size_t number, float size) {
  Object& drawn = world.Copy(mark, &slot);
  drawn.name = "CoreGrid (" + std::to_string(number) + ")";
  drawn.SetLocalPosition({});
  drawn.SetLocalRotation({});
  drawn.SetLocalScale(Vec3::kOne * size);
}

void QVAI_WaypointManager::AddStartGrid(size_t instanceIndex, const Object* flag, const Object* mark) {
  LogCall(*this, "AddStartGrid", instanceIndex);
  QVAI_WaypointInstance& path = qvaiWaypointInstances.at(instanceIndex);
  const std::vector<QVAI_WaypointSpeed>& points = path.qvaiWaypointSpeed;
  // Leaves before the old grid is removed, so a path without waypoints keeps what it had.
  if (points.empty()) return;
  RemoveStartGrid(instanceIndex);
  World& world = GetWorld();
  if (flag) AddFlag(world, path, *flag);

  Object& container = world.Create("QVAI Starting grid", path.trInstanceContainer.Get());
  container.SetPositionAndRotation({}, {});
  path.trStartGridContainer = container;
  auto& grid = container.Add<QVAICore_StartGrid>();
  path.qvaiStartGrid = grid;
  // Sized for the full grid up front. Entries of slots that don't fit on the path stay empty, so
  // users of the list have to check them.
  grid.trPositions.resize(static_cast<size_t>(std::max(0, path.startingGridNumberOfPositions)));

  constexpr float kWaypointSpacing = QVAI_WaypointInstance::kSpacing;
  constexpr float kDefaultSpacing = 10;  // m between slots, with which the first one stands exactly at startDistance
  const float spacing = path.startingGridRelativeDistance;
  const int count = static_cast<int>(points.size());
  // A loop counts back from its last waypoint. An open path has no road before its first one, so
  // it counts from further along: 10 m times 30 slots over 5 m gives waypoint 60.
  const int reference =
      path.isLoop ? count - 1 : TruncateToInt(spacing * static_cast<float>(grid.trPositions.size()) / kWaypointSpacing);
  float behind = path.startDistance;
  float side = 1;
  for (size_t i = 0; i < grid.trPositions.size(); ++i) {
    const int steps = TruncateToInt(behind / kWaypointSpacing);
    const int index = reference - steps;
    if (index < 0 || index >= count) break;  // no later slot fits either
    const PathPoint& point = points[static_cast<size_t>(index)].transform;
    // Whole waypoint steps cover most of the distance and this is the rest. With 8 m spacing the
    // first slot has behind = 15, 3 steps and back = -2, thus 13 m; the second has 23, 4 steps and
    // 1, thus 21 m. The slots are 8 m apart, as asked.
    const float back = behind + spacing - (kWaypointSpacing * static_cast<float>(steps) + kDefaultSpacing);
    const float aside = side * path.startingGridDistanceFromCenter + path.xShift;
    Object& slot = world.Create("Starting grid position (" + std::to_string(i + 1) + ")", &container);
    PlaceSlot(slot, point.position + point.Right() * aside - point.Forward() * back, point);
    grid.trPositions[i] = slot;
    if (path.addCoreGrid && mark) AddSlotMark(world, slot, *mark, i + 1, path.coreGridSize);
    side = -side;
    behind += spacing;
  }
  AddPitstopConnectionElements();
}

// Destroys the grid container and the minimap flag, whichever exist, so it can be called on a path
// without a grid.
void QVAI_WaypointManager::RemoveStartGrid(size_t instanceIndex) {
  QVAI_WaypointInstance& path = qvaiWaypointInstances.at(instanceIndex);
  for (const Ref<Object>& part : {path.trStartGridContainer, path.trStartingFlag})
    if (part) GetWorld().Destroy(*part, true);
}

// Resizing keeps the records of slots that remain and adds default ones for new slots. The size
// comes from the configured number of positions, not from how many slots found room on the path.
void QVAI_WaypointManager::AddPitstopConnectionElements() {
  for (QVAI_WaypointInstance& path : qvaiWaypointInstances)
    path.vehicleWaypointStatus.resize(static_cast<size_t>(std::max(0, path.startingGridNumberOfPositions)));
  CalculateEntranceCloserIndex();
  CalculateExitCloserIndex();
}

// ---- used by the track tool ----

void QVAI_WaypointManager::CalculateEntranceCloserIndex() {
  // Starts at 1 because path 0 is what the pits are compared with. It also means that path 0 is
  // not touched when the list is empty.
  for (size_t i = 1; i < qvaiWaypointInstances.size(); ++i) {
    QVAI_WaypointInstance& pit = qvaiWaypointInstances[i];
    pit.pitstopInstanceCloserIndexAtEntrance =
        pit.qvaiWaypointSpeed.empty()
            ? 0
            : NearestPoint(qvaiWaypointInstances[0], pit.qvaiWaypointSpeed.front().transform.position);
  }
}

// The counterpart for the pit exit: it compares the last waypoint of the pit path, where the
// entrance uses the first.
void QVAI_WaypointManager::CalculateExitCloserIndex() {
  for (size_t i = 1; i < qvaiWaypointInstances.size(); ++i) {
    QVAI_WaypointInstance& pit = qvaiWaypointInstances[i];
    pit.pitstopInstanceCloserIndexAtExit =
        pit.qvaiWaypointSpeed.empty()
            ? 0
            : NearestPoint(qvaiWaypointInstances[0], pit.qvaiWaypointSpeed.back().transform.position);
  }
}

// Compares the ends of the first racing line. It can set the flag but doesn't clear it, so a path
// with ends 10 m or more apart keeps its value. Each end waypoint needs at least one racing line,
// or at() throws.
void QVAI_WaypointManager::SetIsLoop(size_t instanceIndex) {
  QVAI_WaypointInstance& path = qvaiWaypointInstances.at(instanceIndex);
  if (path.qvaiWaypointNavigator.empty()) return;
  const Vec3& first = path.qvaiWaypointNavigator.front().valuesList.at(0).originalPostion;
  const Vec3& last = path.qvaiWaypointNavigator.back().valuesList.at(0).originalPostion;
  constexpr float kClosingGap = 10;  // m
  if (Distance(first, last) < kClosingGap) path.isLoop = true;
}

// Creates the container on the first call and leaves an existing one alone, so repeated calls
// don't pile up objects.
void QVAI_WaypointManager::CheckTVCameraContainer(size_t instanceIndex) {
  QVAI_WaypointInstance& path = qvaiWaypointInstances.at(instanceIndex);
  if (path.trTVCameraContainer) return;
  Object& container = GetWorld().Create("TV Camera Container", path.trInstanceContainer.Get());
  container.SetPositionAndRotation({}, {});
  path.trTVCameraContainer = container;
}

// The list holds copies of the settings, for one path at a time: each call replaces the previous
// path's entries, and later changes to a camera group don't show up in it. A path without a
// container leaves the list empty.
void QVAI_WaypointManager::GetTVCamerasCameras(size_t instanceIndex) {
  qvcTVCameras.clear();
  if (const Ref<Object>& container = qvaiWaypointInstances.at(instanceIndex).trTVCameraContainer)
    for (const QVAI_TVCameraContainer* group : container->FindAll<QVAI_TVCameraContainer>(Search::Children))
      qvcTVCameras.push_back(group->qvcTVCamera);
}

}  // namespace vehicle_sim
