#include "engine/render/ShadowMap.hpp"

#include <GLES3/gl3.h>

#include "engine/objects/Object.hpp"

namespace engine {

namespace {

constexpr int kSharpLayer = 0, kWideLayer = 1;
constexpr int kWideLife = 90;       ///< frames, after which things that came or went are taken up
constexpr float kWideSmallest = 3;  ///< m, radius: what is smaller is lost between its pixels, and may well move

}  // namespace

ShadowMap::Box ShadowMap::Before(const Object& eye, float ahead, float half) const {
  constexpr float kTallest = 120;  // m
  const Vec3 place = sun_.Inverse() * (eye.Position() + ProjectOnPlane(eye.Forward(), Vec3::kUp).Normalized() * ahead);
  // It moves by whole pixels, or edges of shadows would shimmer.
  const float pixel = 2 * half / static_cast<float>(depths_.Width());
  return {{std::floor(place.x / pixel) * pixel, std::floor(place.y / pixel) * pixel, place.z},
          {half, half, half + kTallest}};
}

Matrix ShadowMap::ToClip(const Box& box) const {
  return Matrix::Orthographic(box.half.x, box.half.y, -box.half.z, box.half.z) *
         Matrix::ToLocal(sun_ * box.centre, sun_);
}

Matrix ShadowMap::ToSharp() const {
  return Matrix{{0.5f, 0, 0, 0, 0, 0.5f, 0, 0, 0, 0, 0.5f, 0, 0.5f, 0.5f, 0.5f, 1}} * ToClip(sharp_);
}

Vec3 ShadowMap::WideShift() const {
  return ((sharp_.centre - sharp_.half) - (wide_.centre - wide_.half)) / (wide_.half * 2);
}

void ShadowMap::Update(const Object& eye, const Vec3& toSun, int size, float reach, const Casters& casters) {
  const Quat sun = Quat::Look(-toSun);
  bool isStale = ++wideAge_ > kWideLife || sun * Vec3::kForward != sun_ * Vec3::kForward;
  if (!depths_ || depths_.Width() != size) {
    depths_ = Texture(size, size, {.format = Texture::Format::Depth, .layers = 2});
    framebuffer_ = GpuName(GpuKind::Framebuffer);
    isStale = true;
  }
  sun_ = sun;
  const float far = reach * kWide;
  const Box wanted = Before(eye, far * 0.5f, far * 0.8f);
  if (isStale || wanted.half != wide_.half || Distance(wanted.centre, wide_.centre) > far * 0.15f) {
    Draw(kWideLayer, wide_ = wanted, eye, casters);
    wideAge_ = 0;
  }
  Draw(kSharpLayer, sharp_ = Before(eye, reach * 0.4f, reach * 0.6f), eye, casters);
}

void ShadowMap::Draw(int layer, const Box& box, const Object& eye, const Casters& casters) {
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Id());
  glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, depths_.Id(), 0, layer);
  glViewport(0, 0, depths_.Width(), depths_.Height());
  glEnable(GL_DEPTH_TEST);
  glDepthMask(GL_TRUE);
  glClear(GL_DEPTH_BUFFER_BIT);
  glDisable(GL_CULL_FACE);  // a tunnel has only an inside
  glEnable(GL_POLYGON_OFFSET_FILL);
  glPolygonOffset(2, 4);
  const Matrix toMap = ToClip(box);
  DrawList list(toMap, eye, 0xffffffff, true);
  if (layer == kWideLayer) {
    list.smallest = kWideSmallest;
    list.farthest = box.half.x * 1.3f;  // shadows have faded before that
  }
  casters(list, toMap);
  glDisable(GL_POLYGON_OFFSET_FILL);
  glEnable(GL_CULL_FACE);
}

}  // namespace engine
