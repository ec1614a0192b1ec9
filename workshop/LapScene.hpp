#pragma once
#include <array>

#include "workshop/SceneStage.hpp"

namespace vehicle_sim {
struct QVAI_WaypointInstance;
}

namespace workshop {

/// A track that is built, and the scene of its environment.
struct TrackPlace {
  std::string track, scene;
};
/// In the order of the designers' table.
std::vector<TrackPlace> BuiltTracks();

/// A track under its sky with a file of cars on it, seen from anywhere along the lap.
class LapScene {
 public:
  /// The poster stands behind the start screen: low, long and close, with room for the name at the upper left.
  enum class View { Chase, Seat, Front, Poster, Above, Plan };
  static constexpr std::array kViewNames{"chase", "seat", "front", "poster", "above", "plan"};

  LapScene(SceneStage& stage, const TrackPlace& place, int cars);

  float Length() const;  ///< m
  /// Draws the stage with the first car so many metres along the lap.
  void Draw(float along, View view);

 private:
  /// `aside` to the right of the racing line.
  engine::Pose At(float along, float aside, float up) const;
  engine::Pose PlaceOf(size_t car, float along, View view) const;
  void Look(float along, View view);
  void LookDown();

  SceneStage& stage_;
  const vehicle_sim::QVAI_WaypointInstance* path_ = nullptr;
  std::vector<engine::Object*> cars_;
};

}  // namespace workshop
