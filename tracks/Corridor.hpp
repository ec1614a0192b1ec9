#pragma once
#include <functional>

#include "tracks/Sides.hpp"
#include "tracks/TrackMesh.hpp"

namespace tracks {

/// The render and collision meshes of a track.
struct TrackModel {
  TrackMesh ground;    ///< casts no shadows
  TrackMesh fixtures;  ///< barriers, bridges, tunnels
  TrackMesh solid;     ///< collision mesh: one chunk per physics material, plus "Road" and "Barrier"
};

/// Linear vertex colour of a ground: its palette, varied by noise.
Vec3 ColorAt(const Ground& ground, const Vec3& position);

/// Baked ambient occlusion at a point of the ground: 0 is dark, 1 is open sky.
using AmbientOcclusion = std::function<float(const Vec3& position)>;

/// The road and everything along it: kerbs, verges, barriers, bridges, tunnels. Meshes are lofted from cross-sections,
/// which lie closer in curves. The terrain is stitched to their outer ends.
class Corridor {
 public:
  Corridor(const Lap& lap, const Sides& sides, const Surroundings& surroundings);

  /// `line`: the racing line's lateral offset at each station, where rubber darkens the road.
  void Draw(const std::vector<float>& line, const AmbientOcclusion& occlusion, TrackModel& model) const;

  /// The stations of the cross-sections.
  const std::vector<size_t>& Rows() const { return rows_; }
  /// The point on the ground `out` metres beyond the road's edge.
  Vec3 Position(int side, size_t station, float out) const;
  Vec3 Border(int side, size_t station) const { return Position(side, station, sides_.At(side, station).outer); }

 private:
  /// One point of a cross-section.
  struct Point {
    Vec3 position;
    Vec2 uv;
    Vec3 color = Vec3::kOne;
  };
  using Section = std::function<std::vector<Point>(size_t station)>;
  /// Consecutive cross-sections that form one mesh chunk.
  struct Chunk {
    std::string name;
    std::vector<size_t> rows;
  };

  /// Lofts the chunk's cross-sections, whose points run outwards. Edges are hard unless `smooth`.
  void Loft(const Chunk& chunk, int side, bool smooth, const Section& section, TrackMesh& mesh,
            const std::string& material) const;
  void DrawRoad(const Chunk& chunk, const std::vector<float>& line, const AmbientOcclusion& occlusion,
                TrackModel& model) const;
  void DrawVerge(const Chunk& chunk, int side, const AmbientOcclusion& occlusion, TrackModel& model) const;
  void DrawGround(const Chunk& chunk, int side, const Ground* Verge::*ground, float Verge::*from, float Verge::*to,
                  const AmbientOcclusion& occlusion, TrackModel& model) const;
  void DrawProfile(const Chunk& chunk, int side, const Profile& profile, float Verge::*from, float scale,
                   TrackMesh& mesh) const;
  void DrawBarriers(const Chunk& chunk, int side, TrackModel& model) const;
  void DrawBridge(const Chunk& chunk, TrackModel& model) const;
  void DrawLining(const Chunk& chunk, TrackModel& model) const;
  void DrawPortal(const Chunk& chunk, const Lining* lining, size_t station, bool isEntrance, TrackModel& model) const;
  Vec3 TunnelPoint(size_t station, Vec2 point) const;
  float LightAt(size_t station) const;
  float Along(size_t station) const {
    return static_cast<float>(station) * lap_.Length() / static_cast<float>(lap_.Count());
  }

  const Lap& lap_;
  const Sides& sides_;
  const Surroundings& surroundings_;
  std::vector<size_t> rows_;
};

}  // namespace tracks
