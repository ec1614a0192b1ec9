#pragma once
#include <optional>
#include <vector>

#include "engine/objects/Object.hpp"
#include "engine/render/gpu/Program.hpp"
#include "engine/render/gpu/RenderTarget.hpp"

namespace engine {

class Camera;

/// Screen-space post-processing of the Camera on the same object: ambient occlusion (SSAO) and camera motion blur by
/// reprojection. Both work from the depth buffer. The UI is drawn later and is not affected.
class PostEffects : public Component {
 public:
  enum class Quality { Off, Low, High };  ///< on a software rasterizer Low counts as Off
  friend constexpr auto NamesOf(Quality) { return std::to_array<const char*>({"Off", "Low", "High"}); }

  /// A box around something that travels with the camera, which reprojection would blur like scenery.
  struct SharpBox {
    Ref<Object> object;
    Vec3 center;  ///< in the object's space
    Vec3 halfExtents;
  };

  FIELDS(PostEffects)
  FIELD(Quality, motionBlur, Quality::Off);
  FIELD(Quality, ambientOcclusion, Quality::Off);

  std::vector<SharpBox> sharpBoxes;  ///< only the few nearest to the camera apply

  bool HasAny() const;  ///< whether any effect is on
  /// Processes what `camera` has drawn into `scene`. Returns the target that holds the result.
  const RenderTarget& Apply(const Camera& camera, float aspect, const RenderTarget& scene);
  /// Call it when the camera cuts to another view, so that the jump is not blurred.
  void ResetHistory() { previous_.reset(); }

 private:
  struct History {
    Matrix viewProjection;
    Vec3 position;
    double time;
  };

  void DrawOcclusion(const Camera& camera, float aspect, int samplePairs);
  void DrawOccluded(const Camera& camera, const Matrix& clipToWorld);
  void DrawBlur(int samples, const Matrix& reprojection, float exposure);
  void SetSharpBoxes(const Vec3& eye, const Matrix& clipToWorld);

  std::optional<History> previous_;
  RenderTarget input_;      ///< the resolved colour and depth
  RenderTarget occlusion_;  ///< half the size
  RenderTarget occluded_;   ///< alpha is 0 on what stays sharp
  RenderTarget blurred_;
  Program occlusionProgram_;
  Program occludedProgram_;
  Program blurProgram_;
};

}  // namespace engine
