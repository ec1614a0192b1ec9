#pragma once
#include "tracks/TrackDrawing.hpp"

namespace tracks {

/// A surface type of terrain, verges and squares.
struct Ground {
  FIELDS(Ground)
  FIELD(std::string, name);
  FIELD(std::string, material);          ///< path of the render material
  FIELD(float, tile, 6);                 ///< m per texture repeat
  FIELD(std::string, physics, "Grass");  ///< a material of the physics rules
  FIELD(std::vector<Color>, colors);     ///< palette that tints the texture in patches; empty: untinted
  FIELD(float, patch, 40);               ///< m, size of the patches
  FIELD(float, raised, 0);               ///< m above the road, as pavements are
};

/// A cross-section that is extruded along the lap.
struct Profile {
  FIELDS(Profile)
  FIELD(std::string, material);
  FIELD(std::vector<Vec2>, points);  ///< m: outwards, up
  FIELD(float, tile, 4);             ///< m per texture repeat along the road
  FIELD(float, repeatsAcross, 1);
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(bool, smooth, false);  ///< smooth normals
};

/// A model that repeats along a barrier.
struct Posts {
  FIELDS(Posts)
  FIELD(std::string, model);
  FIELD(float, every, 4);  ///< m
  FIELD(float, out, 0);    ///< m behind the barrier's line
};

struct Barrier {
  FIELDS(Barrier)
  FIELD(std::string, name);
  FIELD(std::vector<Profile>, profiles);
  FIELD(std::vector<Posts>, posts);
  FIELD(float, height, 2.5f);  ///< m, of the collider: higher than the visible barrier, so that no car rolls over it
};

/// A tunnel or gallery. In its profiles x = 0 is the left barrier and 1 the right one; inward faces run from right to
/// left.
struct Lining {
  FIELDS(Lining)
  FIELD(std::string, name);
  FIELD(std::vector<Profile>, profiles);
  FIELD(float, dark, 0.5f);    ///< baked brightness inside
  FIELD(bool, buried, false);  ///< covered by terrain
  FIELD(Profile, front);       ///< the portal: spans from the first profile to these points, which must be as many
};

/// Parameters of the procedural terrain.
struct LandShape {
  FIELDS(LandShape)
  FIELD(float, height, 30);         ///< m, of hills
  FIELD(float, size, 300);          ///< m, from hill to hill
  FIELD(float, ragged, 0);          ///< 0: soft hills, 1: ridges
  FIELD(float, from, 10);           ///< m from the road where they begin to rise
  FIELD(float, to, 200);            ///< and where they have their full height
  FIELD(float, rise, 0);            ///< m for each metre away: mountains around a valley
  FIELD(float, crags, 0);           ///< m, height of small rocky ridges on the hills
  FIELD(float, coarseness, 0.13f);  ///< m that triangles grow per metre from the road
  FIELD(float, reach, 700);         ///< m of land around the lap
  FIELD(std::string, ground);       ///< of level land
  FIELD(std::string, steepGround);  ///< where it is steeper than `steep`
  FIELD(float, steep, 38);          ///< degrees
  FIELD(std::string, highGround);   ///< above `high`: snow
  FIELD(float, high, 1e4f);         ///< m
};

/// The pool of light under every instance of a model, baked into vertex colours.
struct BakedLamp {
  FIELDS(BakedLamp)
  FIELD(std::string, model);
  FIELD(float, forward, 0);  ///< m from the model's origin to the pool's centre
  FIELD(float, radius, 10);  ///< m
  FIELD(Color, color, 1, 1, 1, 1);
};

/// What tracks of one environment share: content/surroundings/NAME.yaml.
struct Surroundings {
  FIELDS(Surroundings)
  FIELD(std::string, road);           ///< material; its texture spans the whole width
  FIELD(float, roadTile, 12);         ///< m per texture repeat
  FIELD(std::vector<Profile>, kerb);  ///< beside the road in bends
  FIELD(float, verge, 5);             ///< m from the road's edge to the barrier
  FIELD(float, runOff, 12);           ///< m more where cars brake hardest
  FIELD(std::string, vergeGround);
  FIELD(std::string, runOffGround);
  FIELD(std::string, barrier);
  FIELD(std::string, runOffBarrier);
  FIELD(float, apron, 1);  ///< m behind the barrier that keep the road's height
  FIELD(std::string, apronGround);
  FIELD(std::vector<Profile>, bridge);  ///< each side of a bridge, from the barrier's line
  FIELD(std::vector<Posts>, piers);     ///< hung below bridges, from the middle of the deck
  FIELD(std::vector<BakedLamp>, lamps);
  FIELD(Color, unlit, 1, 1, 1, 1);  ///< tint of the ground and barriers away from `lamps`
  FIELD(LandShape, land);
  FIELD(std::vector<Ground>, grounds);
  FIELD(std::vector<Barrier>, barriers);
  FIELD(std::vector<Lining>, linings);
  FIELD(std::vector<Planting>, plantings);
  FIELD(std::vector<std::string>, spectators);  ///< groups of people, for the drawings' crowds
  FIELD(std::string, turnLeft);                 ///< boards on the outside of hard bends
  FIELD(std::string, turnRight);
  FIELD(std::vector<std::string>, brakeBoards);  ///< 150, 100 and 50 m before them

  const Ground* FindGround(const std::string& name) const;
  const Barrier* FindBarrier(const std::string& name) const;
  const Lining* FindLining(const std::string& name) const;
};

}  // namespace tracks
