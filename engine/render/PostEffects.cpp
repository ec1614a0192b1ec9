#include "engine/render/PostEffects.hpp"

#include <GLES3/gl3.h>

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/render/shaders/PostEffects.hpp"
#include "engine/render/shaders/Sky.hpp"

namespace engine {

namespace {

constexpr int kPostColorUnit = 0;
constexpr int kPostDepthUnit = 1;
constexpr int kPostOcclusionUnit = 2;

constexpr int kLowSampleCount = 4;
constexpr int kHighSampleCount = 8;
constexpr float kShutterTime = 1.0f / 110;  ///< s
// A longer pause or a longer jump between two frames is a cut, not a motion.
constexpr double kMaxFrameGap = 0.25;  ///< s
constexpr float kMaxCameraStep = 15;   ///< m

int SampleCount(PostEffects::Quality quality) {
  if (quality == PostEffects::Quality::High) return kHighSampleCount;
  if (quality == PostEffects::Quality::Off || GpuContext::Current()->isSoftware) return 0;
  return kLowSampleCount;
}

Program FullScreenProgram(const char* fragmentCode) {
  return Program(shaders::kFullScreenVertex, std::string(shaders::kPostCommon) + fragmentCode,
                 {{"color", kPostColorUnit}, {"depth", kPostDepthUnit}, {"occlusion", kPostOcclusionUnit}});
}

}  // namespace

bool PostEffects::HasAny() const {
  return SampleCount(motionBlur) > 0 || SampleCount(ambientOcclusion) > 0;
}

const RenderTarget& PostEffects::Apply(const Camera& camera, float aspect, const RenderTarget& scene) {
  const History now{camera.ViewProjection(aspect), GetObject().Position(), GetWorld().Time()};
  const History before = std::exchange(previous_, now).value_or(now);
  const double elapsed = now.time - before.time;
  const bool isContinuous =
      elapsed > 0 && elapsed < kMaxFrameGap && Distance(now.position, before.position) < kMaxCameraStep;
  const int blurSamples = SampleCount(motionBlur);
  const int occlusionPairs = SampleCount(ambientOcclusion);
  if ((blurSamples == 0 && occlusionPairs == 0) || camera.orthographic) return scene;

  if (!input_ || input_.Width() != scene.Width() || input_.Height() != scene.Height()) {
    RenderTarget::Options options;
    options.depthTexture = true;
    input_ = RenderTarget(scene.Width(), scene.Height(), options);
    occlusion_ = RenderTarget((scene.Width() + 1) / 2, (scene.Height() + 1) / 2);
    occluded_ = RenderTarget(scene.Width(), scene.Height());
    blurred_ = RenderTarget(scene.Width(), scene.Height());
  }
  scene.CopyWithDepthTo(input_);
  input_.DepthTexture().Bind(kPostDepthUnit);
  glDisable(GL_BLEND);
  glDisable(GL_CULL_FACE);
  const Matrix clipToWorld = now.viewProjection.Inverse();
  if (occlusionPairs > 0) DrawOcclusion(camera, aspect, occlusionPairs);
  DrawOccluded(camera, clipToWorld);
  if (blurSamples > 0 && isContinuous)
    DrawBlur(blurSamples, before.viewProjection * clipToWorld, kShutterTime / static_cast<float>(elapsed));
  else if (blurSamples > 0)
    DrawBlur(0, {}, 0);  // a plain copy, but the very first frame then compiles the shader
  glEnable(GL_CULL_FACE);
  return blurSamples > 0 ? blurred_ : occluded_;
}

void PostEffects::DrawOcclusion(const Camera& camera, float aspect, int samplePairs) {
  if (!occlusionProgram_) occlusionProgram_ = FullScreenProgram(shaders::kOcclusionFragment);
  occlusion_.Bind();
  occlusionProgram_.Use();
  occlusionProgram_.Set("samplePairs", samplePairs);
  occlusionProgram_.Set("clipPlanes", Vec2{camera.near, camera.far});
  const float uvPerMetre = 0.5f / std::tan(camera.fieldOfView * kDegrees / 2);
  occlusionProgram_.Set("uvPerMetre", Vec2{uvPerMetre / aspect, uvPerMetre});
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void PostEffects::DrawOccluded(const Camera& camera, const Matrix& clipToWorld) {
  if (!occludedProgram_) occludedProgram_ = FullScreenProgram(shaders::kOccludedFragment);
  occluded_.Bind();
  input_.ColorTexture().Bind(kPostColorUnit);
  occlusion_.ColorTexture().Bind(kPostOcclusionUnit);
  occludedProgram_.Use();
  occludedProgram_.Set("clipPlanes", Vec2{camera.near, camera.far});
  occludedProgram_.Set("hasOcclusion", static_cast<int>(SampleCount(ambientOcclusion) > 0));
  occludedProgram_.Set("hasBlur", static_cast<int>(SampleCount(motionBlur) > 0));
  SetSharpBoxes(GetObject().Position(), clipToWorld);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

void PostEffects::SetSharpBoxes(const Vec3& eye, const Matrix& clipToWorld) {
  std::erase_if(sharpBoxes, [](const SharpBox& box) { return !box.object; });
  std::ranges::sort(sharpBoxes, {}, [&](const SharpBox& box) { return Distance(box.object->Position(), eye); });
  const size_t count = std::min(sharpBoxes.size(), shaders::kMaxSharpBoxes);
  std::vector<Matrix> clipToBox;
  for (const SharpBox& box : std::span(sharpBoxes).first(count)) {
    const Pose pose{box.object->ToWorld(box.center), box.object->Rotation(), box.halfExtents};
    clipToBox.push_back(Matrix::From(pose).Inverse() * clipToWorld);
  }
  occludedProgram_.Set("boxCount", static_cast<int>(count));
  if (count > 0)
    glUniformMatrix4fv(occludedProgram_.Location("clipToBox"), static_cast<int>(count), GL_FALSE, clipToBox[0].m);
}

void PostEffects::DrawBlur(int samples, const Matrix& reprojection, float exposure) {
  if (!blurProgram_) blurProgram_ = FullScreenProgram(shaders::kMotionBlurFragment);
  blurred_.Bind();
  occluded_.ColorTexture().Bind(kPostColorUnit);
  blurProgram_.Use();
  blurProgram_.Set("samples", samples);
  blurProgram_.Set("reprojection", reprojection);
  blurProgram_.Set("exposure", exposure);
  glDrawArrays(GL_TRIANGLES, 0, 3);
}

}  // namespace engine
