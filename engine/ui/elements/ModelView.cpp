/*
 * Builds a private stage with a copy of the model and a camera when enabled, and destroys it when
 * disabled. The camera renders into the texture that the base class draws. After each frame the
 * camera is fitted again, so changes to the angles, the lens or the element's size take effect
 * without further calls.
 */
#include "engine/ui/elements/ModelView.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Model.hpp"
#include "engine/ui/elements/Canvas.hpp"

namespace engine {

namespace {

/// The bounding box of all meshes in the model's space.
Box BoundsOf(const ModelFile& file) {
  Box bounds;
  std::vector<Pose> poses;
  for (const ModelFile::Node& node : file.nodes) {
    // Poses accumulate from parent to child, so a node's parent must come before it in the file's
    // list.
    poses.push_back(node.parent < 0 ? node.pose : poses[static_cast<size_t>(node.parent)] * node.pose);
    if (node.mesh) bounds.Include(poses.back() * node.mesh->GetBounds());
  }
  return bounds;
}

}  // namespace

void ModelView::Enable() {
  if (!model) return;
  bounds_ = BoundsOf(*model);
  Object& stage = GetWorld().Create("ModelView");
  stage.survivesScenes = true;  // Disable destroys it
  // Beyond the far plane of every other camera, including other previews.
  constexpr float kDepth = 5000;   // m
  constexpr float kSpacing = 100;  // m
  // Derives a position along x from this object's address, to keep previews apart. A quotient of
  // 2003, for example, gives slot 3 and x = 300 m.
  const float slot = static_cast<float>(reinterpret_cast<uintptr_t>(this) / 64 % 1000);
  stage.SetPosition({slot * kSpacing, -kDepth, 0});
  stage_ = stage;
  Object& shown = stage.AddChild("Model");
  Model& built = shown.Add<Model>();
  built.file = model;
  built.Build();
  shown_ = shown;
  Object& cameraObject = stage.AddChild("Camera");
  Camera& camera = cameraObject.Add<Camera>();
  camera.clear = Camera::Clear::Color;
  // The transparent background lets the UI show around the model; premultiplied below tells the
  // painter how to blend such a picture.
  camera.color = {0, 0, 0, 0};
  camera_ = cameraObject;
  premultiplied = true;
  FrameModel();
}

void ModelView::Disable() {
  if (stage_) GetWorld().Destroy(*stage_);
  // The next Enable creates a new camera, and FrameModel assigns it a picture only when it makes a
  // new texture. Keeping the old one would leave that camera without a target.
  texture = nullptr;
}

void ModelView::FrameModel() {
  Camera& camera = *camera_->Get<Camera>();
  const Canvas* canvas = GetElement().FindCanvas();
  const Vec2 size = GetElement().Size() * (canvas ? canvas->Scale() : 1);
  constexpr int kMaxTextureSize = 4096;
  // At least one pixel, since the element can have no size before its first layout.
  const int width = std::clamp(static_cast<int>(size.x), 1, kMaxTextureSize);
  const int height = std::clamp(static_cast<int>(size.y), 1, kMaxTextureSize);
  if (!texture || texture->Width() != width || texture->Height() != height)
    camera.picture = texture = std::make_shared<Picture>(width, height, Pixel{0, 0, 0, 0});
  const Quat pose = Quat::Euler({0, turn, 0});
  const Quat cameraRotation = Quat::Euler({tilt, 0, 0});
  const Vec3 centre = pose * bounds_.Centre();
  // The smallest distance at which all corners of the bounding box are inside the frustum.
  const float tanHalfFov = std::tan(lens / 2 * kDegrees);
  const float aspect = size.x / std::max(size.y, 1.0f);
  float cameraDistance = 0;
  float depth = 0;
  for (const Vec3& corner : bounds_.Corners()) {
    const Vec3 viewSpace = cameraRotation.Inverse() * (pose * corner - centre);
    // A camera at distance d sees a corner if |y| <= (d + z) * tanHalfFov, so d must be at least
    // |y| / tanHalfFov - z, and likewise for x. With a lens of 24 degrees, a corner at y = 1, z =
    // -0.5 needs about 4.7 + 0.5 = 5.2 m.
    cameraDistance = std::max({cameraDistance, std::abs(viewSpace.y) / tanHalfFov - viewSpace.z,
                               std::abs(viewSpace.x) / (tanHalfFov * aspect) - viewSpace.z});
    depth = std::max(depth, viewSpace.z);
  }
  cameraDistance *= distance;
  camera.fieldOfView = lens;
  // The box is symmetric about its centre, so its nearest corner is cameraDistance - depth away.
  // Half of that leaves a margin, and the lower bound keeps the plane in front of the camera.
  camera.near = std::max(0.05f, (cameraDistance - depth) / 2);
  camera.far = cameraDistance + 2 * depth;
  shown_->SetLocalRotation(pose);
  camera_->SetLocalRotation(cameraRotation);
  camera_->SetLocalPosition(centre - cameraRotation * Vec3::kForward * cameraDistance);
}

// The references are unset if there was no model to show.
void ModelView::AfterFrame() {
  if (camera_ && shown_) FrameModel();
}

}  // namespace engine
