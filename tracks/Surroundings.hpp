#pragma once
#include "tracks/TrackDrawing.hpp"

namespace tracks {

/// What land, verges and squares are made of.
struct Ground {
  FIELDS(Ground)
  FIELD(std::string, name);
  FIELD(std::string, material);          ///< file of how it looks
  FIELD(float, tile, 6);                 ///< m that its picture covers
  FIELD(std::string, physics, "Grass");  ///< a material of the physics rules
  FIELD(std::vector<Color>, colors);     ///< times the picture, in patches; none: as the picture is
  FIELD(float, patch, 40);               ///< m, size of those
  FIELD(float, raised, 0);               ///< m above the road, as pavements are
};

/// Something drawn along the lap: points across, from the road's side outwards, beside the line where it stands.
struct Profile {
  FIELDS(Profile)
  FIELD(std::string, material);
  FIELD(std::vector<Vec2>, points);  ///< m: outwards, up
  FIELD(float, tile, 4);             ///< m that its picture covers along the road; across, the picture fits once
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(bool, smooth, false);  ///< its edges are round
};

/// Single things that come again and again along a barrier.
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
  FIELD(float, height, 2.5f);  ///< m, of the wall that cars feel: higher than what is seen, so that none rolls over it
};

/// Around the road: 0 across is the left barrier's line, 1 the right one's. What is seen from inside runs from right to
/// left.
struct Lining {
  FIELDS(Lining)
  FIELD(std::string, name);
  FIELD(std::vector<Profile>, profiles);
  FIELD(float, dark, 0.5f);    ///< light that is left inside, on road and walls
  FIELD(bool, buried, false);  ///< the land runs over it
  FIELD(Profile, front);       ///< its ends: from the first profile out to these points, as many
};

/// How the land lies away from the road.
struct LandShape {
  FIELDS(LandShape)
  FIELD(float, height, 30);         ///< m, of hills
  FIELD(float, size, 300);          ///< m, from hill to hill
  FIELD(float, ragged, 0);          ///< 0: soft hills, 1: ridges
  FIELD(float, from, 10);           ///< m from the road where they begin to rise
  FIELD(float, to, 200);            ///< and where they have their full height
  FIELD(float, rise, 0);            ///< m for each metre away: mountains around a valley
  FIELD(float, reach, 700);         ///< m of land around the lap
  FIELD(std::string, ground);       ///< of level land
  FIELD(std::string, steepGround);  ///< where it is steeper than `steep`
  FIELD(float, steep, 38);          ///< degrees
  FIELD(std::string, highGround);   ///< above `high`: snow
  FIELD(float, high, 1e4f);         ///< m
};

/// What tracks of one environment share: content/surroundings/NAME.yaml.
struct Surroundings {
  FIELDS(Surroundings)
  FIELD(std::string, road);           ///< its material; the picture shows the whole width
  FIELD(float, roadTile, 12);         ///< m that it covers along the road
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
  FIELD(std::vector<Posts>, piers);     ///< below bridges
  FIELD(LandShape, land);
  FIELD(std::vector<Ground>, grounds);
  FIELD(std::vector<Barrier>, barriers);
  FIELD(std::vector<Lining>, linings);
  FIELD(std::vector<Planting>, plantings);
  FIELD(std::string, turnLeft);  ///< boards on the outside of hard bends
  FIELD(std::string, turnRight);
  FIELD(std::vector<std::string>, brakeBoards);  ///< 150, 100 and 50 m before them

  const Ground* FindGround(const std::string& name) const;
  const Barrier* FindBarrier(const std::string& name) const;
  const Lining* FindLining(const std::string& name) const;
};

}  // namespace tracks
