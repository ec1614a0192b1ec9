#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/Gradient.hpp"

namespace engine {

/// A strip along the way that its object takes, which stays behind: tracks of tyres, streaks of lamps. It lies flat
/// across the object's forward direction and is as wide as the object's scale to the right says.
class Trail : public Drawable {
 public:
  FIELDS_FROM(Trail, Drawable)
  FIELD(float, width, 1);       ///< m
  FIELD(float, seconds, 1000);  ///< that a piece of it lasts
  FIELD(float, step, 0.2f);     ///< m, the shortest piece
  FIELD(Gradient, gradient);    ///< from its newest end to its oldest
  FIELD(bool, facesCamera, false);
  FIELD(bool, fire, false);  ///< gives light instead of catching it

  float strength = 1;  ///< 0 to 1, of what it leaves from now on

  void Clear() { points_.clear(); }
  void AfterFrame() override;
  void Draw(DrawList& list) override;

 private:
  struct Point {
    Vec3 position, facing;
    float width, strength;
    double time;
  };
  std::vector<Point> points_;  ///< the last one rides with the object
};

}  // namespace engine
