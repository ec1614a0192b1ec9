#pragma once
#include <limits>

#include "engine/math/Fields.hpp"

/// Turns the drawing of a track into all that a race needs: road, land, barriers, paths, grid, map.
namespace tracks {

using namespace engine;  // NOLINT: this part stands right on the engine

/// For numbers that follow from others unless the drawing says otherwise.
constexpr float kAsItComes = std::numeric_limits<float>::quiet_NaN();
inline bool IsGiven(float value) {
  return !std::isnan(value);
}

/// Where the straights before and after a bend would meet. Between bends the road is straight.
struct Corner {
  FIELDS(Corner)
  FIELD(std::string, name);
  FIELD(Vec2, at);                   ///< m: x to the east, y to the north
  FIELD(float, radius, 60);          ///< m, at the tightest
  FIELD(float, ease, 0.5f);          ///< share of the bend in which the steering wheel is still moving, 0 to 1
  FIELD(float, height, kAsItComes);  ///< m, in the middle of the bend
  FIELD(float, width, kAsItComes);   ///< m, of the road there
  FIELD(float, bank, kAsItComes);    ///< degrees by which the outer edge is raised
};

/// A place on the lap: "Quarry +40" is 40 m after the middle of that bend, a plain number counts from the start line.
struct LapPlace {
  std::string corner;
  float after = 0;  ///< m
  bool operator==(const LapPlace&) const = default;
};

enum class Side { Both, Left, Right };
constexpr auto NamesOf(Side) {
  return std::to_array<const char*>({"Both", "Left", "Right"});
}

/// What differs along a part of the lap from what the surroundings do everywhere.
struct Stretch {
  FIELDS(Stretch)
  FIELD(LapPlace, from);
  FIELD(LapPlace, to);
  FIELD(Side, side, Side::Both);
  FIELD(float, verge, kAsItComes);  ///< m from the road's edge to the barrier
  FIELD(std::string, ground);       ///< what lies there: a ground of the surroundings
  FIELD(std::string, barrier);      ///< a barrier of the surroundings, or "None"
  FIELD(bool, bridge, false);       ///< the land runs through below
  FIELD(std::string, lining);       ///< a profile around the road, from barrier to barrier: a tunnel, a gallery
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
  FIELD(std::vector<Vec2>, around);  ///< its corners
  FIELD(bool, round, false);         ///< the corners are rounded off
  FIELD(std::string, ground);        ///< none: as the land around it
  FIELD(float, level, kAsItComes);   ///< m, of its ground
  FIELD(float, bank, 10);            ///< m, over which the land around comes to that height
  FIELD(std::string, water);         ///< material of a water surface
  FIELD(float, waterLevel, 0);       ///< m
};

/// One thing that stands somewhere: by its own place, or beside the road.
struct Landmark {
  FIELDS(Landmark)
  FIELD(std::string, model);
  FIELD(std::string, use);  ///< a template instead: something that moves, smokes or flows
  FIELD(Vec2, at, kAsItComes, kAsItComes);
  FIELD(LapPlace, by);     ///< without `at`: beside this place
  FIELD(float, aside, 0);  ///< m from the middle of the road to the right
  FIELD(float, turn, 0);   ///< degrees; beside the road 0 looks along it
  FIELD(float, size, 1);
  FIELD(float, height, kAsItComes);  ///< m; else it stands on the ground
  FIELD(float, clearing, 0);         ///< m around it that are kept free of trees and houses, so that it is seen
};

/// Things in a row along the road, or spread over the land beside it.
struct Planting {
  FIELDS(Planting)
  FIELD(std::vector<std::string>, models);  ///< picked at random
  FIELD(LapPlace, from);                    ///< without from and to: everywhere
  FIELD(LapPlace, to);
  FIELD(Side, side, Side::Both);
  FIELD(bool, row, false);            ///< beside each other, facing the road; else spread
  FIELD(float, every, 10);            ///< m between them; 0 in a row: wall to wall
  FIELD(float, nearest, 3);           ///< m from the barrier; below 0 on the road's side of it
  FIELD(float, farthest, 100);        ///< m, of what is spread
  FIELD(float, grove, 0);             ///< m, size of groups; 0: evenly spread
  FIELD(float, share, 0.5f);          ///< of the land that has groups
  FIELD(Vec2, size, 0.85f, 1.2f);     ///< from, to
  FIELD(float, steepest, 35);         ///< degrees, of the ground
  FIELD(Vec2, heights, -1e4f, 1e4f);  ///< m, between which it grows
  FIELD(float, turn, kAsItComes);     ///< degrees; else at random, or for a row facing the road
  FIELD(std::string, ground);         ///< only there; none: on the land's usual one
};

/// The readable source of a track: content/tracks/NAME.yaml.
struct TrackDrawing {
  FIELDS(TrackDrawing)
  FIELD(std::string, surroundings);
  FIELD(Value, differs);    ///< fields of the surroundings that this track has otherwise
  FIELD(float, width, 12);  ///< m, of the road
  FIELD(LapPlace, start);   ///< the line
  FIELD(int, seed, 1);      ///< another one moves trees and hills
  FIELD(std::vector<Corner>, corners);
  FIELD(std::vector<Stretch>, stretches);
  FIELD(std::vector<Hill>, hills);
  FIELD(std::vector<Area>, areas);
  FIELD(std::vector<Landmark>, landmarks);
  FIELD(std::vector<Planting>, plantings);
};

}  // namespace tracks

namespace engine {

template <>
struct Codec<tracks::LapPlace> {
  static constexpr const char* kName = "a place on the lap: Quarry +40, or metres from the start line";
  static bool Read(const Value& from, tracks::LapPlace& to, Loader& loader);
  static void Write(const tracks::LapPlace& from, Value& to);
};

}  // namespace engine
