#pragma once
#include <limits>

#include "engine/math/Fields.hpp"

/// The offline track builder: generates road, terrain, barriers, props, AI paths, grid and maps from a drawing.
namespace tracks {

using namespace engine;  // NOLINT: used throughout

/// Marks an optional number as not given.
constexpr float kAutomatic = std::numeric_limits<float>::quiet_NaN();
inline bool IsGiven(float value) {
  return !std::isnan(value);
}

/// The point where the straights before and after a curve would intersect.
struct Corner {
  FIELDS(Corner)
  FIELD(std::string, name);
  FIELD(Vec2, at);                   ///< m: x to the east, y to the north
  FIELD(float, radius, 60);          ///< m, at the tightest
  FIELD(float, ease, 0.5f);          ///< fraction of the curve spent in entry and exit transitions
  FIELD(float, height, kAutomatic);  ///< m, in the middle of the bend
  FIELD(float, width, kAutomatic);   ///< m, of the road there
  FIELD(float, bank, kAutomatic);    ///< degrees by which the outer edge is raised
};

/// A position on the lap: "Quarry +40" is 40 m after that corner's apex; a plain number counts from the start line.
struct LapPosition {
  std::string corner;
  float after = 0;  ///< m
  bool operator==(const LapPosition&) const = default;
};

enum class Side { Both, Left, Right };
constexpr auto NamesOf(Side) {
  return std::to_array<const char*>({"Both", "Left", "Right"});
}

/// Overrides the surroundings' defaults along a section of the lap.
struct Stretch {
  FIELDS(Stretch)
  FIELD(LapPosition, from);
  FIELD(LapPosition, to);
  FIELD(Side, side, Side::Both);
  FIELD(float, verge, kAutomatic);  ///< m from the road's edge to the barrier
  FIELD(std::string, ground);       ///< what lies there: a ground of the surroundings
  FIELD(std::string, barrier);      ///< a barrier of the surroundings; an open side is refused
  FIELD(bool, bridge, false);       ///< the land runs through below
  FIELD(std::string, lining);       ///< a profile around the road, from barrier to barrier: a tunnel, a gallery
  FIELD(std::string, reverb);       ///< under a roof: the name of a ReverbPreset
};

/// A hill, or with a height below 0 a hollow.
struct Hill {
  FIELDS(Hill)
  FIELD(Vec2, at);
  FIELD(float, radius, 100);  ///< m, to its foot
  FIELD(float, height, 20);   ///< m
  FIELD(float, steep, 0);     ///< 0: round, towards 1: a table with cliffs
};

/// A piece of land with a clear edge: a lake, the sea, a square, a beach.
struct Area {
  FIELDS(Area)
  FIELD(std::vector<Vec2>, around);         ///< its corners
  FIELD(bool, round, false);                ///< the corners are rounded off
  FIELD(std::string, ground);               ///< none: as the land around it
  FIELD(float, level, kAutomatic);          ///< m, of its ground
  FIELD(float, bank, 10);                   ///< m, over which the land around comes to that height
  FIELD(std::string, water);                ///< material of a water surface
  FIELD(float, waterLevel, 0);              ///< m
  FIELD(std::vector<std::string>, border);  ///< models along its edge, such as a hedge
  FIELD(float, borderEvery, 6);             ///< m
};

/// A single prop, placed by coordinates or relative to the road.
struct Landmark {
  FIELDS(Landmark)
  FIELD(std::string, model);
  FIELD(std::string, use);  ///< a template instead: something that moves, smokes or flows
  FIELD(Vec2, at, kAutomatic, kAutomatic);
  FIELD(LapPosition, by);  ///< without `at`: beside this place
  FIELD(float, aside, 0);  ///< lateral offset, m to the right
  FIELD(float, turn, 0);   ///< yaw in degrees; relative to the road's heading with `by`
  FIELD(float, size, 1);
  FIELD(float, height, kAutomatic);  ///< m; else it stands on the ground
  FIELD(float, clearing, 0);         ///< m around it that are kept free of trees and houses, so that it is seen
};

/// A placement rule: props in a row along the road, or scattered over the terrain.
struct Planting {
  FIELDS(Planting)
  FIELD(std::vector<std::string>, models);  ///< picked at random
  FIELD(LapPosition, from);                 ///< without from and to: everywhere
  FIELD(LapPosition, to);
  FIELD(Side, side, Side::Both);
  FIELD(bool, row, false);            ///< beside each other, facing the road; else spread
  FIELD(float, every, 10);            ///< m between them; 0 in a row: wall to wall
  FIELD(float, nearest, 3);           ///< m from the barrier; below 0 on the road's side of it
  FIELD(float, farthest, 100);        ///< m, of what is spread
  FIELD(float, jitter, 1);            ///< of scattered props, as a fraction of `every`; near 0 for an orchard
  FIELD(float, grove, 0);             ///< m, size of groups; 0: evenly spread
  FIELD(float, share, 0.5f);          ///< density: fraction of the land or of the grid cells used
  FIELD(Vec2, size, 0.85f, 1.2f);     ///< range of the random scale
  FIELD(float, steepest, 35);         ///< degrees, of the ground
  FIELD(Vec2, heights, -1e4f, 1e4f);  ///< m, between which it grows
  FIELD(float, turn, kAutomatic);     ///< degrees; else at random, or for a row facing the road
  FIELD(std::string, ground);         ///< only there; none: on the land's usual one
};

/// People who watch from behind the barriers along a section of the lap.
struct Crowd {
  FIELDS(Crowd)
  FIELD(LapPosition, from);
  FIELD(LapPosition, to);
  FIELD(Side, side, Side::Both);
  FIELD(float, density, 0.75f);  ///< fraction of the length that they fill
};

/// The readable source of a track: content/tracks/NAME.yaml.
struct TrackDrawing {
  FIELDS(TrackDrawing)
  FIELD(std::string, surroundings);
  FIELD(Value, differs);          ///< overrides of the surroundings' fields
  FIELD(float, width, 12);        ///< m, of the road
  FIELD(LapPosition, start);      ///< the line
  FIELD(int, seed, 1);            ///< for terrain and prop placement
  FIELD(float, opponentPace, 1);  ///< scales their skill and power; tune it with ./lab targets field
  FIELD(std::vector<Corner>, corners);
  FIELD(std::vector<Stretch>, stretches);
  FIELD(std::vector<Hill>, hills);
  FIELD(std::vector<Area>, areas);
  FIELD(std::vector<Landmark>, landmarks);
  FIELD(std::vector<Planting>, plantings);
  FIELD(std::vector<Crowd>, crowds);
};

}  // namespace tracks

namespace engine {

template <>
struct Codec<tracks::LapPosition> {
  static constexpr const char* kName = "a place on the lap: Quarry +40, or metres from the start line";
  static bool Read(const Value& from, tracks::LapPosition& to, Loader& loader);
  static void Write(const tracks::LapPosition& from, Value& to);
};

}  // namespace engine
