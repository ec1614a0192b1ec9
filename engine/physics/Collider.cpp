#include "engine/physics/Collider.hpp"

#include <algorithm>

#include "engine/physics/MeshCollider.hpp"

namespace engine {

namespace {

Vec3 Size(const Vec3& scale) {
  return {std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
}

}  // namespace

ColliderShape BoxCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  shape.kind = ColliderShape::Box;
  shape.centre = centre * scale;
  shape.half = size * Size(scale) / 2;
  return shape;
}

ColliderShape SphereCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  shape.kind = ColliderShape::Rod;
  shape.ends[0] = shape.ends[1] = centre * scale;
  shape.radius = radius * std::max({Size(scale).x, Size(scale).y, Size(scale).z});
  return shape;
}

ColliderShape CapsuleCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  shape.kind = ColliderShape::Rod;
  const Vec3 along = axis.Normalized();
  const Vec3 across = (Vec3::kOne - Vec3{std::abs(along.x), std::abs(along.y), std::abs(along.z)}) * Size(scale);
  shape.radius = radius * std::max({across.x, across.y, across.z});
  const Vec3 toEnd = along * Size(scale) * (height / 2);
  const Vec3 inner = toEnd.Normalized() * std::max(0.0f, toEnd.Length() - shape.radius);
  shape.ends[0] = centre * scale - inner;
  shape.ends[1] = centre * scale + inner;
  return shape;
}

ColliderShape MeshCollider::GetShape(const Vec3& scale) const {
  ColliderShape shape;
  if (IsHull()) {
    shape.kind = ColliderShape::Hull;
    shape.points = mesh ? mesh->Corners(part) : points;
    for (Vec3& point : shape.points) point = point * scale;
    return shape;
  }
  shape.kind = ColliderShape::Surface;
  if (scale == Vec3::kOne) {
    shape.surface = mesh->GetSurface(part);
  } else {
    std::vector<Vec3> corners = mesh->Corners(part);
    for (Vec3& corner : corners) corner = corner * scale;
    shape.surface = std::make_shared<const CollisionMesh::Surface>(std::move(corners));
  }
  return shape;
}

void MeshCollider::Loaded() {
  if (!IsHull()) mesh->GetSurface(part);  // takes a while; here it happens while the scene loads
}

}  // namespace engine
