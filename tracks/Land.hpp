#pragma once
#include "tracks/Corridor.hpp"
#include "tracks/Outline.hpp"

namespace tracks {

class Triangulation;

/// The terrain: a constrained Delaunay triangulation that is stitched to the corridor's borders and gets coarser with
/// distance. Heights come from fractal noise, hills and levelled areas.
class Land {
 public:
  Land(const TrackDrawing& drawing, const Surroundings& surroundings, const Lap& lap, const Sides& sides,
       const Corridor& corridor, Report& report);

  void Draw(const AmbientOcclusion& occlusion, TrackModel& model) const;

  /// The result of a terrain query.
  struct Sample {
    Vec3 position;
    Vec3 normal;
    const Ground* ground = nullptr;  ///< null over the road and its verges
    float away = 0;                  ///< m from the corridor's border
    bool wet = false;
  };
  Sample At(Vec2 position) const;
  const engine::Box& Bounds() const { return bounds_; }

 private:
  /// A cross-section of a bridge, which the terrain stays below, or of a tunnel, which it covers.
  struct Deck {
    Vec3 position;
    float half;
    bool isTunnel;
  };
  struct Edge {
    Vec3 position;
    size_t station;
  };
  struct Triangle {
    std::array<int, 3> corners;
    const Ground* ground;
  };
  /// What the triangulation gets.
  struct Plan {
    std::vector<Vec2> points;                      ///< first `edges_`
    std::vector<float> heights;                    ///< of the first points; the others take that of the land
    std::vector<std::pair<int, int>> constraints;  ///< edges that must exist, by their points
    std::vector<bool> continues;                   ///< whether each cross-section's border leads on to the next
  };

  float Height(Vec2 position) const;
  Vec3 ColorOf(const Ground& ground, size_t corner) const;
  int DominantAxis(const Triangle& triangle) const;
  float DistanceToRoad(Vec2 position) const;
  std::vector<Vec2> SamplePoints() const;
  void SampleSquare(Vec2 low, float size, std::vector<Vec2>& points) const;
  void Triangulate(const Corridor& corridor, const Lap& lap, const Sides& sides, Report& report);
  void PlanBorders(const Corridor& corridor, const Lap& lap, const Sides& sides, Plan& plan) const;
  void PlanPortal(int left, const Vec3& inwards, Plan& plan) const;
  void PlanAreas(Plan& plan) const;
  std::vector<bool> FindRoad(const Triangulation& mesh, const Plan& plan) const;
  void ComputeNormals();
  void ChooseGrounds();
  void BuildCellGrid();
  void DrawWater(TrackModel& model) const;
  void DrawWaterTile(size_t areaIndex, Vec2 low, float size, TrackModel& model) const;

  const TrackDrawing& drawing_;
  const Surroundings& surroundings_;
  std::vector<Edge> edges_;  ///< the corridor's border points, left and right alternating
  std::vector<Deck> decks_;
  std::vector<Outline> outlines_;  ///< of the drawing's areas
  std::vector<Vec3> positions_;
  std::vector<Vec3> normals_;
  std::vector<Triangle> triangles_;
  engine::Box bounds_;
  std::vector<std::vector<int>> cells_;  ///< uniform grid of triangle indices, for point queries
  int columns_ = 0;
};

}  // namespace tracks
