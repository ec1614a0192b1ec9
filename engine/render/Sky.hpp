#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// A shining panel far around the scene, as halls and studios have. Cars mirror it.
struct LightPanel {
  FIELDS(LightPanel)
  FIELD(Vec3, towards, 0, 1, 0);  ///< where it hangs, seen from the middle
  FIELD(float, width, 0.5f);      ///< half, as seen from one metre away
  FIELD(float, height, 0.2f);     ///< half
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, intensity, 3);
};

/// What lies far around a scene: it is seen, mirrored by smooth surfaces, and lights the shadows. Without one there is
/// a fine day. The one switched on last counts.
class Sky : public Component {
 public:
  FIELDS(Sky)
  FIELD(Color, zenith, 0.13f, 0.31f, 0.62f);      ///< overhead
  FIELD(Color, horizon, 0.66f, 0.76f, 0.85f);     ///< also the colour of haze
  FIELD(Color, towardsSun, 0.62f, 0.46f, 0.28f);  ///< added to the haze on the sun's side
  FIELD(Color, ground, 0.33f, 0.32f, 0.28f);
  FIELD(Color, hills, 0.20f, 0.27f, 0.18f);
  FIELD(float, hillHeight, 0.10f);  ///< as seen from one metre away; 0: none
  FIELD(float, clouds, 0.5f);       ///< 0 to 1
  FIELD(float, brightness, 1);
  FIELD(float, hazeDistance, 900);         ///< m, where half of a thing is hidden
  FIELD(float, hazeHeight, 250);           ///< m, over which the haze halves
  FIELD(std::vector<LightPanel>, panels);  ///< eight at most

  void Enable() override;
  void Disable() override;
};

}  // namespace engine
