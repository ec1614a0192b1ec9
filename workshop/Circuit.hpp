#pragma once
#include <vector>

#include "engine/math/Quat.hpp"

namespace engine {
class Object;
}

namespace workshop {

/// A lap of road with kerbs, rails, grass, trees and gantries: a place to look at cars and to measure drawing in, the
/// same in every run.
class Circuit {
 public:
  explicit Circuit(engine::Object& parent);

  /// Where a car stands: metres along the lap and to the right of the middle of the road.
  engine::Pose At(float along, float aside) const;
  float Length() const { return length_; }

 private:
  struct Band;
  engine::Vec3 Point(int segment, float aside, float up) const;
  void AddRoad(engine::Object& parent) const;
  void AddCountry(engine::Object& parent) const;
  void AddTrees(engine::Object& parent) const;
  void AddGantries(engine::Object& parent) const;

  std::vector<engine::Vec3> middle_, right_;  ///< by segment
  float length_ = 0;
};

}  // namespace workshop
