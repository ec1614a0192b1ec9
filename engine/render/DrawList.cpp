#include "engine/render/DrawList.hpp"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/objects/Object.hpp"
#include "engine/render/Light.hpp"

namespace engine {

namespace {

uint64_t NumberOf(std::vector<const void*>& seen, const void* one) {
  const auto found = std::find(seen.begin(), seen.end(), one);
  const auto number = static_cast<uint64_t>(found - seen.begin());
  if (found == seen.end()) seen.push_back(one);
  return number;
}

}  // namespace

DrawList::DrawList(const Matrix& viewProjection, const Object& eye, uint32_t layers, bool forShadow)
    : eye_(eye.Position()), right_(eye.Right()), up_(eye.Up()), layers_(layers), forShadow_(forShadow) {
  const auto& m = viewProjection.m;
  for (int i = 0; i < 6; ++i) {
    const int row = i / 2;
    const float side = i % 2 ? -1.0f : 1.0f;
    const auto at = [&](int column) { return m[column * 4 + 3] + side * m[column * 4 + row]; };
    const Vec3 inward{at(0), at(1), at(2)};
    const float length = inward.Length();
    planes_[static_cast<size_t>(i)] = {inward / length, at(3) / length};
  }
}

bool DrawList::IsVisible(const Vec3& centre, float radius) const {
  for (const Plane& plane : planes_)
    if (Dot(plane.inward, centre) + plane.distance < -radius) return false;
  return true;
}

uint32_t DrawList::LampsAt(const Vec3& centre, float radius, int layer) const {
  uint32_t found = 0;
  for (size_t i = 0; i < lamps.size(); ++i) {
    const Light& lamp = *lamps[i];
    const bool near = (lamp.GetObject().Position() - centre).SquaredLength() < Square(lamp.range + radius);
    if (near && (lamp.layers >> layer & 1)) found |= 1u << i;
  }
  return found;
}

void DrawList::Add(const Drawable& who, Mesh& mesh, const std::vector<Asset<Material>>& materials, const Pose& pose) {
  const Mesh::Bounds& bounds = mesh.GetBounds();
  const Vec3 centre = pose.ToWorld(bounds.Centre()), size = bounds.Size() * pose.scale;
  const float radius = size.Length() / 2;
  if (radius < smallest || !IsVisible(centre, radius)) return;
  const float away = Distance(centre, eye_), distance = std::max(0.0f, away - radius);
  if (distance > farthest) return;
  // By their far ends, so that the ground comes after what stands on it and hides it. It matters less and less what
  // stands before what, so that ever more equal things are drawn at once.
  const uint64_t nearness = forShadow_ ? 0 : static_cast<uint64_t>(std::log2(1 + std::min(away + radius, 300.0f)));
  const uint64_t order = nearness << 40 | NumberOf(meshes_, &mesh);
  MeshItem item{&mesh, {}, nullptr, static_cast<uint32_t>(placements.size()), order, 0, Shadows::None};
  placements.emplace_back(pose);
  if (forShadow_) {
    item.part = mesh.Rough();
    if (item.part.count) solid.push_back(item);
    return;
  }
  item.lamps = lamps.empty() ? 0 : LampsAt(centre, radius, who.GetObject().layer);
  const Shadows shadows = distance < sharpShadows  ? Shadows::Both
                          : distance < wideShadows ? Shadows::Wide
                                                   : Shadows::None;
  for (size_t i = 0; i < mesh.submeshes.size() && i < materials.size(); ++i) {
    if (!materials[i]) continue;
    item.part = mesh.submeshes[i];
    item.material = materials[i].get();
    item.shadows = item.material->receiveShadows ? shadows : Shadows::None;
    item.order = order | NumberOf(materials_, item.material) << 20;
    if (item.material->transparent)
      clear.push_back({who.sortingLayer, who.order, distance, item, 0, 0, nullptr});
    else
      solid.push_back(item);
  }
}

void DrawList::AddQuads(const Drawable& who, std::span<const QuadVertex> quads, Picture* picture, const Vec3& centre) {
  if (quads.empty() || forShadow_) return;
  const MeshItem none{};
  clear.push_back({who.sortingLayer, who.order, Distance(centre, eye_), none, static_cast<uint32_t>(corners.size() / 4),
                   static_cast<uint32_t>(quads.size() / 4), picture});
  corners.insert(corners.end(), quads.begin(), quads.end());
}

void DrawList::Sort() {
  std::stable_sort(solid.begin(), solid.end(), [](const MeshItem& a, const MeshItem& b) {
    return std::tie(a.order, a.part.first, a.shadows) < std::tie(b.order, b.part.first, b.shadows);
  });
  std::stable_sort(clear.begin(), clear.end(), [](const ClearItem& a, const ClearItem& b) {
    if (a.sortingLayer != b.sortingLayer) return a.sortingLayer < b.sortingLayer;
    if (a.order != b.order) return a.order < b.order;
    return a.distance > b.distance;
  });
}

}  // namespace engine
