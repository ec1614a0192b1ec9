#include "engine/render/DrawList.hpp"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "engine/objects/Object.hpp"
#include "engine/render/Light.hpp"

namespace engine {

namespace {

constexpr float kMinBoxCullRadius = 15;  // m; for smaller meshes the sphere is close enough

// The fields of a sort key.
constexpr int kDepthShift = 40;
constexpr int kMaterialShift = 20;
constexpr uint64_t kMeshMask = (uint64_t{1} << kMaterialShift) - 1;
constexpr uint64_t kMaterialAndMeshMask = (uint64_t{1} << kDepthShift) - 1;

/// Numbers the keys in order of first use.
uint64_t IndexOf(std::unordered_map<const void*, uint32_t>& seen, const void* key) {
  return seen.try_emplace(key, static_cast<uint32_t>(seen.size())).first->second;
}

}  // namespace

DrawList::DrawList(const Matrix& viewProjection, const Object& eye, uint32_t layers, bool isShadowPass)
    : eye_(eye.Position()),
      eyeToClip_(viewProjection * Matrix::From({eye_, {}, Vec3::kOne})),
      right_(eye.Right()),
      up_(eye.Up()),
      layers_(layers),
      isShadowPass_(isShadowPass) {
  // Extract the six frustum planes from the matrix rows (Gribb-Hartmann).
  const auto& m = viewProjection.m;
  for (int i = 0; i < 6; ++i) {
    const int row = i / 2;
    const float side = i % 2 ? -1.0f : 1.0f;
    const auto coefficient = [&](int column) { return m[column * 4 + 3] + side * m[column * 4 + row]; };
    const Vec3 normal{coefficient(0), coefficient(1), coefficient(2)};
    const float length = normal.Length();
    frustum_[static_cast<size_t>(i)] = {normal / length, coefficient(3) / length};
  }
}

bool DrawList::IsVisible(const Vec3& centre, float radius) const {
  if (isWarmUp) return true;
  for (const Plane& plane : frustum_)
    if (Dot(plane.normal, centre) + plane.distance < -radius) return false;
  return true;
}

uint32_t DrawList::LightMaskAt(const Vec3& centre, float radius, int layer) const {
  uint32_t result = 0;
  for (size_t i = 0; i < lights.size(); ++i) {
    const Light& light = *lights[i];
    const bool inRange = (light.GetObject().Position() - centre).SquaredLength() < Square(light.range + radius);
    if (inRange && (light.layers >> layer & 1)) result |= 1u << i;
  }
  return result;
}

void DrawList::Add(const Drawable& drawable, Mesh& mesh, const std::vector<Asset<Material>>& materials,
                   const Pose& pose) {
  const Box& bounds = mesh.GetBounds();
  const Vec3 centre = pose.ToWorld(bounds.Centre());
  const Vec3 size = bounds.Size() * pose.scale;
  const float radius = size.Length() / 2;
  if (radius < minRadius || !IsVisible(centre, radius)) return;
  if (radius > kMinBoxCullRadius && !isWarmUp) {
    // The sphere around a long or flat mesh is mostly empty, so test its oriented box too.
    const Vec3 x = pose.rotation * Vec3{size.x / 2, 0, 0};
    const Vec3 y = pose.rotation * Vec3{0, size.y / 2, 0};
    const Vec3 z = pose.rotation * Vec3{0, 0, size.z / 2};
    for (const auto& [normal, offset] : frustum_) {
      const float extent = std::abs(Dot(normal, x)) + std::abs(Dot(normal, y)) + std::abs(Dot(normal, z));
      if (Dot(normal, centre) + offset < -extent) return;
    }
  }
  const float centreDistance = Distance(centre, eye_);
  const float distance = std::max(0.0f, centreDistance - radius);
  if (distance > maxDistance) return;
  // Sort by the far end of the bounding sphere, so that the ground comes after what stands on it and fails the early
  // depth test. The buckets are logarithmic: far away, batching matters more than overdraw.
  constexpr float kMaxSortDistance = 300;  // m
  const uint64_t depthBucket =
      isShadowPass_ ? 0 : static_cast<uint64_t>(std::log2(1 + std::min(centreDistance + radius, kMaxSortDistance)));
  constexpr float kSortStepsPerMetre = 16;
  const uint64_t order = fewestBatches
                             ? IndexOf(meshes_, &mesh)
                             : std::min(kMeshMask, static_cast<uint64_t>(centreDistance * kSortStepsPerMetre));
  const uint64_t sortKey = depthBucket << kDepthShift | order;
  MeshItem item{&mesh, {}, nullptr, static_cast<uint32_t>(transforms.size()), sortKey, 0, Shadows::None};
  transforms.emplace_back(pose);
  if (isShadowPass_) {
    item.submesh = mesh.ShadowLod();
    if (item.submesh.count) opaque.push_back(item);
    return;
  }
  const uint32_t lightsInRange = lights.empty() ? 0 : LightMaskAt(centre, radius, drawable.GetObject().layer);
  Shadows shadows = Shadows::None;
  if (distance < farShadowDistance) shadows = Shadows::Far;
  if (distance < nearShadowDistance) shadows = Shadows::Both;
  for (size_t i = 0; i < mesh.submeshes.size() && i < materials.size(); ++i) {
    if (!materials[i]) continue;
    item.submesh = mesh.submeshes[i];
    item.material = materials[i].get();
    item.shadows = item.material->receiveShadows ? shadows : Shadows::None;
    item.lights = ShowsLocalLights(*item.material) ? lightsInRange : 0;
    item.sortKey = sortKey | IndexOf(materials_, item.material) << kMaterialShift;
    if (item.material->transparent)
      transparent.push_back({drawable.sortingLayer, drawable.order, distance, item, 0, 0, nullptr});
    else
      opaque.push_back(item);
  }
}

void DrawList::AddQuads(const Drawable& drawable, std::span<const QuadVertex> quads, Picture* picture,
                        const Vec3& centre) {
  if (quads.empty() || isShadowPass_) return;
  const MeshItem none{};
  transparent.push_back({drawable.sortingLayer, drawable.order, Distance(centre, eye_), none,
                         static_cast<uint32_t>(quadVertices.size() / 4), static_cast<uint32_t>(quads.size() / 4),
                         picture, drawable.sharp});
  quadVertices.insert(quadVertices.end(), quads.begin(), quads.end());
}

void DrawList::MergeBatches() {
  // Every instance takes the nearest depth bucket and the most cascades of any instance of its mesh.
  struct Batch {
    uint64_t depth = ~kMaterialAndMeshMask;
    Shadows shadows = Shadows::None;
  };
  std::vector<Batch> batches(meshes_.size());
  for (const MeshItem& item : opaque) {
    Batch& batch = batches[item.sortKey & kMeshMask];
    batch.depth = std::min(batch.depth, item.sortKey & ~kMaterialAndMeshMask);
    batch.shadows = std::max(batch.shadows, item.shadows);
  }
  for (MeshItem& item : opaque) {
    const Batch& batch = batches[item.sortKey & kMeshMask];
    item.sortKey = batch.depth | (item.sortKey & kMaterialAndMeshMask);
    if (item.material->receiveShadows) item.shadows = batch.shadows;
  }
}

void DrawList::MergeQuads() {
  // Neighbours in the draw order that share their state become one item, with their vertices in that order.
  std::vector<TransparentItem> items;
  std::vector<QuadVertex> vertices;
  vertices.reserve(quadVertices.size());
  for (TransparentItem item : transparent) {
    const auto quads = std::span(quadVertices).subspan(item.firstQuad * 4, item.quadCount * 4);
    item.firstQuad = static_cast<uint32_t>(vertices.size() / 4);
    vertices.insert(vertices.end(), quads.begin(), quads.end());
    if (!item.mesh.mesh && !items.empty() && !items.back().mesh.mesh && items.back().picture == item.picture &&
        items.back().sharp == item.sharp)
      items.back().quadCount += item.quadCount;
    else
      items.push_back(item);
  }
  transparent = std::move(items);
  quadVertices = std::move(vertices);
}

void DrawList::Sort() {
  if (!fewestBatches && isShadowPass_) return;  // the order is of no use to the DepthRasterizer
  if (fewestBatches && !isShadowPass_) MergeBatches();
  std::stable_sort(opaque.begin(), opaque.end(), [](const MeshItem& a, const MeshItem& b) {
    return std::tie(a.sortKey, a.submesh.first, a.shadows, a.lights) <
           std::tie(b.sortKey, b.submesh.first, b.shadows, b.lights);
  });
  std::stable_sort(transparent.begin(), transparent.end(), [](const TransparentItem& a, const TransparentItem& b) {
    if (a.sortingLayer != b.sortingLayer) return a.sortingLayer < b.sortingLayer;
    if (a.order != b.order) return a.order < b.order;
    return a.distance > b.distance;
  });
  MergeQuads();
}

}  // namespace engine
