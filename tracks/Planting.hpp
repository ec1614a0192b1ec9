#pragma once
#include <functional>

#include "engine/core/Random.hpp"
#include "engine/render/Scatter.hpp"
#include "tracks/Land.hpp"

namespace tracks {

/// Puts up what stands beside the road and on the land: posts, landmarks, rows of houses, woods.
class Planter {
 public:
  /// Copies of each model, by its path.
  using Copies = std::map<std::string, std::vector<ScatterInstance>>;
  /// The box around a model.
  using Size = std::function<engine::Mesh::Bounds(const std::string& model)>;

  Planter(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, const Sides& sides,
          const Corridor& corridor, const Land& land, Size size);

  const Copies& Planted() const { return copies_; }
  /// Where templates stand.
  const Copies& Used() const { return used_; }
  /// Light from the sky that trees and houses leave to the ground, 0 to 1.
  float LightAt(const Vec3& place) const;

 private:
  /// Ground that something large takes up.
  struct Plot {
    Vec2 centre, half, right;  ///< half its size; where its right side lies
    float Reach() const { return half.Length(); }
    bool Has(Vec2 place, float around) const;
  };

  struct Clearing {
    Vec2 centre;
    float radius;
  };

  void AddPosts(const Posts& posts, int side, const std::function<bool(const Verge&)>& isHere);
  void AddLandmark(const Landmark& landmark);
  void AddBoards();
  void AddRow(const Planting& planting, int side);
  void Spread(const Planting& planting, int number);
  Plot PlotOf(const std::string& model, const ScatterInstance& place) const;
  bool IsOnRoad(Vec2 place) const;
  bool IsCleared(Vec2 place) const;
  bool IsFree(const Plot& plot) const;
  /// Lowers a building until no corner of its foundation hangs in the air; false when the slope would bury it.
  bool Settle(const std::string& model, const Plot& plot, ScatterInstance& place) const;
  void Add(const std::string& model, const ScatterInstance& place);

  const Lap& lap_;
  const Sides& sides_;
  const Corridor& corridor_;
  const Land& land_;
  const Size size_;
  const Ground* usual_;
  const Surroundings& surroundings_;
  std::vector<Plot> plots_;
  std::vector<Clearing> clearings_;
  Random random_;
  Copies copies_, used_;
  std::map<std::pair<int, int>, float> shade_;  ///< by square of the land
};

}  // namespace tracks
