#pragma once
#include <functional>

#include "engine/core/Random.hpp"
#include "engine/render/Scatter.hpp"
#include "tracks/Land.hpp"

namespace tracks {

/// Places props as instances: barrier posts, landmarks, rows of houses, and vegetation on a jittered grid.
class Planter {
 public:
  /// Instances by model path.
  using Instances = std::map<std::string, std::vector<ScatterInstance>>;
  /// What placing needs to know of a model.
  struct Prop {
    engine::Box bounds;
    float cardFrom = 0;  ///< m; farther away it is drawn as a card that shows its front. 0: never
  };
  using Props = std::function<Prop(const std::string& model)>;

  Planter(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, const Sides& sides,
          const Corridor& corridor, const Land& land, Props props);

  const Instances& Planted() const { return instances_; }
  /// Instances of templates: animated landmarks.
  const Instances& Templates() const { return templates_; }
  /// Ambient occlusion from trees and buildings, 0 to 1.
  float LightAt(const Vec3& position) const;
  /// Linear colour from the surroundings' baked lamps.
  Vec3 LampLightAt(const Vec3& position) const;
  /// Whether a building or a large tree stands beside this point of the road.
  bool IsBuiltUp(const Vec3& position) const;

 private:
  /// The oriented rectangle that a large prop occupies.
  struct Footprint {
    Vec2 centre;  ///< on the ground plane
    Vec2 half;    ///< m, half its width and length
    Vec2 right;   ///< unit vector along its width
    float Radius() const { return half.Length(); }
    bool Contains(Vec2 position, float around) const;
  };

  struct Clearing {
    Vec2 centre;
    float radius;
  };

  void AddPosts(const Posts& posts, int side, const Barrier& barrier);
  void AddPiers(const Posts& piers);
  void AddBorder(const Area& area);
  void AddLandmark(const Landmark& landmark);
  void AddBoards();
  void AddBoard(const std::string& model, int side, size_t station, float out, const Vec3& front);
  void AddRow(const Planting& planting, int side);
  void AddScattered(const Planting& planting, int number);
  void AddCrowd(const Crowd& crowd, int side, Random& random);
  void AddSpectators(const std::string& model, float size, size_t station, int side);
  static bool IsPicked(const Planting& planting, int number, Vec2 position, float pick);
  bool Suits(const Planting& planting, const Land::Sample& sample, Vec2 position);
  bool IsLarge(const Planting& planting) const;
  void AddOnLand(const Planting& planting, const Land::Sample& sample, Vec2 position, float size, float turn);
  Footprint FootprintOf(const std::string& model, const ScatterInstance& instance) const;
  bool IsOnRoad(Vec2 position) const;
  bool IsCleared(Vec2 position) const;
  float DistanceToWall(int side, size_t station) const;
  bool IsFree(const Footprint& footprint) const;
  /// Lowers a building until no corner of its foundation hangs in the air; false when the slope would bury it.
  bool Settle(const std::string& model, const Footprint& footprint, ScatterInstance& instance) const;
  void Add(const std::string& model, ScatterInstance instance);
  float YawTowardsApproach(const Vec3& position, float distance) const;

  const Lap& lap_;
  const Sides& sides_;
  const Corridor& corridor_;
  const Land& land_;
  const Props props_;
  const Ground* defaultGround_;
  const Surroundings& surroundings_;
  std::vector<Footprint> footprints_;
  std::vector<Clearing> clearings_;
  Random random_;
  Instances instances_;
  Instances templates_;
  std::map<std::pair<int, int>, float> shade_;  ///< ambient occlusion by grid cell
};

}  // namespace tracks
