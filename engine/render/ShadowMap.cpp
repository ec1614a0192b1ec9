#include "engine/render/ShadowMap.hpp"

#include <GLES3/gl3.h>

#include "engine/objects/Object.hpp"

namespace engine {

namespace {

constexpr int kNearLayer = 0;
constexpr int kFarLayer = 1;
constexpr int kFarMaxAge = 90;         ///< frames; then casters that came or went are picked up
constexpr float kFarMinRadius = 3;     ///< m; smaller casters are below its resolution and may move
constexpr float kFarMaxDrift = 0.15f;  ///< how far the camera may move before a redraw
constexpr size_t kMaxBatches = 16;     ///< of a cascade
// Slope-scaled depth bias against shadow acne.
constexpr float kSlopeBias = 2;
constexpr float kBiasSteps = 4;  ///< of the 16-bit depth

/// Where a cascade lies, in fractions of its range.
struct CascadeShape {
  float ahead;  ///< from the eye to its centre
  float halfSize;
};
constexpr CascadeShape kNearShape{0.4f, 0.6f};
constexpr CascadeShape kFarShape{0.5f, 0.8f};

}  // namespace

ShadowMap::Box ShadowMap::FitCascade(const Object& eye, float ahead, float halfSize) const {
  constexpr float kMaxCasterHeight = 120;  // m
  const Vec3 centre =
      sunRotation_.Inverse() * (eye.Position() + ProjectOnPlane(eye.Forward(), Vec3::kUp).Normalized() * ahead);
  // Snap to whole texels, or shadow edges would shimmer.
  const float texelSize = 2 * halfSize / static_cast<float>(depthTexture_.Width());
  return {{std::floor(centre.x / texelSize) * texelSize, std::floor(centre.y / texelSize) * texelSize, centre.z},
          {halfSize, halfSize, halfSize + kMaxCasterHeight}};
}

Matrix ShadowMap::ViewProjection(const Box& box) const {
  return Matrix::Orthographic(box.halfSize.x, box.halfSize.y, -box.halfSize.z, box.halfSize.z) *
         Matrix::View(sunRotation_ * box.centre, sunRotation_);
}

Matrix ShadowMap::WorldToNearCascade() const {
  return Matrix{{0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1}} * ViewProjection(near_);
}

Vec3 ShadowMap::FarOffset() const {
  return ((near_.centre - near_.halfSize) - (far_.centre - far_.halfSize)) / (far_.halfSize * 2);
}

void ShadowMap::Update(const Object& eye, const Vec3& toSun, int size, float range, const Casters& casters) {
  const Quat sunRotation = Quat::Look(-toSun);
  bool isStale = ++farAge_ > kFarMaxAge || sunRotation * Vec3::kForward != sunRotation_ * Vec3::kForward;
  if (!depthTexture_ || depthTexture_.Width() != size) {
    depthTexture_ = Texture(size, size, {.format = Texture::Format::Depth, .layers = 2});
    framebuffer_ = GpuHandle(GpuKind::Framebuffer);
    isStale = true;
  }
  sunRotation_ = sunRotation;
  const float farRange = range * kFarRatio;
  const Box farBox = FitCascade(eye, farRange * kFarShape.ahead, farRange * kFarShape.halfSize);
  if (isStale || farBox.halfSize != far_.halfSize || Distance(farBox.centre, far_.centre) > farRange * kFarMaxDrift) {
    far_ = farBox;
    Draw(kFarLayer, far_, eye, casters);
    farAge_ = 0;
  }
  near_ = FitCascade(eye, range * kNearShape.ahead, range * kNearShape.halfSize);
  Draw(kNearLayer, near_, eye, casters);
}

void ShadowMap::Draw(int layer, const Box& box, const Object& eye, const Casters& casters) {
  const Matrix lightViewProjection = ViewProjection(box);
  DrawList list(lightViewProjection, eye, 0xffffffff, true);
  list.fewestBatches = !casters.cpu;
  list.maxBatches = kMaxBatches;
  if (layer == kFarLayer) {
    list.minRadius = kFarMinRadius;
    list.maxDistance = box.halfSize.x * 1.3f;  // shadows have faded out by then
  }
  casters.collect(list);
  const int size = depthTexture_.Width();
  if (casters.cpu) {
    const std::span<const uint16_t> depths =
        casters.cpu->DrawShadowMap(list, size, kSlopeBias, kBiasSteps / UINT16_MAX);
    return depthTexture_.Write(0, 0, size, size, depths.data(), layer);
  }
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Id());
  glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, depthTexture_.Id(), 0, layer);
  glViewport(0, 0, size, size);
  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_TRUE);
  glClear(GL_DEPTH_BUFFER_BIT);
  glDisable(GL_CULL_FACE);  // tunnels have inward faces only
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(kSlopeBias, kBiasSteps);
  casters.gpu.DrawShadowCasters(list, lightViewProjection);
  glDisable(GL_POLYGON_OFFSET_FILL);
  glEnable(GL_CULL_FACE);
}

}  // namespace engine
