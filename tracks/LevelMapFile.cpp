#include "tracks/LevelMapFile.hpp"

#include "engine/math/Numbers.hpp"

namespace tracks {

using vehicle_sim::QVAI_WaypointInstance;

namespace {

/// Physics layers, as the layer managers number them.
enum Layer : int { kRoad = 8, kOffroad = 10, kCurb = 11, kObstacle = 12, kMarker = 13 };

/// Formats a number without trailing zeros.
std::string Number(float value, int digits = 3) {
  char text[32];
  std::snprintf(text, sizeof text, "%.*f", digits, static_cast<double>(value));
  std::string number = text;
  if (number.find('.') != std::string::npos) {
    number.erase(number.find_last_not_of('0') + 1);
    if (number.back() == '.') number.pop_back();
  }
  return number == "-0" ? "0" : number;
}

std::string Row(std::initializer_list<float> numbers, int digits = 3) {
  std::string row;
  for (const float number : numbers) row += (row.empty() ? "[" : ", ") + Number(number, digits);
  return row + "]";
}
std::string Row(const Vec3& v) {
  return Row({v.x, v.y, v.z});
}

std::string List(const std::vector<std::string>& names) {
  std::string list;
  for (const std::string& name : names) list += (list.empty() ? "[" : ", ") + name;
  return list + "]";
}

/// TV camera positions: on alternating sides, and on the outside of curves. Between walls or buildings they stand
/// closer together and over the verge, so that their line of sight stays in the street.
std::vector<Vec3> PlaceCameras(const Lap& lap, const Sides& sides, const Corridor& corridor, const Planter& planter) {
  struct Mount {
    float spacing;  ///< m
    float out;      ///< m behind the barrier
    float height;   ///< m
  };
  constexpr Mount kOpen{140, 0.8f, 3.2f};
  constexpr Mount kEnclosed{55, -0.9f, 1.9f};
  constexpr float kCurved = 1 / 300.0f;  // 1/m
  const auto isEnclosed = [&](float along) {
    const size_t station = lap.Index(along);
    const auto isWalled = [&](int side) {
      const Verge& verge = sides.At(side, station);
      return verge.lining || verge.kind->height > kOpen.height;
    };
    return isWalled(0) || isWalled(1) || planter.IsBuiltUp(lap.At(station).position);
  };
  std::vector<Vec3> posts;
  for (float along = kEnclosed.spacing / 2; along < lap.Length();) {
    const Mount& mount = isEnclosed(along) || isEnclosed(along + kOpen.spacing / 2) ? kEnclosed : kOpen;
    const size_t station = lap.Index(along);
    const float curvature = lap.At(station).curvature;
    const int side = std::abs(curvature) > kCurved ? curvature < 0 : static_cast<int>(posts.size() % 2);
    posts.push_back(corridor.Position(side, station, sides.At(side, station).barrier + mount.out) +
                    Vec3::kUp * mount.height);
    along += mount.spacing;
  }
  return posts;
}

std::string WritePoints(const QVAI_WaypointInstance& points) {
  std::string text = "        qvaiWaypointSpeed:  # place, turn, slope, straightness by preset\n";
  for (const vehicle_sim::QVAI_WaypointSpeed& point : points.qvaiWaypointSpeed) {
    const Vec3& at = point.transform.position;
    const Vec3 turn = point.transform.rotation.EulerAngles();
    std::string row = Row({at.x, at.y, at.z, turn.x, turn.y, turn.z, point.heightStraightnessForSpeed});
    row.pop_back();
    for (const float straightness : point.curveStraightnessForSpeedList) row += ", " + Number(straightness, 4);
    text += "          - " + row + "]\n";
  }
  text += "        qvaiWaypointNavigator:  # by preset: place, turn, direction, straightness, bend\n";
  for (const vehicle_sim::QVAICore_WaypointNavigator& point : points.qvaiWaypointNavigator) {
    std::string row;
    for (const vehicle_sim::QVAICore_WPNavigatorValue& value : point.valuesList) {
      const Vec3& at = value.originalPostion;
      const Vec3 turn = value.originalRotation.EulerAngles();
      const Vec3& way = value.waypointRelativeDirectionNavigator;
      row += (row.empty() ? "[" : ", ") + Row({at.x, at.y, at.z, turn.x, turn.y, turn.z, way.x, way.y, way.z,
                                               value.curveStraightnessForNavigator, value.dotNavigator},
                                              4);
    }
    text += "          - " + row + "]\n";
  }
  text += "        raceWidths: [";
  for (size_t i = 0; i < points.raceWidths.size(); ++i) text += (i ? ", " : "") + Number(points.raceWidths[i], 2);
  return text + "]\n";
}

std::string WriteMeshes(const std::string& folder, const TrackMesh& solid) {
  std::string text = "/Ground: {Model: {file: " + folder + "/Ground, castsShadow: false}}\n";
  text += "/Fixtures: {Model: {file: " + folder + "/Fixtures}}\n";
  text += "/Solid:\n";
  for (const std::string& part : solid.ChunkNames()) {
    int layer = kOffroad;
    if (part == "Road") layer = kRoad;
    if (part == "Curb") layer = kCurb;
    if (part == "Barrier") layer = kObstacle;
    text += "  /" + part + ": {layer: " + std::to_string(layer) + ", MeshCollider: {mesh: " + folder +
            "/Solid, part: " + part + ", material: " + (part == "Road" ? "Asphalt" : part) + "}}\n";
  }
  return text;
}

std::string WriteProps(const Planter& planter) {
  const auto nameOf = [](const std::string& path) { return path.substr(path.rfind('/') + 1); };
  std::string text = "/Plants:\n";
  for (const auto& [model, instances] : planter.Planted()) {
    text += "  /" + nameOf(model) + ":\n    Scatter:\n      model: " + model + "\n      places:\n";
    for (const auto& [at, yaw, scale] : instances) text += "        - " + Row({at.x, at.y, at.z, yaw, scale}, 2) + "\n";
  }
  text += "/Landmarks:\n";
  for (const auto& [used, instances] : planter.Templates())
    for (size_t i = 0; i < instances.size(); ++i) {
      const auto& [at, yaw, scale] = instances[i];
      text += "  /" + nameOf(used) + " " + std::to_string(i + 1) + ": {use: " + used + ", position: " + Row(at) +
              ", rotation: " + Row({0, yaw, 0}) + ", scale: " + Row({scale, scale, scale}) + "}\n";
    }
  return text;
}

std::string WriteStartGrid(const std::vector<Pose>& grid) {
  const auto slot = [](size_t i) { return "Starting grid position (" + std::to_string(i + 1) + ")"; };
  std::string text = "    /QVAI Starting grid:\n      QVAICore_StartGrid: {trPositions: [";
  for (size_t i = 0; i < grid.size(); ++i) text += (i ? ", " : "") + ("Paths/Race track/QVAI Starting grid/" + slot(i));
  text += "]}\n";
  for (size_t i = 0; i < grid.size(); ++i)
    text += "      /" + slot(i) + ": {position: " + Row(grid[i].position) +
            ", rotation: " + Row(grid[i].rotation.EulerAngles()) + "}\n";
  return text;
}

std::string WriteCameras(const std::vector<Vec3>& posts) {
  const auto post = [](size_t i) { return "Post " + std::to_string(i + 1); };
  std::string text = "    /TV Camera Container:\n      /Posts:\n        QVAI_TVCameraContainer: {tvCameras: [";
  for (size_t i = 0; i < posts.size(); ++i)
    text += (i ? ", " : "") + ("Paths/Race track/TV Camera Container/Posts/" + post(i));
  text += "]}\n";
  for (size_t i = 0; i < posts.size(); ++i) text += "        /" + post(i) + ": {position: " + Row(posts[i]) + "}\n";
  return text;
}

std::string WriteWaypointManager(const QVAI_WaypointInstance& path, float opponentPace) {
  std::string text = "  QVAI_WaypointManager:\n";
  if (opponentPace != 1) text += "    opponentPace: " + Number(opponentPace) + "\n";
  text += "    qvaiWaypointInstances:\n      - trInstanceContainer: Paths/Race track\n";
  text += "        trStartGridContainer: Paths/Race track/QVAI Starting grid\n";
  text += "        qvaiStartGrid: Paths/Race track/QVAI Starting grid\n";
  text += "        trTVCameraContainer: Paths/Race track/TV Camera Container\n";
  text += "        startingGridDistanceFromCenter: " + Number(path.startingGridDistanceFromCenter) + "\n";
  text += "        vehicleWaypointStatus: [";
  for (int i = 0; i < path.startingGridNumberOfPositions; ++i) text += i ? ", {}" : "{}";
  text += "]\n";
  text += "        navigatorPresetNameList: " + List(path.navigatorPresetNameList) + "\n";
  text += "        numberOfNavigatorPreset: " + std::to_string(path.numberOfNavigatorPreset) + "\n";
  text += "        speedPresetNameList: " + List(path.speedPresetNameList) + "\n";
  text += "        numberOfSpeedPreset: " + std::to_string(path.numberOfSpeedPreset) + "\n";
  return text + WritePoints(path);
}

}  // namespace

std::string WriteLevelMap(const std::string& folder, const TrackDrawing& drawing, const Lap& lap, const Sides& sides,
                          const Corridor& corridor, const RacePath& path, const std::vector<Pose>& grid,
                          const Planter& planter, const TrackMesh& solid) {
  std::string text = "# Made by ./lab track; its drawing lies in content/tracks.\n";
  text += WriteMeshes(folder, solid);
  text += "/Race control: {use: Prefabs/GameSystem/LevelMapCommon/RaceControl, position: " + Row(lap.At(0).position) +
          ", rotation: " + Row(lap.PoseAt(0, 0).rotation.EulerAngles()) + "}\n";
  text +=
      "/Small map: {layer: " + std::to_string(kMarker) + ", Model: {file: " + folder + "/Map, castsShadow: false}}\n";
  text += WriteProps(planter);
  text += "/Paths:\n  /Race track:\n";
  text += WriteStartGrid(grid);
  text += WriteCameras(PlaceCameras(lap, sides, corridor, planter));
  return text + WriteWaypointManager(path.Points(), drawing.opponentPace);
}

std::string WriteReverbZones(const TrackDrawing& drawing, const Lap& lap) {
  constexpr Vec3 kMargin{12, 4, 0};  // m around the centre line: beyond the barriers, and above any car
  std::string text;
  int count = 0;
  for (const Stretch& stretch : drawing.stretches) {
    if (stretch.reverb.empty()) continue;
    const size_t first = lap.Index(lap.Along(stretch.from));
    const size_t last = lap.Index(lap.Along(stretch.to));
    const Vec3 origin = lap.At(first).position;
    const Quat rotation = Quat::Look(lap.At(last).position - origin);
    engine::Box bounds{{}, {}};
    for (size_t i = first; i != last; i = (i + 1) % lap.Count())
      bounds.Include(rotation.Inverse() * (lap.At(i).position - origin));
    text += "/Reverb zone " + std::to_string(++count) + ":\n  position: " + Row(origin + rotation * bounds.Centre()) +
            "\n  rotation: " + Row(rotation.EulerAngles()) +
            "\n  BoxCollider: {trigger: true, size: " + Row(bounds.Size() + kMargin * 2) +
            "}\n  AudioReverbAreaObject: {TargetReverbPreset: " + stretch.reverb + "}\n";
  }
  return text;
}

}  // namespace tracks
