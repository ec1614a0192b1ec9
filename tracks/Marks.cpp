#include "tracks/Marks.hpp"

#include "engine/physics/MeshCollider.hpp"
#include "engine/physics/Physics.hpp"
#include "vehicle_sim/paths/PathTypes.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"

namespace tracks {

std::vector<Pose> PlaceGrid(const RacePath& path, const TrackMesh& solid) {
  ComponentTypes types;
  Physics::AddTypes(types);
  vehicle_sim::AddPathTypes(types);
  World world(types);
  world.AddSystem<Physics>(world, nullptr);
  auto& road = world.Create("Road").Add<MeshCollider>();
  road.mesh = CollisionMesh::Make(solid.TrianglePositions("Road"));
  road.Changed();
  auto& manager = world.Create("Paths").Add<vehicle_sim::QVAI_WaypointManager>();
  manager.showLogs = false;
  manager.qvaiWaypointInstances = {path.Points()};
  manager.AddStartGrid(0);
  std::vector<Pose> positions;
  for (const Ref<Object>& position : manager.qvaiWaypointInstances[0].qvaiStartGrid->trPositions)
    if (position) positions.push_back(position->GetPose());
  return positions;
}

void AddRoadMarkings(const Lap& lap, const std::vector<Pose>& grid, TrackMesh& ground) {
  constexpr float kLift = 0.015f;  // m, above the road
  const auto lay = [&](const std::string& material, const Pose& pose, Vec2 low, Vec2 high, Vec2 repeats) {
    std::vector<TrackMesh::Row> rows;
    for (const float z : {0.0f, 1.0f}) {
      TrackMesh::Row row;
      for (const float x : {0.0f, 1.0f}) {
        const Vec2 at = low + (high - low) * Vec2{x, z};
        row.push_back({pose.ToWorld({at.x, kLift, at.y}), pose.rotation * Vec3::kUp, Vec2{x, z} * repeats,
                       ToVertexColor({0.6f, 0.59f, 0.56f})});
      }
      rows.push_back(std::move(row));
    }
    ground.AddGrid("Marks", material, rows);
  };
  const float half = lap.At(0).half - 0.1f;
  lay("Surroundings/Common/Chequers", lap.PoseAt(0, 0), {-half, -0.6f}, {half, 0.6f}, {std::round(half / 1.2f), 1});
  for (const Pose& position : grid) {
    constexpr float kFront = 2.55f;
    constexpr float kWide = 1.15f;
    constexpr float kLine = 0.13f;
    constexpr float kLeg = 0.9f;
    const std::string paint = "Surroundings/Common/Paint";
    lay(paint, position, {-kWide, kFront}, {kWide, kFront + kLine}, {1, 1});
    for (const float side : {-kWide, kWide - kLine})
      lay(paint, position, {side, kFront - kLeg}, {side + kLine, kFront}, {1, 1});
  }
}

TrackMesh BuildMinimap(const Lap& lap, const Sides& sides) {
  constexpr float kHalf = 9;     // m
  constexpr float kDepth = 120;  // m
  TrackMesh map;
  for (const bool isBridge : {false, true}) {
    std::vector<TrackMesh::Row> rows;
    const auto finish = [&] {
      map.AddGrid(
          "Map",
          isBridge ? "Materials/RaceMiniMap/RaceMiniMapMaterial_Bridge" : "Materials/RaceMiniMap/RaceMiniMapMaterial",
          rows);
      rows.clear();
    };
    for (size_t i = 0; i <= lap.Count(); i += 6) {
      const Lap::Station& at = lap.At(i);
      TrackMesh::Row row;
      for (const float side : {-kHalf, kHalf})
        row.push_back({at.position + at.right * side + Vec3::kUp * ((isBridge ? 2.0f : 0.0f) - kDepth), Vec3::kUp, {}});
      rows.push_back(std::move(row));
      if (sides.At(0, i).bridge != isBridge) finish();
    }
    finish();
  }
  return map;
}

}  // namespace tracks
