#pragma once
#include "tracks/Corridor.hpp"
#include "tracks/Outline.hpp"

namespace tracks {

/// The land around the road: hills, hollows, lakes. It meets the road's sides without a gap.
class Land {
 public:
  Land(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, const Sides& sides,
       const Corridor& corridor, Report& report);

  void Draw(const SkyLight& skyLight, TrackModel& model) const;

  /// What stands on the land asks these.
  struct Spot {
    Vec3 place, normal;
    const Ground* ground = nullptr;  ///< none: no land here, but the road or its sides
    float away = 0;                  ///< m from the road's sides
    bool wet = false;
  };
  Spot At(Vec2 place) const;
  const engine::Mesh::Bounds& Bounds() const { return bounds_; }

 private:
  /// A part of a bridge, which the land stays below, or of a tunnel, which it covers.
  struct Deck {
    Vec3 place;
    float half;
    bool isTunnel;
  };
  struct Edge {
    Vec3 place;
    size_t station;
  };
  struct Triangle {
    std::array<int, 3> corners;
    const Ground* ground;
  };

  float Height(Vec2 place) const;
  Vec3 ColorOf(const Ground& ground, size_t corner) const;
  int SeenFrom(const Triangle& triangle) const;
  std::vector<Vec2> Spread() const;
  void Join(const Corridor& corridor, const Lap& lap, const Sides& sides, Report& report);
  void ChooseGrounds();
  void Sort();
  void DrawWater(TrackModel& model) const;

  const TrackDrawing& drawing_;
  const Surroundings& surroundings_;
  std::vector<Edge> edges_;  ///< where the road's sides end
  std::vector<Deck> decks_;
  std::vector<Outline> outlines_;  ///< of the drawing's areas
  std::vector<Vec3> places_, normals_;
  std::vector<Triangle> triangles_;
  engine::Mesh::Bounds bounds_;
  std::vector<std::vector<int>> cells_;  ///< triangles by square of the land, to find one quickly
  int columns_ = 0;
};

}  // namespace tracks
