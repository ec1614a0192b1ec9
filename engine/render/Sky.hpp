#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

/// A rectangular area light (softbox) baked into the sky, for studio reflections on cars.
struct LightPanel {
  FIELDS(LightPanel)
  FIELD(Vec3, towards, 0, 1, 0);  ///< direction from the scene's centre
  FIELD(float, width, 0.5f);      ///< tangent of the half angle
  FIELD(float, height, 0.2f);     ///< likewise
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, intensity, 3);
};

/// Settings of the procedural sky, which provides the skybox, reflections, ambient light and height fog. The last
/// enabled one wins; without any, the defaults give a fine day.
class Sky : public Component {
 public:
  FIELDS(Sky)
  FIELD(Color, zenith, 0.13f, 0.31f, 0.62f);
  FIELD(Color, horizon, 0.66f, 0.76f, 0.85f);     ///< also the fog colour
  FIELD(Color, towardsSun, 0.62f, 0.46f, 0.28f);  ///< in-scattering, added to the fog towards the sun
  FIELD(Color, ground, 0.33f, 0.32f, 0.28f);
  FIELD(Color, hills, 0.20f, 0.27f, 0.18f);
  FIELD(float, hillHeight, 0.10f);  ///< tangent of the elevation angle; 0: no hills
  FIELD(float, clouds, 0.5f);       ///< coverage, 0 to 1
  FIELD(float, brightness, 1);
  FIELD(float, hazeDistance, 900);         ///< m at which fog hides half
  FIELD(float, hazeHeight, 250);           ///< m of altitude over which fog density halves
  FIELD(std::vector<LightPanel>, panels);  ///< eight at most

  void Enable() override;
  void Disable() override;
};

}  // namespace engine
