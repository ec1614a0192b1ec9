#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/Gradient.hpp"

namespace engine {

/// A ribbon that follows its object's path, for skid marks and light streaks. Its normal is the object's forward axis,
/// and its width is multiplied by the object's x scale.
class Trail : public Drawable {
 public:
  FIELDS_FROM(Trail, Drawable)
  FIELD(float, width, 1);       ///< m
  FIELD(float, seconds, 1000);  ///< lifetime of a segment
  FIELD(float, step, 0.2f);     ///< m, minimum segment length
  FIELD(Gradient, gradient);    ///< from head to tail
  FIELD(bool, facesCamera, false);
  FIELD(bool, fire, false);  ///< unlit and additive

  float strength = 1;  ///< opacity of new segments, 0 to 1

  void Clear() { points_.clear(); }
  void AfterFrame() override;
  void Draw(DrawList& list) override;

 private:
  struct Point {
    Vec3 position;
    Vec3 normal;
    float width;
    float strength;
    double time;
  };
  std::vector<Point> points_;  ///< the last one follows the object
};

}  // namespace engine
