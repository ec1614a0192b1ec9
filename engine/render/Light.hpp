#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// Shines from its object's place, forward. A scene has one sun: the one switched on last.
class Light : public Component {
 public:
  enum class Kind { Sun, Point, Spot };
  friend constexpr auto NamesOf(Kind) { return std::to_array<const char*>({"Sun", "Point", "Spot"}); }

  FIELDS(Light)
  FIELD(Kind, kind, Kind::Point);
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, intensity, 1);
  FIELD(float, range, 10);              ///< m, of lamps
  FIELD(float, angle, 60);              ///< degrees across the cone of a spot
  FIELD(uint32_t, layers, 0xffffffff);  ///< one bit for each layer of objects that it lights
  FIELD(float, shadow, 0.9f);           ///< of the sun: how dark shadows are, 0 to 1
  FIELD(float, shadowReach, 60);        ///< m before the camera in which all throws them; the smaller, the sharper

  void Enable() override;
  void Disable() override;
};

}  // namespace engine
