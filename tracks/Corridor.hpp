#pragma once
#include <functional>

#include "tracks/Sides.hpp"
#include "tracks/TrackMesh.hpp"

namespace tracks {

/// What is made of a track: to be seen, and to be hit.
struct TrackModel {
  TrackMesh ground;    ///< throws no shadows
  TrackMesh fixtures;  ///< barriers, bridges, tunnels
  TrackMesh solid;     ///< one piece for each material of the physics rules, "Road" and "Barrier"
};

/// Light that the ground sends back in patches of its colours.
Vec3 ColorAt(const Ground& ground, const Vec3& place);

/// How much light from the sky gets to a place on the ground, 0 to 1.
using SkyLight = std::function<float(const Vec3& place)>;

/// The road with all that runs along it from barrier to barrier. It is drawn in cross-sections, closer ones in bends;
/// the land is joined to their ends.
class Corridor {
 public:
  Corridor(const Lap& lap, const Sides& sides, const Surroundings& surroundings);

  /// `line`: how far to the right the usual way through the bends lies, at each station; tyres have darkened it.
  void Draw(const std::vector<float>& line, const SkyLight& skyLight, TrackModel& model) const;

  /// The stations of the cross-sections.
  const std::vector<size_t>& Rows() const { return rows_; }
  /// A place on one side, m out from the road's edge, on its ground.
  Vec3 Place(int side, size_t station, float out) const;
  Vec3 Border(int side, size_t station) const { return Place(side, station, sides_.At(side, station).outer); }

 private:
  /// One point of a cross-section.
  struct Point {
    Vec3 place;
    Vec2 uv;
    Vec3 color = Vec3::kOne;
  };
  using Section = std::function<std::vector<Point>(size_t station)>;
  /// Some cross-sections that are drawn together.
  struct Run {
    std::string name;
    std::vector<size_t> rows;
  };

  /// Joins the points of all cross-sections; they run outwards. Edges are hard unless `smooth`.
  void Lay(const Run& run, int side, bool smooth, const Section& section, TrackMesh& mesh,
           const std::string& material) const;
  void DrawRoad(const Run& run, const std::vector<float>& line, const SkyLight& skyLight, TrackModel& model) const;
  void DrawVerge(const Run& run, int side, const SkyLight& skyLight, TrackModel& model) const;
  void DrawGround(const Run& run, int side, const Ground* Verge::*ground, float Verge::*from, float Verge::*to,
                  const SkyLight& skyLight, TrackModel& model) const;
  void DrawProfile(const Run& run, int side, const Profile& profile, float Verge::*from, float scale,
                   TrackMesh& mesh) const;
  void DrawBarriers(const Run& run, int side, TrackModel& model) const;
  void DrawBridge(const Run& run, TrackModel& model) const;
  void DrawLining(const Run& run, TrackModel& model) const;
  void DrawFront(const Run& run, const Lining* lining, size_t station, bool isEntrance, TrackModel& model) const;
  Vec3 Inside(size_t station, Vec2 point) const;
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
