#pragma once
#include <array>

#include "workshop/SceneStage.hpp"

namespace vehicle_sim {
struct QVAI_WaypointInstance;
}

namespace workshop {

/// A track's level map and its environment scene.
struct TrackEntry {
  std::string track;
  std::string scene;
};
/// In the order of the designers' table.
std::vector<TrackEntry> BuiltTracks();

/// A track in its environment with a line of cars on it, rendered from any distance along the lap.
class LapScene {
 public:
  /// Poster is the start screen's background: a low telephoto shot, with room for the logo at the upper left.
  /// Menu is the main menu's: one car in the upper half, above the tiles.
  enum class View { Chase, Seat, Front, Poster, Menu, Above, Plan };
  static constexpr std::array kViewNames{"chase", "seat", "front", "poster", "menu", "above", "plan"};

  LapScene(SceneStage& stage, const TrackEntry& place, int cars);

  float Length() const;  ///< m
  /// Renders a frame with the first car at that distance, in metres.
  void Draw(float distance, View view);

 private:
  /// The offset is to the right of the racing line.
  engine::Pose PoseAt(float distance, float lateralOffset, float up) const;
  engine::Pose PoseOf(size_t car, float distance, View view) const;
  void PlaceCamera(float distance, View view);
  void PlaceTopDownCamera();

  SceneStage& stage_;
  const vehicle_sim::QVAI_WaypointInstance* path_ = nullptr;
  std::vector<engine::Object*> cars_;
};

}  // namespace workshop
