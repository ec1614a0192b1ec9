#include "engine/ui/ModelView.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Model.hpp"
#include "engine/ui/Canvas.hpp"

namespace engine {

namespace {

Vec3 CornerOf(const Mesh::Bounds& box, int corner) {
  return {corner & 1 ? box.low.x : box.high.x, corner & 2 ? box.low.y : box.high.y,
          corner & 4 ? box.low.z : box.high.z};
}

/// Where all meshes of a model lie, seen from its root.
Mesh::Bounds BoundsOf(const ModelFile& file) {
  Mesh::Bounds bounds;
  bool isEmpty = true;
  std::vector<Pose> poses;
  for (const ModelFile::Node& node : file.nodes) {
    poses.push_back(node.parent < 0 ? node.pose : poses[static_cast<size_t>(node.parent)] * node.pose);
    if (!node.mesh) continue;
    const Mesh::Bounds& own = node.mesh->GetBounds();
    for (int corner = 0; corner < 8; ++corner) {
      const Vec3 point = poses.back().ToWorld(CornerOf(own, corner));
      if (std::exchange(isEmpty, false)) bounds = {point, point};
      bounds.Include(point);
    }
  }
  return bounds;
}

}  // namespace

void ModelView::SetModel(Asset<ModelFile> file) {
  model = std::move(file);
  if (!stage_) return;
  Disable();
  Enable();
}

void ModelView::Enable() {
  if (!model) return;
  bounds_ = BoundsOf(*model);
  Object& stage = GetWorld().Create("ModelView");
  stage.survivesScenes = true;  // ends with this
  // Beyond the reach of every other camera, and of each other.
  constexpr float kDepth = 5000;
  const float place = static_cast<float>(reinterpret_cast<uintptr_t>(this) / 64 % 1000);
  stage.SetPosition({place * 100, -kDepth, 0});
  stage_ = stage;
  Object& shown = stage.AddChild("Model");
  Model& built = shown.Add<Model>();
  built.file = model;
  built.Build();
  shown_ = shown;
  Object& eye = stage.AddChild("Camera");
  Camera& camera = eye.Add<Camera>();
  camera.clear = Camera::Clear::Color;
  camera.color = {0, 0, 0, 0};
  eye_ = eye;
  premultiplied = true;
  FitPicture();
}

void ModelView::Disable() {
  if (stage_) GetWorld().Destroy(*stage_);
  texture = nullptr;
}

void ModelView::FitPicture() {
  Camera& camera = *eye_->Get<Camera>();
  const Canvas* canvas = GetElement().FindCanvas();
  const Vec2 size = GetElement().Size() * (canvas ? canvas->Scale() : 1);
  const int width = std::clamp(static_cast<int>(size.x), 1, 4096),
            height = std::clamp(static_cast<int>(size.y), 1, 4096);
  if (!texture || texture->Width() != width || texture->Height() != height)
    camera.picture = texture = std::make_shared<Picture>(width, height, Pixel{0, 0, 0, 0});
  const Quat pose = Quat::Euler({0, turn, 0}), look = Quat::Euler({tilt, 0, 0});
  const Vec3 middle = pose * bounds_.Centre();
  // As near as the edges of the picture allow for each corner of its box.
  const float half = std::tan(lens / 2 * kDegrees), aspect = size.x / std::max(size.y, 1.0f);
  float away = 0, depth = 0;
  for (int corner = 0; corner < 8; ++corner) {
    const Vec3 seen = look.Inverse() * (pose * CornerOf(bounds_, corner) - middle);
    away = std::max({away, std::abs(seen.y) / half - seen.z, std::abs(seen.x) / (half * aspect) - seen.z});
    depth = std::max(depth, seen.z);
  }
  away *= distance;
  camera.fieldOfView = lens;
  camera.near = std::max(0.05f, (away - depth) / 2);
  camera.far = away + 2 * depth;
  shown_->SetLocalRotation(pose);
  eye_->SetLocalRotation(look);
  eye_->SetLocalPosition(middle - look * Vec3::kForward * away);
}

void ModelView::AfterFrame() {
  if (eye_ && shown_) FitPicture();
}

}  // namespace engine
