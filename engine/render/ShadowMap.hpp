#pragma once
#include <functional>

#include "engine/render/BatchRenderer.hpp"
#include "engine/render/gpu/Texture.hpp"

namespace engine {

/// Cascaded shadow map for the sun, with two cascades in one texture array. The near cascade is rendered every frame.
/// The far one holds only large casters and is cached until the camera has moved on.
class ShadowMap {
 public:
  /// Where the casters come from, and what draws them.
  struct Casters {
    std::function<void(DrawList& list)> collect;
    BatchRenderer& gpu;
    DepthRasterizer* cpu;  ///< if set, it draws instead
  };
  static constexpr float kFarRatio = 7;  ///< range of the far cascade / range of the near one

  /// `size` is the resolution of a cascade, `range` the distance in metres that the near cascade covers.
  void Update(const Object& eye, const Vec3& toSun, int size, float range, const Casters& casters);
  void Bind(int unit) const { depthTexture_.Bind(unit); }
  explicit operator bool() const { return static_cast<bool>(depthTexture_); }

  /// From world space to UV and depth in the near cascade, all 0 to 1.
  Matrix WorldToNearCascade() const;
  /// far coordinates = near coordinates * FarScale() + FarOffset()
  Vec3 FarScale() const { return near_.halfSize / far_.halfSize; }
  Vec3 FarOffset() const;

 private:
  /// The volume of a cascade in light space.
  struct Box {
    Vec3 centre;
    Vec3 halfSize;
  };
  Box FitCascade(const Object& eye, float ahead, float halfSize) const;
  Matrix ViewProjection(const Box& box) const;
  void Draw(int layer, const Box& box, const Object& eye, const Casters& casters);

  Texture depthTexture_;
  GpuHandle framebuffer_;
  Quat sunRotation_;
  Box near_{{}, Vec3::kOne};
  Box far_{{}, Vec3::kOne};
  int farAge_ = 0;  ///< frames
};

}  // namespace engine
