#pragma once
#include "engine/render/Drawable.hpp"

namespace vehicle_view {

/// The glow around a lamp that shines towards the camera.
class LensFlare : public engine::Drawable {
 public:
  FIELDS_FROM(LensFlare, Drawable)
  FIELD(engine::Color, color, 1, 1, 1, 1);
  FIELD(float, brightness, 0);
  FIELD(float, fadeSpeed, 20);  ///< share of a change that a second brings
  FIELD(float, size, 0.5f);     ///< m across, seen from close by

  /// Who looks at the scene; none in a world without pictures.
  static const engine::Object* Eye(const engine::World& world);
  static float Angle(const engine::Vec3& a, const engine::Vec3& b);  ///< degrees

  void AfterFrame() override;
  void Draw(engine::DrawList& list) override;

 private:
  float shown_ = 0;
};

}  // namespace vehicle_view
