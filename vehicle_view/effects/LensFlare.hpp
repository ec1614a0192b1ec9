#pragma once
#include "engine/render/Drawable.hpp"

namespace vehicle_view {

/// An additive billboard glow around a lamp.
class LensFlare : public engine::Drawable {
 public:
  FIELDS_FROM(LensFlare, Drawable)
  FIELD(engine::Color, color, 1, 1, 1, 1);
  FIELD(float, brightness, 0);
  FIELD(float, fadeSpeed, 20);  ///< 1/s
  FIELD(float, size, 0.5f);     ///< m across, seen from close by

  /// The main camera's object; null when headless.
  static const engine::Object* Eye(const engine::World& world);
  static float Angle(const engine::Vec3& a, const engine::Vec3& b);  ///< degrees

  void AfterFrame() override;
  void Draw(engine::DrawList& list) override;

 private:
  float fadedBrightness_ = 0;
};

}  // namespace vehicle_view
