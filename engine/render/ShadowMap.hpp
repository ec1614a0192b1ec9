#pragma once
#include <functional>

#include "engine/render/DrawList.hpp"
#include "engine/render/gpu/Texture.hpp"

namespace engine {

/// The scene's depths as the sun sees them, in two layers: a sharp one of what is near the camera, drawn in every
/// frame, and a wide one of large things only, which is kept until the camera has moved on.
class ShadowMap {
 public:
  /// Fills the list with what throws shadows and draws it with that matrix.
  using Casters = std::function<void(DrawList& list, const Matrix& toMap)>;
  static constexpr float kWide = 7;  ///< times as far as the sharp layer

  /// `size`: pixels along a layer; `reach`: m before the eye, of the sharp one.
  void Update(const Object& eye, const Vec3& toSun, int size, float reach, const Casters& casters);
  void Bind(int unit) const { depths_.Bind(unit); }
  explicit operator bool() const { return static_cast<bool>(depths_); }

  /// From the scene to places and depths in the sharp layer, 0 to 1.
  Matrix ToSharp() const;
  /// From those to the same in the wide layer: times `scale`, plus `shift`.
  Vec3 WideScale() const { return sharp_.half / wide_.half; }
  Vec3 WideShift() const;

 private:
  /// What a layer covers, along the axes of the sun.
  struct Box {
    Vec3 centre, half;
  };
  Box Before(const Object& eye, float ahead, float half) const;
  Matrix ToClip(const Box& box) const;
  void Draw(int layer, const Box& box, const Object& eye, const Casters& casters);

  Texture depths_;
  GpuName framebuffer_;
  Quat sun_;
  Box sharp_{{}, Vec3::kOne}, wide_{{}, Vec3::kOne};
  int wideAge_ = 0;  ///< frames
};

}  // namespace engine
