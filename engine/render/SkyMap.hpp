#pragma once
#include <array>

#include "engine/render/Picture.hpp"
#include "engine/render/Sky.hpp"
#include "engine/render/gpu/Program.hpp"

namespace engine {

/// Image-based lighting: bakes the procedural sky into a cubemap for the skybox and a sphere map with prefiltered
/// mipmaps for reflections, and projects it onto spherical harmonics for diffuse light.
class SkyMap {
 public:
  /// The uniform block "Frame" must already hold the sun and the fog.
  void Bake(const Sky& sky);
  void Bind(int unit) const;  ///< both maps; a program samples one of them
  /// Spherical harmonics coefficients, in the form that the shaders' `ambientLight` expects.
  const std::array<Vec3, 9>& Irradiance() const { return irradiance_; }

 private:
  void CreateResources();
  void BakeSkybox(const Program& program);
  void BakeReflections(const Program& program);
  void ProjectIrradiance();

  GpuHandle cube_;
  GpuHandle framebuffer_;
  Texture reflections_;
  Texture noise_;
  std::array<Vec3, 9> irradiance_;
};

}  // namespace engine
