#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// A directional (sun), point or spot light along its object's forward axis. Of several suns, the last enabled wins.
class Light : public Component {
 public:
  enum class Kind { Sun, Point, Spot };
  friend constexpr auto NamesOf(Kind) { return std::to_array<const char*>({"Sun", "Point", "Spot"}); }

  FIELDS(Light)
  FIELD(Kind, kind, Kind::Point);
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, intensity, 1);
  FIELD(float, range, 10);              ///< m; point and spot lights
  FIELD(float, angle, 60);              ///< full cone angle of a spot, degrees
  FIELD(uint32_t, layers, 0xffffffff);  ///< mask of the object layers that it lights
  FIELD(float, shadow, 0.9f);           ///< sun only: shadow strength, 0 to 1
  FIELD(float, shadowReach, 60);        ///< sun only: range of the near shadow cascade, m

  void Enable() override;
  void Disable() override;
};

}  // namespace engine
