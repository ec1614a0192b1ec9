#pragma once
#include "engine/objects/Component.hpp"
#include "engine/render/Picture.hpp"
#include "engine/render/gpu/Matrix.hpp"

namespace engine {

/// Shows the scene from its object's place, looking forward: on the screen, or in a picture that others use.
class Camera : public Component {
 public:
  enum class Clear { Sky, Color, Nothing };  ///< what stands behind the scene; Nothing: what was drawn before
  friend constexpr auto NamesOf(Clear) { return std::to_array<const char*>({"Sky", "Color", "Nothing"}); }

  FIELDS(Camera)
  FIELD(float, fieldOfView, 60);  ///< degrees, from top to bottom
  FIELD(bool, orthographic, false);
  FIELD(float, size, 5);                    ///< m, half the height of an orthographic picture
  FIELD(float, near, 0.3f);                 ///< m
  FIELD(float, far, 1500);                  ///< m
  FIELD(uint32_t, layers, 0xffffffff);      ///< one bit for each layer of objects that it sees
  FIELD(int, depth, 0);                     ///< cameras with a higher one draw later
  FIELD(Clear, clear, Clear::Sky);          ///< behind everything
  FIELD(engine::Color, color, 0, 0, 0, 1);  ///< for Clear::Color
  FIELD(Asset<Picture>, picture);           ///< none: the screen

  void Enable() override;
  void Disable() override;

  /// From points of the scene to places on its picture and back: x and y in pixels from the lower left corner, z the
  /// distance in front of the camera.
  Vec3 ToScreen(const Vec3& point) const;
  Vec3 ToWorld(const Vec3& screenPoint) const;
  Matrix ViewProjection(float aspect) const;

 private:
  Vec2 PictureSize() const;
};

}  // namespace engine
