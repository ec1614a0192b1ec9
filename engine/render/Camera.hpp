#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/Picture.hpp"
#include "engine/render/gpu/Matrix.hpp"

namespace engine {

/// Renders the scene along its object's forward axis, to the screen or to a texture.
class Camera : public Component {
 public:
  enum class Clear { Sky, Color, Nothing };  ///< background; Nothing keeps what earlier cameras drew
  friend constexpr auto NamesOf(Clear) { return std::to_array<const char*>({"Sky", "Color", "Nothing"}); }

  FIELDS(Camera)
  FIELD(float, fieldOfView, 60);  ///< vertical, degrees
  FIELD(bool, orthographic, false);
  FIELD(float, size, 5);                ///< m, half the height of the orthographic view
  FIELD(float, near, 0.3f);             ///< m, near clip plane
  FIELD(float, far, 1500);              ///< m, far clip plane
  FIELD(uint32_t, layers, 0xffffffff);  ///< culling mask, one bit per object layer
  FIELD(int, depth, 0);                 ///< render order: higher draws later
  FIELD(Clear, clear, Clear::Sky);
  FIELD(engine::Color, color, 0, 0, 0, 1);  ///< for Clear::Color
  FIELD(Asset<Picture>, picture);           ///< render texture; null: the screen

  void Enable() override;
  void Disable() override;

  /// Convert between world and screen space. In screen space, x and y are pixels from the lower left corner and z is
  /// the distance in front of the camera.
  Vec3 ToScreen(const Vec3& point) const;
  Vec3 ToWorld(const Vec3& screenPoint) const;
  Matrix ViewProjection(float aspect) const;

 private:
  Vec2 ViewportSize() const;
};

}  // namespace engine
