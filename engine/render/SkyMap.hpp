#pragma once
#include <array>

#include "engine/render/Picture.hpp"
#include "engine/render/Sky.hpp"
#include "engine/render/gpu/Program.hpp"

namespace engine {

/// The sky as a cube of pictures around the scene, and the light that comes from it. Painted anew when it changes.
class SkyMap {
 public:
  /// The block "Frame" must hold sun and haze already.
  void Paint(const Sky& sky);
  void Bind(int unit) const;
  /// Light on a surface by the direction it faces, as the shaders' lightFrom wants it.
  const std::array<Vec3, 9>& Light() const { return light_; }

 private:
  void MakeOnce();
  void Measure();

  GpuName cube_, framebuffer_;
  Texture noise_;
  Program paint_, soften_;
  std::array<Vec3, 9> light_;
};

}  // namespace engine
